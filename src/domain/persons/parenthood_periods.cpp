/*
 * Shows a person's stored periods of parenthood with their attachments and lets them be added,
 * corrected or withdrawn. The user types the dates of the child; the check before saving validates
 * them, has the period computed, compares it with studies that rely on the stored one and writes
 * the results into the row. For a new period the same check may prepare a mail, which goes out in
 * the step after the save. Attachments sit in a query of their own, reloaded when another period
 * is shown, and are changed outside the record editor.
 */
#include "domain/persons/parenthood_periods.h"

#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/persons/field_history.h"
#include "domain/persons/parenthood_period_rule.h"
#include "domain/persons/person_host.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

constexpr Color kFaulty{ 0xA6A6D2 };

struct TFRodic : TVanteroForm {
  UI(TOraQuery, QRodic, QPrilohy)
  UI(TDBGrid, GRodic, GPrilohy)
  UI(TPanel, pEdit, pSchovej)
  UI(TLabel, LPorod, LNarozeni, LPocet, LPrevzeti, LKonec, LDuvod, LOznameni, LDolozit, LPozn)
  UI(TLabel, LOd, LDo, LMaterOd, LMaterDo, LRodList, LPlatny)
  UI(TDBEdit, EditDPREDPOROD, EditDNAROZENI, EditPOCET, EditDPREVZETI, EditDKONECUDR, EditDUVODKONECUDR)
  UI(TDBEdit, EditDDORUCOZNAMENI, EditDDOLOZITRL, EditRPOZN, EditRODOD, EditRODDO, EditMATEROD, EditMATERDO)
  UI(TDBCheckBox, EditRODLIST, EditPLATNY)
  UI(TShape, shZrusena, shVadna)
  UI(TButton, BNovaPril, BZmenaTypu, BStahnout, BZrusitPril)
  UI(TButton, BNovy, BOprava, bSmazat, btnVyzvaRL, bOK, bCancel, BZmiz)

  explicit TFRodic(const ParenthoodOfPerson& person);

 private:
  void Arrange();
  void SetUpGrids();
  void ConnectAttachments();
  void ShowPeriod();
  void ShowMode(bool editing);
  void OpenAttachments();
  void EnableAttachmentButtons();
  ListedAttachment Attachment();
  void FillNewPeriod();
  bool CheckEntries();
  bool CheckDependentStudies(const ParenthoodPeriod& period);
  bool Check();
  void SendNotice();

  const ParenthoodOfPerson person_;
  // Check fills it and SendNotice empties it, so it links the two steps on either side of the
  // save. It stays empty for corrections and where the variant keeps no records.
  std::optional<TemplatedMail> notice_;  // of the new period that is being saved
  DataSource attachments_{ &QPrilohy };
  // Declared last because it takes references to the query and the controls above; members are
  // constructed in the order of declaration and destroyed in reverse.
  RecordEditor editor_{ { .Rows = QRodic,
                          .Key = "RID",
                          .Ok = bOK,
                          .Cancel = bCancel,
                          .New = &BNovy,
                          .Edit = &BOprava,
                          .Delete = &bSmazat,
                          .Grid = &GRodic,
                          .Fields = &pEdit,
                          .FirstField = &EditDNAROZENI,
                          .Added = [this] { FillNewPeriod(); },
                          .Save = { .Check = [this] { return Check(); }, .Afterwards = [this] { SendNotice(); } },
                          .ModeChanged = [this](bool editing) { ShowMode(editing); } } };
};

TFRodic::TFRodic(const ParenthoodOfPerson& person)
    : TVanteroForm("FRodic", "Uznaná doba rodičovství"), person_(person) {
  Arrange();
  SetUpGrids();
  ConnectAttachments();
  btnVyzvaRL.OnClick = [this](TComponent*) {
    HromadnePIS({ .Code = "VYZVRL", .ParenthoodNotified = QRodic["DDORUCOZNAMENI"].Text() });
  };
  // One handler serves the labels of the form. The row is looked up at the click, so the history
  // is that of the period shown then; a row without RID has none to show.
  const Event showHistory = [this](TComponent* label) {
    if (QRodic["RID"].IsNull()) return;
    const Where period{ "RID = :ID", { { "ID", QRodic["RID"].Value() } } };
    ShowFieldHistory({ .Label = label, .JournalTable = "ZZZL_OSOBA2RODIC", .Record = period });
  };
  HookLabelHelp(*this, showHistory, "ZZZL_OSOBA2RODIC");
  // RID settles the order of periods with equal dates, so they do not change places between two
  // openings.
  QRodic.SetSql("select * from OSOBA2RODIC where ROIDENT = :ID order by RODOD, RODDO, RID",
                { { "ID", person.PersonId.toInt() } });
  RunQuery(QRodic, "Nelze otevřít tabulku OSOBA2RODIC");
  // Connected after the query has been opened, so the opening itself cannot call ShowPeriod. From
  // here on, a change of row refreshes the deadline, the letter button and the attachments.
  editor_.Source.OnDataChange = [this](Field*) { ShowPeriod(); };
  editor_.Start(person.MayEdit);
  // Deleting a row takes edit rights, the debug account and the debug workstation together.
  // Otherwise a period is withdrawn by clearing its tick of validity, and CheckDependentStudies
  // then looks for studies built on it.
  bSmazat.SetVisible(person.MayEdit && IsDebugAccount() && IsDebugWorkstation);
}

void TFRodic::Arrange() {
  shZrusena.SetGround(clSilver);
  shZrusena.SetHint("Zrušená");
  shVadna.SetGround(kFaulty);
  shVadna.SetHint("Vadná");
  const Item fields = Lines({
      { LNarozeni("Datum narození"), EditDNAROZENI, LPorod("Datum předpokl. porodu"), EditDPREDPOROD },
      { LPocet("Počet současně narozených dětí"), EditPOCET, LPrevzeti("Datum převzetí dítěte do NP"), EditDPREVZETI },
      { LKonec("Datum předčas. ukonč."), EditDKONECUDR, LDuvod("Důvod předčasného ukončení"), EditDUVODKONECUDR },
      { LOznameni("Datum doručení oznámení"), EditDDORUCOZNAMENI, LDolozit("Rodný list doložit do"), EditDDOLOZITRL },
      { LOd("Datum od"), EditRODOD, LDo("Datum do"), EditRODDO },
      { LMaterOd("Mateřská od"), EditMATEROD, LMaterDo("Mateřská do"), EditMATERDO },
      { LPozn("Poznámka"), EditRPOZN },
  });
  const Item ticks = Row({ EditRODLIST(" Doložena kopie rodného listu"), LRodList("?"), Gap(24),
                           EditPLATNY(" Platný záznam"), LPlatny("?"), Spring });
  const Item files = Flow(
      { BNovaPril("Nová příloha"), BZmenaTypu("Změna typu"), BStahnout("Stáhnout soubor"), BZrusitPril("Zrušit") });
  Body({ Fill(GRodic), In(pEdit, { fields, ticks }), Fill(GPrilohy), Legend({ shZrusena, shVadna }),
         In(pSchovej, { files }),
         Buttons({ BNovy("&Přidat"), BOprava("Op&rava"), bSmazat("&Smazat"), btnVyzvaRL("&Výzva RL") },
                 { bOK("&OK"), bCancel("&Návrat"), BZmiz("&Zmiz") }) },
       820, 580);
  AsksAtEscape = false;  // the editor asks
  LRodList.SetFocusControl(EditRODLIST);
  LPlatny.SetFocusControl(EditPLATNY);
  // Five of these fields are results that Check writes, so typing into them would be pointless:
  // the next save overwrites them. The sixth, the delivery of the notification, is opened by
  // ShowMode for a new period at a university.
  for (TDBEdit* shown : { &EditRODOD, &EditRODDO, &EditMATEROD, &EditMATERDO, &EditDDOLOZITRL, &EditDDORUCOZNAMENI }) {
    shown->SetReadOnly(true);
    shown->SetWidth(86);
  }
  for (TDBEdit* typed : { &EditDPREDPOROD, &EditDNAROZENI, &EditDPREVZETI, &EditDKONECUDR, &EditPOCET })
    typed->SetWidth(86);
  // For a parent who is not a woman the birth date is compulsory and the computation starts from
  // it, so the expected date has no influence.
  EditDPREDPOROD.SetReadOnly(!person_.Woman);
  EditDPREDPOROD.SetHint("Datum předpokládaného porodu");
  EditDNAROZENI.SetHint("Datum narození dítěte");
  EditDPREVZETI.SetHint("Datum nabytí právní moci rozhodnutí příslušného orgánu o převzetí dítěte do péče");
  btnVyzvaRL.SetHint("Výzva k doložení kopie rodného listu");
}

void TFRodic::SetUpGrids() {
  GRodic.SetFieldLabel("Doby rodičovství");
  GRodic.AddColumn("RODOD", "Datum od", 86, Align::Center);
  GRodic.AddColumn("RODDO", "Datum do", 86, Align::Center);
  GRodic.AddColumn("DPREDPOROD", "Předpokl. porod", 86, Align::Center);
  GRodic.AddColumn("DNAROZENI", "Narození", 86, Align::Center);
  GRodic.AddColumn("POCET", "Počet dětí", 60, Align::Center);
  GRodic.AddColumn("DPREVZETI", "Převzetí", 86, Align::Center);
  GRodic.AddColumn("RPOZN", "Poznámka", 180);
  GRodic.OnCellStyle = [this](Field&, CellStyle& style) {
    if (QRodic["PLATNY"].Text() == "N") style.Ground = clSilver;
  };
  GPrilohy.SetFieldLabel("Přílohy");
  GPrilohy.AddColumn("UPPNAZEVS", "Název souboru", 220);
  GPrilohy.AddColumn("UPPTYPS", "Typ soub.", 64);
  GPrilohy.AddColumn("NAZEV", "Typ přílohy", 180);
  GPrilohy.AddColumn("UPPDVLOZENI", "Vloženo", 130);
  GPrilohy.AddColumn("VLOZIL", "Vložil", 130);
  GPrilohy.SetDataSource(&attachments_);
  // T and V get the two colours that the legend explains as cancelled and faulty; with another
  // state the cell keeps its usual ground.
  GPrilohy.OnCellStyle = [this](Field&, CellStyle& style) {
    if (QPrilohy["UPSTORNO"].Text() == "T") style.Ground = clSilver;
    if (QPrilohy["UPSTORNO"].Text() == "V") style.Ground = kFaulty;
  };
}

void TFRodic::ShowPeriod() {
  // During an edit each typed value may count as a data change. Leaving here keeps the attachments
  // from being queried again every time; ShowMode calls this method once more when the editing
  // ends.
  if (QRodic.Editing() || !QRodic.Active()) return;
  const bool missing = QRodic["RODLIST"].Text() == "N";
  SetVisible({ LDolozit, EditDDOLOZITRL }, missing);
  // The letter goes to the student on whom the main window stands. Nobody is reminded of a child whose period was
  // cancelled or has ended early.
  const bool runs = QRodic["PLATNY"].Text() != "N" && QRodic["DKONECUDR"].IsNull();
  btnVyzvaRL.SetEnabled(missing && runs && !ListedRecordOf(person_.PersonId).isEmpty());
  OpenAttachments();
}

// The read-only flag set here has a second reader: CheckEntries demands the date of the
// notification exactly when its field is open. Changing the condition therefore also changes which
// periods need that date.
void TFRodic::ShowMode(bool editing) {
  const bool fresh = QRodic.State() == DatasetState::Insert;
  EditDDORUCOZNAMENI.SetReadOnly(!(fresh && AtUniversity()));
  pSchovej.SetVisible(person_.MayEdit && !editing);
  GPrilohy.SetEnabled(!editing);
  // A new row loads its list directly, because ShowPeriod does nothing while the query is being
  // edited and the attachments of the previous period would stay on view.
  fresh ? OpenAttachments() : ShowPeriod();
}

// ---- attachments

void TFRodic::OpenAttachments() {
  // The file itself is not fetched; SOUBOR merely says with an A that there is one. The left join
  // keeps attachments whose type is not in the code list, and max gives one name for the inserter
  // even if OSOBAWEB holds several rows for the person.
  const char sql[] = R"(
    select p.UPPID, p.UPPTYPS, p.UPPNAZEVS, p.UPPAPLIKACE, t.NAZEV, p.UPPDVLOZENI, p.UPSTORNO,
           case when p.UPPSOUBOR is not null then 'A' end SOUBOR,
           (select max(nvl(o.ONAZEV, o.OPRIJMENI || ', ' || substr(o.OJMENO, 1, 1) || '.'))
              from OSOBAWEB o where o.OIDENT = p.UPPKDOVLOZIL) VLOZIL
      from UPPRILOHA p
      left join TYPYPRILOH t on t.KOD = p.UPPAPLIKACE
     where p.UPRID = :ID
     order by p.UPPNAZEVS, p.UPPID)";
  QPrilohy.Close();
  QPrilohy.ReadOnly = true;
  // Without a RID, as in an empty list, the query asks for owner -1 and not for null.
  QPrilohy.SetSql(sql, { { "ID", QRodic["RID"].IsNull() ? -1 : QRodic["RID"].AsInt() } });
  ExecQuery(QPrilohy, { .Caption = "Nelze načíst přílohy k UDR" });
  EnableAttachmentButtons();
}

// Describes the current row of the attachment query, so there must be one. NoFile needs both
// signs, no stored content and no extension; a row with an extension alone still counts as having
// a file.
ListedAttachment TFRodic::Attachment() {
  return { .Id = QPrilohy["UPPID"].AsInt(),
           .OwnerKind = kAttachmentOfParenthood,
           .Name = QPrilohy["UPPNAZEVS"].Text(),
           .Extension = QPrilohy["UPPTYPS"].Text(),
           .Type = QPrilohy["UPPAPLIKACE"].Text(),
           .NoFile = !QPrilohy["SOUBOR"].AsFlag() && QPrilohy["UPPTYPS"].IsNull() };
}

void TFRodic::EnableAttachmentButtons() {
  // The row is read only after this test, as the list may be closed or empty. The buttons then
  // follow from two facts, the state of the attachment and whether it has a file.
  const bool any = QPrilohy.Active() && !QPrilohy.Empty();
  const QString state = any ? QPrilohy["UPSTORNO"].Text() : QString();
  const bool file = any && !Attachment().NoFile;
  BNovaPril.SetEnabled(!QRodic.Empty());
  SetEnabled({ BZmenaTypu, BStahnout }, file && state != "T");
  // The same button cancels and restores. State T turns it into a restore, state V disables it,
  // and for an entry without a file the hint speaks of deletion, since there is nothing to bring
  // back.
  BZrusitPril.SetEnabled(any && state != "V");
  BZrusitPril.SetCaption(state == "T" ? "Obnovit" : "Zrušit");
  BZrusitPril.SetHint(state == "T" ? "Obnoví platnost přílohy"
                      : file       ? "Stornuje přílohu. Lze zpětně obnovit."
                                   : "Vymaže přílohu");
}

void TFRodic::ConnectAttachments() {
  attachments_.OnDataChange = [this](Field*) { EnableAttachmentButtons(); };
  BNovaPril.OnClick = [this](TComponent*) {
    // The list is reloaded when the call reports success; after a refusal or a cancelled dialog it
    // stays as it is. The three handlers that change attachments work alike.
    if (InsertAttachment({ .OwnerKind = kAttachmentOfParenthood, .Owner = QRodic["RID"].AsInt() })) OpenAttachments();
  };
  BZmenaTypu.OnClick = [this](TComponent*) {
    if (ChangeAttachmentType(Attachment())) OpenAttachments();
  };
  BZrusitPril.OnClick = [this](TComponent*) {
    // Tests the same state T as the caption of the button, so the action matches the word the user
    // has clicked.
    const bool cancelled = QPrilohy["UPSTORNO"].Text() == "T";
    if (cancelled ? RestoreAttachment(Attachment()) : CancelAttachment(Attachment())) OpenAttachments();
  };
  BStahnout.OnClick = [this](TComponent*) {
    // Works on a copy, so the new name serves the download alone. Type RL, number 678 and name
    // list end in \"RL-678-list\"; the number keeps files of equal name apart. An empty part still
    // leaves its dash.
    ListedAttachment file = Attachment();
    file.Name =
        QStringList{ AgendaLetter(), person_.FileLabel, file.Type, QString::number(file.Id), file.Name }.join('-');
    SaveAttachmentAsFile(file);
  };
  GPrilohy.OnDblClick = [this](TComponent*) {
    // Opening by a double click needs edit rights and an extension, whereas the download button
    // does not ask for edit rights.
    if (person_.MayEdit && QPrilohy.Active() && !QPrilohy["UPPTYPS"].IsNull()) ShowAttachment(Attachment().Id);
  };
}

// ---- saving

void TFRodic::FillNewPeriod() {
  // Ties the row to the person by whom the list is selected; without it the saved period would not
  // appear here. The certificate starts as missing, so ShowPeriod shows its deadline, and one
  // child is within the range that CheckEntries accepts.
  QRodic["ROIDENT"].Set(person_.PersonId);
  QRodic["PLATNY"].Set("A");
  QRodic["RODLIST"].Set("N");
  QRodic["POCET"].Set(1);
}

// Finds the field through its label and puts the caption in quotes for the message. The focus
// control is dereferenced, so a label passed here must already be tied to its field.
CheckedItem Entry(TLabel& label, bool required = false) {
  return { *label.FocusControl(), '"' + label.Caption() + '"', required };
}

// Guarantees what ComputeParenthoodPeriod relies on: a woman who gave birth has an expected date,
// and in every other case the date of birth is there. The checks run in sequence and the first
// refusal ends them.
bool TFRodic::CheckEntries() {
  if (!CheckDateEdit(Entry(LPrevzeti)) || !CheckDateEdit(Entry(LKonec)) || !CheckDateEdit(Entry(LOznameni)))
    return false;
  if (!CheckIntRange(Entry(LPocet, true), 1, 9)) return false;
  if (!QRodic["DKONECUDR"].IsNull() && !CheckFilled(EditDUVODKONECUDR, Entry(LDuvod).Label)) return false;
  const bool takenOver = !QRodic["DPREVZETI"].IsNull();
  // A woman may register a period before the birth, so her birth date can stay empty while the
  // expected one may lie in the future. After a takeover she is treated like any other parent,
  // with a compulsory date of birth.
  if (person_.Woman && !takenOver) {
    if (!CheckDateEdit(Entry(LPorod, true), { .After = Future::Allowed })) return false;
    // Asked while the child is unborn and the date has just been changed, so saving an older
    // period again for another reason does not raise the question.
    if (QRodic["DNAROZENI"].IsNull() && QRodic["DPREDPOROD"].Changed() &&
        !AcceptsDeadline({ EditDPREDPOROD, LPorod.Caption() }, QRodic["DPREDPOROD"].AsDay()))
      return false;
    if (!CheckDateEdit(Entry(LNarozeni))) return false;
  } else {
    if (!CheckDateEdit(Entry(LNarozeni, true))) return false;
    if (takenOver && !CompareDateEdits(Entry(LPrevzeti), Entry(LNarozeni), { DateOrder::Later, true })) return false;
  }
  // A closed field means a stored period or a program outside the university; neither is held to
  // the compulsory date or to its lower limit.
  if (EditDDORUCOZNAMENI.ReadOnly()) return true;
  if (QRodic["DDORUCOZNAMENI"].IsNull()) return RefuseEmpty(Entry(LOznameni));
  return CheckDateNotBefore(EditDDORUCOZNAMENI, Entry(LOznameni).Label + " nesmí být menší než", QDate(2018, 10, 1));
}

// Interruptions and individual plans that were granted for the stored period must still lie within the corrected one.
bool TFRodic::CheckDependentStudies(const ParenthoodPeriod& period) {
  // The stored dates are needed here, not the edited ones, because the studies were set up by
  // them. Check calls this before it writes the new dates into the row.
  const QDate from = QRodic["RODOD"].OldValue().toDate();
  const QDate to = QRodic["RODDO"].OldValue().toDate();
  const bool valid = QRodic["PLATNY"].AsFlag();
  const bool withdrawn = !valid && QRodic["PLATNY"].OldText() == "A";
  // A period that keeps or widens its old range cannot leave a study outside, so the query is
  // spared. Withdrawing the validity goes on to the query even when the dates are unchanged.
  if (!withdrawn && period.From <= from && period.To >= to) return true;
  // An individual plan is picked by its start within the stored period, an interruption by lying
  // in it as a whole. Plans that run beyond the old end are therefore found as well.
  const char sql[] = R"(
    select SIDENT, 'ISP' DRUH, SDISP ZACATEK, SDOISP KONEC from STUDIUM
     where SOIDENT = :ID and SISP = 'R' and SDISP between :SINCE and :UNTIL
     union all
    select SIDENT, 'P', SDSTAV, SDOSTAV from STUDIUM
     where SOIDENT = :ID and SSTAV = 'P' and SPSTAV = '2' and SDSTAV >= :SINCE and SDOSTAV <= :UNTIL
     order by 1, 2)";
  const QVariantMap values{ { "ID", person_.PersonId.toInt() }, { "SINCE", from }, { "UNTIL", to } };
  QStringList studies;
  QSet<QString> kinds;
  for (Dataset& study : Rows(sql, values, "Chyba při kontrole dat UDR")) {
    // If the end moves from 1 March to 1 January, an interruption until 1 February is reported and
    // one that ended on 1 December passes, provided its start still fits. For an invalid record
    // nothing passes, as no period is left to cover it.
    if (valid && study["ZACATEK"].AsDay() >= period.From && study["KONEC"].AsDay() <= period.To) continue;
    studies << study["SIDENT"].Text();
    kinds << (study["DRUH"].Text() == "P" ? "přerušení studia" : "ISP");
  }
  if (studies.isEmpty()) return true;
  // A study with both a plan and an interruption comes twice from the query but is named once. The
  // set of kinds decides whether the message speaks of one or of both.
  studies.removeDuplicates();
  const QString fault =
      valid
          ? "Nelze provést opravu záznamu, protože u studií: %1 je dle něj definovaná doba %2 z důvodu rodičovství. Po této opravě nebude doba u studií odpovídat době zde uvedené.\r\n\r\nNejprve opravte data u uvedených studií,\r\npoté lze provést opravu zde."
          : "Nelze provést zneplatnění záznamu, protože u studií: %1 je dle něj definovaná doba %2 z důvodu rodičovství.\r\n\r\nNejprve opravte uvedená studia,\r\npoté lze provést opravu zde.";
  ShowMsg(fault.arg(studies.join(", "), kinds.size() > 1 ? "jak ISP tak i přerušení studia" : *kinds.begin()));
  return false;
}

bool TFRodic::Check() {
  // Drops a notice left by an earlier attempt whose save did not go through, so it cannot be sent
  // for the present one.
  notice_.reset();
  if (!CheckEntries()) return false;
  const ParenthoodPeriod period = ComputeParenthoodPeriod({ .Woman = person_.Woman,
                                                            .Children = QRodic["POCET"].AsInt(),
                                                            .Expected = QRodic["DPREDPOROD"].AsDay(),
                                                            .Born = QRodic["DNAROZENI"].AsDay(),
                                                            .TakenIntoCare = QRodic["DPREVZETI"].AsDay(),
                                                            .EndedEarly = QRodic["DKONECUDR"].AsDay() });
  // Must come before any use of the dates, since a result with a fault carries none.
  if (!period.Fault.isEmpty()) return Refuse({ EditDNAROZENI }, period.Fault);
  const bool fresh = QRodic.State() == DatasetState::Insert;
  if (!fresh && !CheckDependentStudies(period)) return false;
  // The row is written after the last check that can refuse, so a refused save leaves the earlier
  // results in place.
  QRodic["RODOD"].Set(period.From);
  QRodic["RODDO"].Set(period.To);
  QRodic["MATEROD"].Set(period.MaternityFrom);
  QRodic["MATERDO"].Set(period.MaternityTo);
  QRodic["DDOLOZITRL"].Set(period.CertificateDue);
  QRodic["RKDO"].Set(CurrentLogin);
  QRodic["RKDY"].Set(Clock());
  if (!fresh || !Variant().Persons.KeepsRecords) return true;
  // Built after the results are in the row, because two of the tags take their text from it.
  notice_ = { .Application = WorksOnApplications() ? "uchazec" : "student",
              .Template = WorksOnApplications() ? "evidence_rodic_ucha" : "evidence_rodic",
              .Faculty = CurrentFaculty,
              .Tags = { { "<dat_pred>", QRodic["DPREDPOROD"].Text() },
                        { "<dat_nar>", QRodic["DNAROZENI"].Text() },
                        { "<od_kdy>", QRodic["RODOD"].Text() },
                        { "<do_kdy>", QRodic["RODDO"].Text() } },
              .Persons = { person_.PersonId } };
  // The number joins the list of applications or that of studies, depending on the program.
  // Without one the mail is addressed by the person alone.
  if (!person_.RecordId.isEmpty())
    (WorksOnApplications() ? notice_->Applications : notice_->Studies) << person_.RecordId;
  return true;
}

void TFRodic::SendNotice() {
  if (!notice_) return;
  // Taking the mail out empties the member first, so a notice is handed over at most once, whether
  // or not the sending succeeds.
  TemplatedMail mail = *std::exchange(notice_, {});
  QStringList errors;
  mail.Errors = &errors;
  const QString whom = WorksOnApplications() ? "Uchazeči" : "Studentovi";
  if (SendMailNG(mail)) {
    ShowMsg(whom + " byl odeslán e-mail o zaevidování uznané doby rodičovství.");
  } else {
    // The general sentence goes before the errors that the sending has collected, so the message
    // opens with what failed and then gives the reasons.
    errors.prepend("Odeslání e-mailu o zaevidování uznané doby rodičovství " + whom.toLower() + " se nezdařilo.");
    ShowMsg(errors.join("\r\n"));
  }
}

}  // namespace

void ShowParenthoodPeriods(const ParenthoodOfPerson& person) { TFRodic(person).ShowModal(); }

// The key of the picture is that of a person.
static const Picture picture("FRodic", [](const QString& key) {
  // An empty key falls back to the lowest person number with a stored period, which gives the
  // picture rows to show.
  const QString person = key.isEmpty() ? Value("select min(ROIDENT) from OSOBA2RODIC").toString() : key;
  return new TFRodic({ .PersonId = person, .Woman = true, .MayEdit = true });
});
