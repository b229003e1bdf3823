/*
 * Shows the recognised foreign education of one person in a grid with bound fields below it and
 * lets the selected row be corrected. OpenRecognitions reads the rows. A move in the grid reaches
 * ShowRecognition through dsUznani, and that method fills the unbound controls and sets the
 * buttons from the state of qUznani. Corrections are typed straight into the bound row, except the
 * fee choice, which lives in four radio buttons until FillRecognition writes it at saving.
 * SaveRecognition checks, completes and posts the row, and when the result has changed it may also
 * bring the applications concerned up to date.
 */
#include "domain/persons/recognitions_tab.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_window.h"
#include "domain/rules/recognised_degrees.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/record_editor.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// The page must be built before the rows are opened, since the column binding of the fields
// happens here together with the layout.
Item RecognitionsTab::RecognitionsPage() {
  const std::pair<BoundControl*, const char*> columns[] = {
    { &editDoklad, "PDOKLAD" },   { &rgStupenVzd, "PSTUPENVZD" },
    { &editStatS, "PSTATS" },     { &editRokOd, "PROKOD" },
    { &editRokDo, "PROKDO" },     { &editOborS, "POBORS" },
    { &editPozn, "PPOZN" },       { &editDokladOrig, "PDOKLADNAZEVORIG" },
    { &editPozn2, "PPOZN2" },     { &editDokladPreklad, "PDOKLADNAZEVPREKLAD" },
    { &rgVysl, "PVYSL" },         { &editFakVysl, "PFAKVYSL" },
    { &editDVysl, "PDVYSL" },     { &editVyslDuvodNe, "PVYSLDUVODNE" },
    { &editDUhrada, "PDUHRADA" }, { &editDUhrada2, "PDUHRADA2" },
  };
  // Typing in a field must not open an edit by itself: the edit begins with bOprUznani, whose
  // enabling depends on MayCorrectRecognition.
  dsUznani.AutoEdit = false;
  for (const auto& [control, column] : columns) {
    control->DataField = column;
    control->SetDataSource(&dsUznani);
  }
  // Values and captions are paired by position, so the second caption "Splněno" stands for the
  // stored "A". A new choice has to be added to both lists at the same place.
  rgStupenVzd.Values = { "S", "B", "M", "D" };
  rgStupenVzd.SetItems({ "středoškolského", "VŠ - bakalářského", "VŠ -magisterského", "VŠ - doktorského" });
  rgVysl.Values = { "X", "A", "N", "S" };
  rgVysl.SetItems({ "Čeká na posouzení", "Splněno", "Nesplněno", "Nebylo posuzováno" });
  for (TRadioGroup* group : { &rgStupenVzd, &rgVysl }) group->SetColumns(4);
  for (TEdit* edit : { &editRokOd, &editRokDo, &editDVysl, &editDUhrada, &editDUhrada2 }) edit->SetWidth(86);
  const Item education = Lines({
      { Label("Způsob prokázání splnění podmínky dosažení vzdělání"), Coded(editDoklad, eDoklad) },
      { Label("Název zahr. vzdělávací instituce"), eNazevS, Row({ Label("Sídlo - město"), eMestoS }) },
      { Label("Stát vzdělávací instituce"), Coded(editStatS, eStatS, bStatS), Row({ Label("Rok zahájení"), editRokOd }),
        Row({ Label("Rok ukončení"), editRokDo }) },
      { Label("Obor absolvované VŠ (zahraniční)"), editOborS },
      { Label("Název dokladu v originálním znění (pokud je uveden v latince)"), editDokladOrig },
      { Label("Název dokladu v českém překladu / angličtině"), editDokladPreklad },
      { Label("Poznámka"), editPozn, Row({ Label("Označení"), editPozn2 }) },
  });
  const Item result = Row({ Label("Posoudil"), Coded(editFakVysl, cbFakVysl), Label("Dne"), editDVysl, tKdoVysl,
                            Label("Důvod nesplnění"), Coded(editVyslDuvodNe, cbVyslDuvodNe) });
  // These four buttons have no data field. ShowRecognition sets them from PUHRADA and
  // FillRecognition writes the chosen one back, so a change of the choice alone does not touch the
  // row before saving.
  const Item fee = Row({ rbPoplN("Neuhrazen"), rbPoplB("Poplatek se nehradí"), rbPoplA1("Uhrazen dne"), editDUhrada,
                         rbPoplA2("Uhrazen dříve"), editDUhrada2, Spring });
  return In(tsVzd("Uznání vzdělání"),
            { Fill(In(sbVzd, { gUznani, LViceFakult("Uchazeč má podanou přihlášku ke studiu na více fakultách, před vydáním rozhodnutí kontaktujte VESK !!!"),
              rgStupenVzd(" Uznání dosaženého vzdělání "), education, rgVysl(" Výsledek posouzení "), result,
              In(pPopl("Poplatek"), { fee }), Spring })),
              In(pDoleUzn, { Row({ Spring, bOprUznani("Oprava") }) }),
              In(pOKCancelUzn, { Row({ Spring, bUznOK("&OK"), bUznCancel("&Návrat") }) }) });
}

void RecognitionsTab::SetUpRecognitionGrid() {
  gUznani.AddColumn("CFAKZKRUZNANI", "Podala", 150);
  gUznani.AddColumn("PUSKR", "v akr.", 50, Align::Center);
  gUznani.AddColumn("SNAZEV", "Škola", 170);
  gUznani.AddColumn("SMESTO", "Sídlo", 100);
  gUznani.AddColumn("POBORS", "Obor", 130);
  gUznani.AddColumn("DUHRADA", "Datum úhrady", 96, Align::Center);
  gUznani.AddColumn("PVYSL", "Výsl.", 44, Align::Center);
  gUznani.AddColumn("CFAKVYSL", "Posoudil", 150);
  gUznani.AddColumn("PROKDO", "Ukonč.", 0);
  gUznani.SetFieldLabel("Uznání vzdělání");
  gUznani.SetHeight(100);
  gUznani.SetDataSource(&dsUznani);
  // With several faculties a row submitted by another faculty is greyed. A row without PUFAK keeps
  // its normal ground.
  gUznani.OnCellStyle = [this](Field&, CellStyle& style) {
    const QString faculty = qUznani["PUFAK"].Text();
    if (IsMultiFaculty && !faculty.isEmpty() && faculty != CurrentFaculty) style.Ground = clBtnFace;
  };
}

void RecognitionsTab::ConnectRecognitions() {
  SetUpRecognitionGrid();
  // These stay read-only during an edit too. What can be typed is the translated name, the notes,
  // the fee dates and, once the result is decided, its date.
  for (TEdit* shown :
       std::initializer_list<TEdit*>{ &editDoklad, &eDoklad, &editStatS, &eNazevS, &eMestoS, &editRokOd, &editRokDo,
                                      &editOborS, &editDokladOrig, &editFakVysl, &editVyslDuvodNe }) {
    shown->SetReadOnly(true);
  }

  bStatS.SetVisible(false);
  LViceFakult.SetInk(clMaroon);
  LViceFakult.SetBold();
  eMestoS.SetHint("Sídlo zahr. vzdělávací instituce - město");
  editDUhrada.SetFieldLabel("Datum uhrazení poplatku");
  editDUhrada2.SetFieldLabel("Datum dřívějšího uhrazení poplatku");
  rbPoplB.SetHint(
      "Poplatek se nehradí, pokud je způsob prokázání splnění podmínky dosažení vzdělání:\r\n- dokladem o obecném uznání (tzv. obecná \"nostrifikace\")\r\n- dokladem o udělení Evropského bakalaureátu (pouze k doložení SŠ vzdělání)\r\n- dokladem, který je v ČR rovnocenný bez dalšího úředního postupu");
  rbPoplA2.SetHint("Poplatek uhrazen na stejné fakultě u předchozího pokusu");
  bUznOK.SetDefault(true);
  // Outside an edit the whole record is shown anew. During an edit only the reaction to the
  // changed column runs, because ShowRecognition would set the fee buttons back to the stored
  // PUHRADA and lose the user's choice.
  dsUznani.OnDataChange = [this](Field* field) {
    if (!qUznani.Editing()) return ShowRecognition();
    if (field && field->Name == "PVYSL") ShowResultControls();
    // By the Tab key a date is reached without its button, and only the chosen one's date is kept.
    if (field && field->Name.startsWith("PDUHRADA") && !field->IsNull())
      (field->Name == "PDUHRADA" ? rbPoplA1 : rbPoplA2).SetChecked(true);
  };
  // The edit must begin before the buttons are updated, as UpdateRecognitionButtons reads the
  // editing state and swaps the two lower panels by it.
  bOprUznani.OnClick = [this](TComponent*) {
    qUznani.Edit();
    UpdateRecognitionButtons();
    FStudos->EditDetail(qUznani, rgVysl);
  };
  bUznOK.OnClick = [this](TComponent*) { SaveRecognition(); };
  // A refusal to discard leaves the edit open. The cancel precedes ShowRecognition so that the fee
  // buttons, which the dataset cannot restore, are set again from the stored row.
  bUznCancel.OnClick = [this](TComponent*) {
    if (!FStudos->MayDiscardTyping()) return;
    qUznani.Cancel();
    FStudos->ModalResult = mrCancel;
    ShowRecognition();
  };
}

// ---- showing

void RecognitionsTab::OpenRecognitions() {
  // The outer joins keep a recognition whose school or assessor is not filled in. DUHRADA is
  // whichever payment date exists, for a single grid column, and FAKULT counts the different
  // faculties among the person's applications for the warning in ShowRecognition.
  const char query[] = R"(
    select v.*, s.NAZEV SNAZEV, s.MESTO SMESTO, u.ONAZEV PKDOVYSL2, nvl(v.PDUHRADA, v.PDUHRADA2) DUHRADA,
           (select NAZEV from FAK where KOD = v.PUFAK) CFAKZKRUZNANI,
           (select NAZEV from FAK where KOD = v.PFAKVYSL) CFAKVYSL,
           (select count(distinct UFAK) from PRIHLASKA where UOIDENT = v.PUOIDENT) FAKULT
      from VZDELANIPRED v
      left join ZAHRSKOLA s on s.KOD = v.PZAHRSKOLA
      left join OSOBAUZIV u on u.OIDENT = v.PKDOVYSL
     where v.PUOIDENT = :PERSON
     order by v.PROKOD, v.PROKDO, v.PID)";
  const Dataset::Hold hold(qUznani);
  qUznani.Close();
  // The dataset is already closed here, so without the switch, a person or the right it stays
  // closed and the tab is empty. For this reason the methods that show the record ask Active()
  // first.
  if (!IsFeatureOn(Feature::PreviousEducation) || !FStudos->HasPerson() || !CurrentRights.MayReadGroup(0)) return;
  qUznani.SetSql(query, { { "PERSON", FStudos->Now("OIDENT") } });
  qUznani.UpdatedTable = "VZDELANIPRED";
  ExecQuery(qUznani, { .Caption = "Uznání vzdělání: chyba při přípravě dat" });
}

// Fills what is not bound to a column of the row: names of the school and proof, the assessor and
// the fee buttons. With a closed dataset the texts come out empty instead of a column being read.
void RecognitionsTab::ShowRecognition() {
  const auto text = [&](const char* column) { return qUznani.Active() ? qUznani[column].Text() : QString(); };
  eNazevS.SetText(text("SNAZEV"));
  eMestoS.SetText(text("SMESTO"));
  eDoklad.SetText(GetCodeName("VZDZAHRDOKLAD", text("PDOKLAD")));
  tKdoVysl.SetText(text("PKDOVYSL2"));
  // A missing or unknown PUHRADA falls through to rbPoplN, the same button that
  // GetRecognitionFeeState turns into "N".
  const QString fee = text("PUHRADA");
  (fee == "B" ? rbPoplB : fee == "A1" ? rbPoplA1 : fee == "A2" ? rbPoplA2 : rbPoplN).SetChecked(true);
  LViceFakult.SetVisible(AtUniversity() && text("FAKULT").toInt() > 1);
  UpdateRecognitionButtons();
}

// The tests run from the general to the particular, and the first one keeps the later ones from
// reading a row that does not exist. A user of one faculty corrects only its own rows. Work on
// applications then depends on where the file is kept. Other work needs restricted mode or the
// current calendar year: a row with PUSKR 2024 is open while the clock shows 2024.
bool RecognitionsTab::MayCorrectRecognition() {
  if (!Variant().Persons.KeepsRecords || !qUznani.Active() || qUznani.Empty()) return false;
  if (!WorksForWholeInstallation() && qUznani["PUFAK"].Text() != CurrentFaculty) return false;
  if (WorksOnApplications()) return !IsApplicantFileElsewhere(ListedValue("SPIS"));
  return IsRestrictedMode || qUznani["PUSKR"].AsInt() == Clock().date().year();
}

// Has to run after each start and end of an edit, since it derives the whole state of the tab from
// Editing(). The grid is locked meanwhile so that the user cannot move off the row being
// corrected.
void RecognitionsTab::UpdateRecognitionButtons() {
  const bool editing = qUznani.Editing();
  bOprUznani.SetEnabled(MayCorrectRecognition());
  pDoleUzn.SetVisible(!editing && CurrentRights.MayWriteGroup(0));
  pOKCancelUzn.SetVisible(editing);
  // The degree can be looked at in full ink outside an edit but not altered during one, the
  // opposite of the fee buttons.
  rgStupenVzd.SetEnabled(!editing);
  SetEnabled({ rbPoplN, rbPoplB, rbPoplA1, rbPoplA2 }, editing);
  gUznani.SetEnabled(!editing);
  for (TEdit* edit : { &editDokladPreklad, &editPozn, &editPozn2, &editDUhrada, &editDUhrada2 }) {
    edit->SetGround(editing ? clYellow : clWindow);
  }
  ShowResultControls();
}

// Opens the controls that belong to a result: "A" and "N" need an assessor and a date, "N" also a
// reason. It runs again whenever PVYSL changes during an edit.
void RecognitionsTab::ShowResultControls() {
  const QString result = qUznani.Editing() ? qUznani["PVYSL"].Text() : QString();
  const bool decided = IsOneOf(result, "AN");
  cbFakVysl.SetEnabled(decided && WorksForWholeInstallation());
  cbVyslDuvodNe.SetEnabled(result == "N");
  editDVysl.SetReadOnly(!decided);
  editDVysl.SetGround(decided ? clYellow : clWindow);
  // A faculty user cannot choose the assessing faculty, so his own is filled in; otherwise
  // CheckAssessment would refuse a value he has no way to enter. A faculty already stored is kept.
  if (decided && !WorksForWholeInstallation() && qUznani["PFAKVYSL"].IsNull()) qUznani["PFAKVYSL"].Set(CurrentFaculty);
}

// ---- saving

QString RecognitionsTab::GetRecognitionFeeState() const {
  return rbPoplB.Checked() ? "B" : rbPoplA1.Checked() ? "A1" : rbPoplA2.Checked() ? "A2" : "N";
}

// Shared by the date of the assessment and both payment dates, none of which may lie in the
// future.
static bool CheckPastDate(TControl& edit, const QString& name) {
  return CheckDateEdit({ edit, '"' + name + '"', true }, { .After = Future::Refused });
}

// "X" and "S" pass once the assessor's code is valid. "A" asks also for the assessor and a date,
// and "N" for a reason on top of these. The short circuit stops at the first refusal, so the user
// gets one message at a time.
bool RecognitionsTab::CheckAssessment() {
  const QString result = qUznani["PVYSL"].Text();
  const auto chosen = [&](TComboBox& combo, const char* column, const QString& name) {
    return !qUznani[column].IsNull() || Refuse({ combo }, "Vyplňte položku: " + name);
  };
  if (!CheckCodeListBinding(cbFakVysl, "Posoudil")) return false;
  if (!IsOneOf(result, "AN")) return true;
  return chosen(cbFakVysl, "PFAKVYSL", "Posoudil") && CheckPastDate(editDVysl, "Datum posouzení") &&
         (result != "N" || (CheckCodeListBinding(cbVyslDuvodNe, "Důvod nesplnění") &&
                            chosen(cbVyslDuvodNe, "PVYSLDUVODNE", "Důvod nesplnění")));
}

// Compares the proof with the fee. For a proof marked "N" in JEPOPLATEK with "Uhrazen dne" chosen,
// free is true and rbPoplB is not checked, so the user is asked and may still go on. A missing
// proof counts as one that is charged. Only the date of the chosen button is checked.
bool RecognitionsTab::CheckFee() {
  const QString proof = qUznani["PDOKLAD"].Text();
  const bool free = !proof.isEmpty() && GetCodeListColumn("VZDZAHRDOKLAD", proof, "JEPOPLATEK") == "N";
  const QString mismatch =
      "Neshoda položek \"Způsob prokázání splnění podmínky\" a \"Poplatek\" (poplatek se %1).\r\nJe to v pořádku";
  return (free == rbPoplB.Checked() || AskYesNoLarge(mismatch.arg(free ? "nehradí" : "hradí"))) &&
         (!rbPoplA1.Checked() || CheckPastDate(editDUhrada, editDUhrada.FieldLabel())) &&
         (!rbPoplA2.Checked() || CheckPastDate(editDUhrada2, editDUhrada2.FieldLabel()));
}

// Makes the row consistent before it is posted, so that no leftovers of an earlier choice are
// stored. It has to run before Post, because it compares the result with its OldValue.
void RecognitionsTab::FillRecognition() {
  const QString result = qUznani["PVYSL"].Text(), fee = GetRecognitionFeeState();
  if (result != "N") qUznani["PVYSLDUVODNE"].Clear();
  if (result == "X") {
    for (const char* column : { "PFAKVYSL", "PKDOVYSL", "PDVYSL" }) qUznani[column].Clear();
  } else if (result != qUznani["PVYSL"].OldValue().toString()) {
    // The assessor changes only with the result. Moving from "N" to "A" records the current user,
    // while correcting a note of an "A" leaves the earlier assessor in place and only PKDO and PDT
    // move on.
    qUznani["PKDOVYSL"].Set(CurrentUserId.toInt());
  }
  qUznani["PUHRADA"].Set(fee);
  // At most one payment date survives: "A1" keeps the first, "A2" the second, "B" and "N" neither.
  if (fee != "A1") qUznani["PDUHRADA"].Clear();
  if (fee != "A2") qUznani["PDUHRADA2"].Clear();
  qUznani["PKDO"].Set(CurrentUserId.toInt());
  qUznani["PDT"].Set(Clock());
}

// The order is that of characters: "3" comes after "25" and would not count as secondary, while an
// empty proof does.
static bool IsOfSecondarySchool(Dataset& recognition) { return recognition["PDOKLAD"].Text() <= "25"; }  // as texts

// Those of the same year that name the same school and proof, as long as their files are kept here.
static Where ApplicationsOf(Dataset& recognition) {
  const bool secondary = IsOfSecondarySchool(recognition);
  // Oracle's decode takes two nulls as equal, so a recognition without a proof matches an
  // application without one. A school missing on either side matches any school. The nvl around
  // USPIS keeps applications without a file number, which a plain "not in" would drop.
  const QString condition = R"(
    UOIDENT = :PERSON and USKR = :YEAR
    and decode(%1_ZAHRDOKLAD, :PROOF, 1) = 1 and (%1_ZAHR is null or nvl(:SCHOOL, %1_ZAHR) = %1_ZAHR)
    and nvl(substr(USPIS, 1, 1), '-') not in ('K', 'U'))";
  // The names of the values matter beyond this condition: MarkEducationProven uses PERSON, YEAR
  // and PROOF again in its subquery.
  Where applications(condition.arg(secondary ? "UABSSS" : "UABSVS"),
                     { { "PERSON", recognition["PUOIDENT"].Value() },
                       { "YEAR", recognition["PUSKR"].Value() },
                       { "PROOF", recognition["PDOKLAD"].Value() },
                       { "SCHOOL", recognition["PZAHRSKOLA"].Value() } });
  if (secondary) AddCondition(applications, kCountsSecondarySchool);
  if (!WorksForWholeInstallation()) AddCondition(applications, "nvl(USPIS, '-') <> 'R'");
  if (AtUniversity())
    AddCondition(applications, { "UFAK = :FACULTY", { { "FACULTY", recognition["PUFAK"].Value() } } });
  return applications;
}

// One approved request for the application's own school and a degree that opens the study is enough, whatever became of
// the others.
static void MarkEducationProven(Where applications, Dataset& recognition) {
  // The condition is taken by value, so the ASSESSOR added below does not reach the copy that
  // SaveRecognition later hands over for recomputing.
  const QString school = IsOfSecondarySchool(recognition) ? "UABSSS_ZAHR" : "UABSVS_ZAHR";
  const QString proven = R"(
    case when exists (select 1 from VZDELANIPRED
                       where PUOIDENT = :PERSON and PUSKR = :YEAR and PUFAK = :ASSESSOR and PDOKLAD = :PROOF
                         and PVYSL = 'A' and )" +
                         IsOfSchool(school) + " and " + IsDegreeFor("UDRUH") + ") then 'A' else 'N' end";
  applications.Values["ASSESSOR"] = recognition["PUFAK"].Value();
  // Only applications whose mark really changes are written and flagged in UVPRPREPOCITAT; '-'
  // lets an empty mark count as different. If one of two matching requests turns from "A" to "N"
  // and the other is still "A", the mark stays "A".
  Change("update PRIHLASKA set UVZDELANI = " + proven + ", UVPRPREPOCITAT = 'A' where nvl(UVZDELANI, '-') <> " +
             proven + " and " + applications.Text,
         applications.Values, "Nepodařila se aktualizace položky \"Předchozí vzdělání řádně doloženo\" v přihlášce.");
}

void RecognitionsTab::SaveRecognition() {
  if (!LeaveFieldFor(bUznOK)) return;  // a combo box writes its code when it is left
  // Filled by store and read by afterwards. It stays empty when no application needs attention.
  std::optional<Where> concerned;
  const auto store = [&](QStringList&) {
    // Must be found out before Post, after which the old value is no longer that of the row as it
    // was opened.
    const bool changed = qUznani["PVYSL"].Text() != qUznani["PVYSL"].OldValue().toString();
    FillRecognition();
    qUznani.Post();
    const bool brings = qUznani["PVYSL"].Text() == "A";
    // In work on applications any change of the result counts, also one that withdraws an
    // approval. Elsewhere only a new "A" goes on to the applications.
    if (!changed || !(WorksOnApplications() || brings)) return;
    concerned = ApplicationsOf(qUznani);
    // The study office only brings what an admission still lacks.
    if (!WorksOnApplications()) AddCondition(*concerned, "nvl(UVZDELANI, 'N') <> 'A'");
    // Comes after Post, as the subquery looks for approved rows in VZDELANIPRED and must find the
    // new result there.
    MarkEducationProven(*concerned, qUznani);
  };
  const auto afterwards = [&] {
    // The key is read before the rows are opened again, which loses the position; Locate then
    // returns to the corrected record.
    const QString id = qUznani["PID"].Text();
    FStudos->ModalResult = mrOk;
    OpenRecognitions();
    if (qUznani.Active()) qUznani.Locate({ "PID" }, { id });
    if (concerned && PersonHost.RecomputeApplications)
      PersonHost.RecomputeApplications(concerned->Text, concerned->Values);
    RefreshHostData();
  };
  SaveRecord(qUznani,
             { .Check = [this] { return CheckAssessment() && CheckFee(); }, .Store = store, .Afterwards = afterwards });
}
