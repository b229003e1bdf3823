/*
 * Lets a clerk enter, correct or view one request in a modal window. The constructor reads the
 * application, derives the facts that the rules need, lays out the controls and opens or inserts
 * the row. From then on a change in the row passes through Follow, which applies the rules and
 * sets anew what may be edited. Save checks the entry, stores it through StoreRequest, and
 * registers a new request after the commit, deleting it again when that fails. RecordRequest shows
 * the window and afterwards sends the mail and marks the defects.
 */
#include "domain/requests/request_window.h"

#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/file_commands.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/requests/distance_enrolment_mail.h"
#include "domain/requests/request_saving.h"
#include "domain/services/records_service/service_gate.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/one_of.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/program_pictures.h"
#include "shell/safe_save.h"

namespace {

// The row stays in qSZadosti after the window has closed, where RecordRequest still reads its ID,
// type and result.
struct TFormZadosti : TVanteroForm {
  UI(TOraQuery, qSZadosti)
  DataSource Source{ &qSZadosti };
  UI(TPageControl, pcZadost)
  UI(TTabSheet, tsZakladni, tsOduvodneni, tsOduvodneniEn, tsStanovisko)
  UI(TDBEdit, EditCJZ, EditTYP, EditDZADOST, EditVYSLEDEKZ, EditDVYSLEDEKZ, EditDNYVYJADRENI, EditZDRAVI)
  UI(TComboBox, cbTyp, cbVysledekFak, cbZdravi)
  UI(TLabel, LCJ, LVygenerovano, LScan, LPovinnyScan)
  UI(TDBCheckBox, chbPREZKUM, chbPREDANO, chbVADADUVODY, chbVADAPLNAMOC, chbVADAPODPIS, chbVADAPREDODV,
     chbVADADUPLICITA)
  UI(TCheckBox, chkPripojitPDF)
  UI(TButton, btnPripojitPDF, btnOK, btnCancel, btnZmiz, btnPriloha)
  UI(TGroupBox, gbVady, gbZdravi, gbVysledekN)
  Numbered<TRadioButton, 4> rbVysledekN{ "rbVysledekN" };
  // Not bound to columns: ShowDetail fills these two and ReadDetail reads them back into detail_.
  UI(TEdit, eRadnyTermin, eNahradniTermin)
  UI(TDBMemo, MemoODUVODNENIZ, MemoODUVODNENIZEN, MemoPOZNAMKAZ)
  UI(TPopupMenu, pmPrilohy)

  bool Saved = false;
  // Read again at each check, and used for the mail after the window has closed.
  Query Application;

  explicit TFormZadosti(const RequestToRecord& request);
  // The result as it was when the window opened; empty for a new request.
  QString ResultBefore;

 private:
  void ReadApplication();
  void Arrange();
  Item BasicPage();
  void Open();
  void FillNew();
  void OfferAttachments();
  // Row and Application are references and show later changes, while the facts and the detail are
  // copied. Hence ReadDetail has to run before this. The scan is passed on only while its box is
  // ticked.
  RequestInHand InHand() {
    return { .Row = qSZadosti,
             .Application = Application,
             .Facts = facts_,
             .Detail = detail_,
             .FilingOffice = asked_.FilingOffice,
             .Scan = chkPripojitPDF.Checked() ? scan_ : QString() };
  }
  void Follow(Field* field);
  void ShowAccess();
  void ShowDetail();
  void ReadDetail();
  bool Check();
  void Save();
  QString Consequence();

  // An Id of 0 asks for a new request.
  const RequestToRecord asked_;
  // Filled by the constructor, except for NewestAppeal, which Open adds once the row is read.
  RequestFacts facts_;
  SubstituteDetail detail_;
  QString scan_;
  // following_ keeps Follow from being entered again by the changes that it makes itself.
  bool scanNeeded_ = false, following_ = false;
};

// The order matters: the facts come from the application, the layout from the facts, and the
// access from the opened row.
TFormZadosti::TFormZadosti(const RequestToRecord& request) : TVanteroForm("FormZadosti", "Žádosti"), asked_(request) {
  ReadApplication();
  // Numbered says that the records service will assign the number, which takes both an active
  // service and an applicant's file kept there. An appeal counts as decided when UVPRPREZKUM holds
  // anything but an empty text or X.
  facts_ = { .IsNew = request.Id == 0,
             .ReadOnly = request.ReadOnly,
             .Docked = request.Docked,
             .Numbered = IsSpslActiveApplicant() && KeepsApplicantFile(Application),
             .AppealDecided = !QStringList{ "", "X" }.contains(Application["UVPRPREZKUM"].Text()),
             .Faculty = Application["UFAK"].Text() };
  Arrange();
  BindCodeList({ .Table = "TZADOSTI", .CodeEdit = &EditTYP, .Picker = &cbTyp, .Required = true });
  BindCodeList({ .Table = "VYSLZADOSTI", .CodeEdit = &EditVYSLEDEKZ, .Picker = &cbVysledekFak, .Required = true });
  BindCodeList({ .Table = "ZDRAVI", .CodeEdit = &EditZDRAVI, .Picker = &cbZdravi });
  for (TComboBox* combo : { &cbTyp, &cbVysledekFak, &cbZdravi }) {
    combo->OnCloseUp = [combo](TComponent*) {  // the rest of the window follows the choice at once
      if (combo->OnExit) combo->OnExit(combo);
    };
  }
  Open();
  // Connected only after Open, so that the defaults of a new row do not pass through Follow. The
  // detail and the access are therefore shown by hand right after.
  Source.OnDataChange = [this](Field* field) { Follow(field); };
  ShowDetail();
  ShowAccess();

  btnOK.OnClick = [this](TComponent*) { Save(); };
  btnPriloha.OnClick = [this](TComponent*) { pmPrilohy.Popup(btnPriloha.ScreenArea().bottomLeft()); };
  btnPripojitPDF.OnClick = [this](TComponent*) {
    // When the choice is cancelled, the file chosen before stays.
    if (const QString file = ChooseAttachmentPdf({}, &LScan); !file.isEmpty()) scan_ = file;
  };
  chkPripojitPDF.OnClick = [this](TComponent*) { btnPripojitPDF.SetEnabled(chkPripojitPDF.Checked()); };
  // Drops an edit that was not posted, however the window is closed.
  OnClose = [this] { qSZadosti.Cancel(); };
  OnShow = [this] {
    if (facts_.ReadOnly) return;
    // The cursor goes to the first of the two that can be typed into: the reference number, or the
    // type when the number is generated or locked.
    for (TDBEdit* edit : { &EditCJZ, &EditTYP }) {
      if (edit->CanFocus() && !edit->ReadOnly()) return edit->SetFocus();
    }
    chbVADADUVODY.SetFocus();  // all that is left to do at an appeal from the filing office
  };
}

// Called at the start and again before each save, so it must cope with an application deleted in
// the meantime.
void TFormZadosti::ReadApplication() {
  const QString table = ApplicationTable(QString::number(asked_.Application));
  if (!OpenPersonRow(asked_.Application, table, Application)) throw Abort();
  if (Application.Empty()) throw Error("Přihlášku mezitím smazal jiný uživatel.");
}

// ---- the layout

Item TFormZadosti::BasicPage() {
  return In(
      tsZakladni("Základní informace"),
      { Lines({ { LCJ("Č.j. žádosti"), Row({ EditCJZ, LVygenerovano("Bude vygenerováno spisovou službou") }),
                  Label("Typ žádosti"), Coded(EditTYP, cbTyp) },
                { Label("Žádost obdržena"), EditDZADOST, Label("Výsledek žádosti"), Coded(EditVYSLEDEKZ, cbVysledekFak) },
                { Label("Datum výsledku žádosti"), EditDVYSLEDEKZ } }),
        Flow({ chbPREZKUM("Žádost je typu odvolání"), chbPREDANO("Předáno vyšší instanci") }),
        Row({ chkPripojitPDF("Vložit scan žádosti"), LPovinnyScan("Povinné vložení scanu žádosti"),
              btnPripojitPDF("..."), Fill(LScan) }),
        In(gbVady("Druh vady"),
           { Flow({ chbVADADUVODY("Chybějící důvody odvolání"), chbVADAPLNAMOC("Chybějící plná moc"),
                    chbVADAPODPIS("Chybějící podpis"), chbVADAPREDODV("Předčasné odvolání"),
                    chbVADADUPLICITA("Duplicitní odvolání") }),
             Row({ Label("Počet dnů na odpověď"), EditDNYVYJADRENI, Spring }) }),
        In(gbZdravi("Specifické potřeby"), { Row({ Coded(EditZDRAVI, cbZdravi) }) }),
        In(gbVysledekN("Výsledek"), { rbVysledekN[1]("Bez problému - schváleno"),
                                      Row({ rbVysledekN[2]("Datum řádného termínu PZ"), eRadnyTermin, Spring }),
                                      rbVysledekN[3]("Nedostatečné důvody"),
                                      Row({ rbVysledekN[4]("Datum povolení náhradního termínu PZ"), eNahradniTermin,
                                            Spring }) }) });
}

void TFormZadosti::Arrange() {
  Body({ Fill(In(pcZadost, { BasicPage(),
                             In(tsOduvodneni("Odůvodnění"),
                                { Label("Odůvodnění k výsledku žádosti"), Fill(MemoODUVODNENIZ) }),
                             In(tsOduvodneniEn("Odůvodnění anglické"),
                                { Label("Odůvodnění k výsledku žádosti - anglicky"), Fill(MemoODUVODNENIZEN) }),
                             In(tsStanovisko("Stanovisko"), { Label("Stanovisko k žádosti"), Fill(MemoPOZNAMKAZ) }) })),
         Buttons({ btnPriloha("&Náhled příloh") }, { btnOK("&OK"), btnCancel("&Návrat"), btnZmiz("&Zmiz") }) },
       820, 520);
  // The column is the name of the box without its first three letters: chbPREZKUM shows PREZKUM.
  // Renaming a box would bind it to another column.
  for (TDBCheckBox* box : { &chbPREZKUM, &chbPREDANO, &chbVADADUVODY, &chbVADAPLNAMOC, &chbVADAPODPIS, &chbVADAPREDODV,
                            &chbVADADUPLICITA })
    box->DataField = box->Name.mid(3);
  BindFields(pcZadost, Source);
  for (TControl* date :
       std::initializer_list<TControl*>{ &EditDZADOST, &EditDVYSLEDEKZ, &eRadnyTermin, &eNahradniTermin })
    date->SetWidth(86);
  EditDZADOST.SetWidth(130);  // an appeal has the time, too
  EditDNYVYJADRENI.SetWidth(44);
  for (TDBEdit* code : { &EditTYP, &EditVYSLEDEKZ, &EditZDRAVI }) code->SetLetters(Letters::Upper);
  EditCJZ.SetWidth(220);
  eRadnyTermin.SetFieldLabel("Datum řádného termínu PZ");
  eNahradniTermin.SetFieldLabel("Datum povolení náhradního termínu PZ");
  rbVysledekN[2].SetHint(
      "Jedná se o pozdě podanou žádost o náhradní termín k řádnému termínu přijímací\r\nzkoušky stanovenému na datum, které je třeba vypnit do sousedního editačního pole");
  rbVysledekN[4].SetHint(
      "Jedná se o žádost o další náhradní termín k náhradnímu termínu konání přijímací\r\nzkoušky povolenému dopisem ze dne, který je třeba vyplnit do sousedního editačního pole");

  // The number is generated when the service numbers a new request and none was handed over. With
  // a reference given, the edit is shown with that number instead of the notice.
  const bool view = facts_.ReadOnly, generated = facts_.IsNew && facts_.Numbered && asked_.Reference.isEmpty();
  SetVisible({ btnOK, btnCancel }, !view);
  SetVisible({ btnZmiz, btnPriloha }, view);
  // A window that only shows the request has nothing to lose, so Escape closes it without a
  // question.
  AsksAtEscape = !view;
  EditCJZ.SetVisible(!generated);
  LVygenerovano.SetVisible(generated);
  SetVisible({ chbVADAPREDODV, chbVADADUPLICITA }, RunningProgram != 'O');
  // The scan is obligatory for a new request entered by hand at a university. One that came from
  // the filing office is not asked for a file.
  scanNeeded_ = facts_.IsNew && AtUniversity() && asked_.FilingOffice.isEmpty();
  SetVisible({ chkPripojitPDF, btnPripojitPDF, LScan }, facts_.IsNew && asked_.FilingOffice.isEmpty());
  LPovinnyScan.SetVisible(scanNeeded_);
  LPovinnyScan.SetInk(clRed);
  LScan.SetAccelerator(false);
  // An obligatory scan leaves no choice, so its box is hidden but ticked below. Check and InHand
  // read the tick, not the visibility.
  if (scanNeeded_) chkPripojitPDF.SetVisible(false);
  chkPripojitPDF.SetChecked(scanNeeded_);
  // Set directly, because the handler that ties the button to the box is connected only later, in
  // the constructor.
  btnPripojitPDF.SetEnabled(scanNeeded_);
}

// ---- the row

void TFormZadosti::Open() {
  qSZadosti.GuardedColumns = { "TYP", "VYSLEDEKZ", "PREDANO" };
  qSZadosti.SetSql("select * from UZADOSTI where ID = :ID", { { "ID", asked_.Id } });
  RunQuery(qSZadosti, "Nepovedlo se načíst žádost");
  // Without this a request deleted by another user would open as an empty window.
  if (!facts_.IsNew && qSZadosti.Empty()) throw Error("Žádost mezitím smazal jiný uživatel.");
  if (facts_.IsNew) {
    qSZadosti.Insert();
    FillNew();
  } else {
    // True only for the appeal with the highest ID among those of type P of this application. If
    // it has appeals 10 and 14, changing the premature flag at 10 does not touch the application's
    // mark; at 14 it does.
    facts_.NewestAppeal =
        qSZadosti["TYP"].Text() == "P" &&
        Value("select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P'", { { "ID", asked_.Application } })
                .toInt() == asked_.Id;
    ResultBefore = qSZadosti["VYSLEDEKZ"].Text();
    // When only viewed, the row never enters editing, and Follow then returns at once.
    facts_.ReadOnly ? OfferAttachments() : qSZadosti.Edit();
  }
  detail_ = DetailOf(qSZadosti);
  // Brings the detail in line with the stored result before it is first shown, as Follow does
  // later when the result changes.
  if (!facts_.IsNew && qSZadosti["TYP"].Text() == "N") FollowResult(detail_, qSZadosti["VYSLEDEKZ"].Text(), false);
}

// Runs on the inserted row before anything is typed. The clerk may change these values as far as
// the access rules let him.
void TFormZadosti::FillNew() {
  const std::pair<const char*, const char*> defaults[] = { { "STAV", "0" },        { "VYSLEDEKZ", "X" },
                                                           { "VYSLEDEKPR", "X" },  { "PREZKUM", "N" },
                                                           { "PREDANO", "N" },     { "VADADUVODY", "N" },
                                                           { "VADAPLNAMOC", "N" }, { "VADAPODPIS", "N" },
                                                           { "VADAPREDODV", "N" }, { "VADADUPLICITA", "N" } };
  for (const auto& [column, value] : defaults) qSZadosti[column].Set(value);
  qSZadosti["UIDENT"].Set(asked_.Application);
  qSZadosti["DNYVYJADRENI"].Set(7);
  // What was not handed over stays empty, for the clerk to fill in.
  if (!asked_.Received.isNull()) qSZadosti["DZADOST"].Set(asked_.Received);
  if (!asked_.Reference.isEmpty()) qSZadosti["CJZ"].Set(asked_.Reference);
}

// An attachment belongs here by its request or by the reference number. A request without a number
// is found by the first way only, since a comparison with null does not hold in SQL.
void TFormZadosti::OfferAttachments() {
  for (Dataset& file : Rows(R"(
         select UPPID, UPPTYPS, UPPNAZEVS from UPPRILOHA
          where UPPTYPS is not null and (UPZADOST = :ID or UPSPSLCJ = :CJ)
          order by UPPID)",
                            { { "ID", asked_.Id }, { "CJ", qSZadosti["CJZ"].Value() } })) {
    const int id = file["UPPID"].AsInt();
    const QString caption = file["UPPTYPS"].Text().toUpper() + " - " + file["UPPNAZEVS"].Text();
    // A single ampersand in a menu caption marks the shortcut letter, so it is doubled to be
    // shown. The identifier is captured by value, as the item is used long after the loop has
    // ended.
    pmPrilohy.Add("_" + QString::number(id), QString(caption).replace("&", "&&"),
                  [id](TComponent*) { ShowAttachment(id); });
  }
  btnPriloha.SetEnabled(!pmPrilohy.Items().empty());
}

// ---- while it is typed

void TFormZadosti::Follow(Field* field) {
  // The rules below write into the row, which brings the same event again. Without the guard they
  // would call each other in a circle; qScopeGuard releases it also when one of them throws.
  if (following_ || !qSZadosti.Editing()) return;
  following_ = true;
  const auto done = qScopeGuard([this] { following_ = false; });
  // The event may come without a field. Then the steps for single columns are skipped, and the
  // undecided dates and the access are still dealt with.
  if (field && (field->Name == "PREZKUM" || field->Name == "PREDANO")) DropReview(qSZadosti, facts_);
  // The typed dates and the chosen button are read before the rule is applied, or ShowDetail would
  // overwrite them with the older state of detail_.
  if (field && (field->Name == "TYP" || field->Name == "VYSLEDEKZ") && qSZadosti["TYP"].Text() == "N") {
    ReadDetail();
    FollowResult(detail_, qSZadosti["VYSLEDEKZ"].Text(), facts_.IsNew);
    ShowDetail();
  }
  DropUndecidedDates(qSZadosti, facts_);
  ShowAccess();
}

// The code and its list change the same value, so both are closed together.
static void Allow(TDBEdit& code, TControl& picker, bool allowed) {
  code.SetReadOnly(!allowed);
  picker.SetEnabled(allowed);
}

// Depends on nothing but the row and the facts, so it can be called again after any change. What
// is allowed is decided by AccessToRequest and merely carried over to the controls here.
void TFormZadosti::ShowAccess() {
  const RequestAccess may = AccessToRequest(qSZadosti, facts_);
  EditCJZ.SetReadOnly(!may.Reference);
  EditDZADOST.SetReadOnly(!may.Received);
  EditDVYSLEDEKZ.SetReadOnly(!may.ResultDate);
  Allow(EditTYP, cbTyp, may.Type);
  Allow(EditVYSLEDEKZ, cbVysledekFak, may.Result);
  Allow(EditZDRAVI, cbZdravi, may.Need);
  for (TDBMemo* memo : { &MemoODUVODNENIZ, &MemoODUVODNENIZEN, &MemoPOZNAMKAZ }) memo->SetReadOnly(!may.Reasons);
  chbPREZKUM.SetEnabled(may.AppealFlag);
  chbPREDANO.SetEnabled(may.PassedFlag);
  SetEnabled({ chbVADADUVODY, chbVADAPLNAMOC, chbVADAPODPIS, chbVADADUPLICITA }, may.Defects);
  EditDNYVYJADRENI.SetReadOnly(!may.Defects);
  // The premature flag has a right of its own, apart from the other defects.
  chbVADAPREDODV.SetEnabled(may.Premature);

  const QString type = qSZadosti["TYP"].Text();
  // The first button belongs to a granted request, the other three and both dates to a refused
  // one. While the result is undecided none of the four can be chosen. A type that may not be
  // changed closes them, too.
  const bool refused = may.Type && qSZadosti["VYSLEDEKZ"].Text() == kRefused;
  gbZdravi.SetVisible(type == "M");
  gbVysledekN.SetVisible(type == "N");
  rbVysledekN[1].SetEnabled(may.Type && qSZadosti["VYSLEDEKZ"].Text() == kGranted);
  SetEnabled({ rbVysledekN[2], rbVysledekN[3], rbVysledekN[4] }, refused);
  for (TEdit* date : { &eRadnyTermin, &eNahradniTermin }) date->SetReadOnly(!refused);
}

void TFormZadosti::ShowDetail() {
  // The buttons are numbered from 1 and Chosen from 0, so a Chosen of 2 ticks button 3. A value
  // outside the range shows as the nearest one: 7 ticks button 4.
  rbVysledekN[std::clamp(detail_.Chosen, 0, 3) + 1].SetChecked(true);
  eRadnyTermin.SetText(detail_.RegularDate);
  eNahradniTermin.SetText(detail_.SubstituteDate);
}

void TFormZadosti::ReadDetail() {
  // When no button is ticked, the former choice stays.
  for (int choice = 0; choice < 4; ++choice) {
    if (rbVysledekN[choice + 1].Checked()) detail_.Chosen = choice;
  }
  detail_.RegularDate = eRadnyTermin.Text().trimmed();
  detail_.SubstituteDate = eNahradniTermin.Text().trimmed();
}

// ---- the save

bool TFormZadosti::Check() {
  const DateRule day{ .Parts = DateParts::DateTime };
  if (!CheckDateEdit({ EditDZADOST, "Žádost obdržena" }, day) ||
      !CheckDateEdit({ EditDVYSLEDEKZ, "Datum výsledku žádosti" }, day) ||
      !CheckIntRange({ EditDNYVYJADRENI, "Počet dnů na odpověď" }, 1, 999))
    return false;
  const Field &received = qSZadosti["DZADOST"], &decided = qSZadosti["DVYSLEDEKZ"];
  // Compares days without times: a request received on 10 May at 14:30 may be decided on 10 May.
  // The test applies only when one of the dates was changed, so an older row with its dates in
  // another order can still be corrected elsewhere.
  if ((received.Changed() || decided.Changed()) && !decided.IsNull() && decided.AsDay() < received.AsDay())
    return Refuse({ EditDVYSLEDEKZ }, "Žádost nemůže být vyřízena dříve, než byla obdržena.");
  IsSpslActiveApplicant(true);  // an announced outage ends the save before anything is written
  ReadApplication();            // the window may have stood open for long
  // A request that came from the filing office is let through even when the applicant's file is
  // closed or handed over.
  if (asked_.FilingOffice.isEmpty() && IsApplicantFileElsewhere(Application["USPIS"].Text()))
    return !ShowMsg("Žádost nelze uložit, spis přihlášky je uzavřen nebo předán.");
  // An early answer for the clerk. For a new request StoreRequest asks again under the lock, as
  // another office may have entered the same one in between.
  if (const QString refusal = WhyNoSuchRequest(qSZadosti, OwnerOfRequest(Application), facts_.IsNew);
      !refusal.isEmpty())
    return !ShowMsg(refusal);
  // Everything missing is collected, so that the clerk gets one message instead of several in
  // turn.
  QStringList missing = MissingInRequest(qSZadosti, facts_, detail_);
  if (AtUniversity() && facts_.IsNew && chkPripojitPDF.Checked() && scan_.isEmpty()) missing << "Vložit scan žádosti";
  if (!missing.isEmpty())
    return !ShowMsg("Nelze uložit, nejsou vyplněny všechny potřebné údaje:\r\n\r\n- " + missing.join("\r- "));
  const QString type = qSZadosti["TYP"].OldText();
  const bool otherResult = qSZadosti["VYSLEDEKZ"].Text() != ResultBefore, otherType = qSZadosti["TYP"].Text() != type;
  // The question below concerns an answer that the applicant may already know, so a new request or
  // an unchanged result and type needs none.
  if (facts_.IsNew || !(otherResult || otherType)) return true;
  // Matches RecordRequest, which sends the mail when a request of type Z becomes granted. The type
  // is the one before the edit, since the mail went out under that.
  const bool mailed = type == "Z" && ResultBefore == kGranted;
  return !(mailed || WasResultSent(qSZadosti)) ||
         AskYesNo(QString(mailed ? "Uchazeč už dostal e-mail o schválení žádosti."
                                 : "Rozhodnutí o žádosti už bylo odesláno.") +
                      " Opravdu chcete změnit její " + (otherResult ? "výsledek" : "typ"),
                  true);
}

// What the clerk has to see to after the new result.
QString TFormZadosti::Consequence() {
  const bool granted = qSZadosti["VYSLEDEKZ"].Text() == kGranted;
  // Only a step into or out of the granted state has consequences. From undecided to refused there
  // is nothing to report; from granted to refused there may be.
  if (granted == (ResultBefore == kGranted)) return {};
  if (granted && qSZadosti["TYP"].Text() == "R") {
    const QString stopped = StaysStoppedAsUnpaid(asked_.Application);
    return stopped.isEmpty() ? stopped : "Poplatek je prominutý, ale " + stopped + ".";
  }
  // Limited to an appeal that has its identifier from the records service in the row.
  if (granted && qSZadosti["TYP"].Text() == "J" && !qSZadosti["SPSLPODID"].IsNull()) {
    const QString refused = StaysRefused(asked_.Application);
    return refused.isEmpty() ? refused : "Odvolání je vyhověno, ale " + refused + ".";
  }
  // The opposite direction: approval was withdrawn from a request of type U or N, and the
  // applicant may now lack an invitation that others have.
  return !granted && IsOneOf(qSZadosti["TYP"].Text(), "UN") && MissesInvitation(asked_.Application)
             ? "Uchazeč nemá pozvánku k přijímací zkoušce, ostatním už byla vytvořena."
             : "";
}

void TFormZadosti::Save() {
  // Must come before InHand, which copies the detail.
  ReadDetail();
  const RequestInHand request = InHand();
  try {
    // Text still standing in an edit is moved into the row first, so that Check and StoreRequest
    // see what is on the screen.
    qSZadosti.StoreTypedText();
  } catch (const Error& error) {  // a text that its column cannot hold
    return void(ShowMsg(error.Text));
  }
  // Remembers what was typed, so that it can be put back if the stored request has to be deleted.
  Dataset::KeptEdit typed(qSZadosti);
  // When the check or the store fails, the window stays open with Saved unchanged.
  if (!SaveRecord(qSZadosti, { .Check = [this] { return Check(); },
                               .Store =
                                   [&](QStringList& notes) {
                                     // The application passed on is the one that Check has just
                                     // read again, because the request in hand refers to it and
                                     // holds no copy.
                                     StoreRequest(request);
                                     // Asked after the request is stored, so that the queries
                                     // behind it meet the new result. An empty answer is removed,
                                     // or the clerk would get a blank note.
                                     notes << Consequence();
                                     notes.removeAll(QString());
                                   },
                               .Failure = "Nepovedlo se uložit žádost." }))
    return;
  QString whyNot;
  // An existing request needs no registration. For a new one this starts as false and stays so if
  // RegisterRequest does not get to its end.
  bool registered = !facts_.IsNew;
  if (facts_.IsNew) Attempt([&] { registered = RegisterRequest(request, whyNot); });
  Saved = registered;
  if (registered) return void(ModalResult = mrOk);

  // The save is already committed, so the row cannot be rolled back and has to be deleted. What
  // was typed then returns to the window, and the clerk can try again.
  Change("delete from UZADOSTI where ID = :ID", { { "ID", qSZadosti["ID"].Value() } });
  typed.PutBack();
  QStringList text;
  // The general sentence is for a request entered by hand. For one from the filing office only the
  // reason is shown, if there is one.
  if (asked_.FilingOffice.isEmpty())
    text << "Nelze uložit, nepodařilo se automaticky vyplnit: "
         << "Č.j. žádosti";
  if (!whyNot.isEmpty()) text << whyNot;
  if (!text.isEmpty()) ShowMsg(text.join("\r\n\r\n"));
}

}  // namespace

// Returns the ID of the saved request, or 0 when the window was left without a save. The steps
// after the save run here, when the window is already closed.
int RecordRequest(const RequestToRecord& asked) {
  TFormZadosti window(asked);
  window.ShowModal();
  if (!window.Saved) return 0;
  Dataset& row = window.qSZadosti;
  const int id = row["ID"].AsInt();
  const QString type = row["TYP"].Text();
  // Sent only when the request becomes granted. A new one has an empty ResultBefore, so it gets
  // the mail if it is entered as granted; saving a granted request again sends nothing.
  if (type == "Z" && row["VYSLEDEKZ"].Text() == kGranted && window.ResultBefore != kGranted)
    SendDistanceEnrolmentApprovalMail(window.Application);
  // Comes after the registration, which attaches the scan, because the mark is put on the first
  // attachment.
  Attempt([&] { MarkDefectiveRequest(id); });
  // Only a request entered by hand has a paper on which the number is still to be written.
  if (asked.Id == 0 && asked.FilingOffice.isEmpty() && AtUniversity()) {
    ShowMsg(
        "Žádost byla úspěšně založena.\r\rV souladu se Spisovým řádem VQ označte zaevidovanou žádost přiděleným číslem jednacím (PID) a datem přijetí.");
  }
  return id;
}

// The key of the picture is that of a request, or of an application with "U" before it, for a new one.
static const PictureIn picture('U', "FormZadosti", [](const QString& key) {
  // "U123" opens a new request for application 123.
  if (key.startsWith('U')) return new TFormZadosti({ .Application = key.mid(1).toInt() });
  // Takes the nearest request from the given ID upwards, so a key whose request no longer exists
  // still opens a window: with 45 gone and 47 present, 45 shows 47.
  QueryRows request = Rows("select ID, UIDENT from UZADOSTI where ID >= :ID order by ID", { { "ID", key.toInt() } });
  return new TFormZadosti({ .Application = request["UIDENT"].AsInt(), .Id = request["ID"].AsInt() });
});
