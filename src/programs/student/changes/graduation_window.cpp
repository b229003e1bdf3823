/*
 * Lets a user graduate the current study in a window, and runs the same form unshown for a bulk
 * graduation. Building the form puts the main window's QStud1 into edit, sets the state A and
 * fills in names, results and thesis, so the row is changed before anything is typed.
 * SaveGraduation hands SaveRecord three steps: Check validates and asks, Store posts the study and
 * calls CompleteGraduation, Tell sends mails and closes outdated views. A null bulk_ means that a
 * user is present. The row is shared, so the menu command and the bulk call reload it first.
 */
#include "programs/student/changes/graduation_window.h"

#include <QScopedValueRollback>

#include "common/forms/form_entries.h"
#include "common/sql/statements.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/rules/accreditation.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/distinction_check.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "domain/rules/study_state.h"
#include "domain/staff/web_logins.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/study_state_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "platform/ui/tab_stops.h"
#include "programs/student/changes/graduation_followups.h"
#include "programs/student/exams/exam_tab_rules.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/record/study_notices.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/record/study_validation_rules.h"
#include "programs/student/record/study_withdrawal.h"
#include "programs/student/tabs/study_ceremony.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/role_reach.h"

namespace {

// The year is the lowest that CheckDates accepts; the length cuts a thesis title that has no
// separator of its own.
constexpr int kFirstAcademicYear = 1930, kShownTitleLength = 80;

// It edits the main window's study in place for as long as it lives.
struct TFEAbs : TVanteroForm {
  // Must stay above DSStud, which takes its address while the members are built in the order of
  // their declaration.
  Dataset& Study = FStudent->QStud1;
  DataSource DSStud{ &Study };
  UI(TPanel, PanelID, pUdaje)
  UI(TLabel, LidCJmeno, LidDatNar, LidFST, LidSstav, LDipl, LDNazev, LDDUspech, LKde, LKdy)
  UI(TDBText, DBTsstupr, DBTsobor, DBTsspec, DBTsroc)
  UI(TDBEdit, EditSSKR, EditSDStav, EditSDoStav, EditSPOSTAV, EditSCVyslSZ, editSAbsPrum, EditSDipl, EditSDiplM,
     EditSDDipl, EditSIdDipl, EditSDIdDipl, EditSDDiplPredan)
  UI(TDBEdit, EditSArcJmeno, EditSArcPrijmeni, EditSArcTitul, EditSArcTitulZa, editSArcPohl)
  UI(TComboBox, cbSArcPohl)
  UI(TCheckBox, ChBCVysl)
  UI(TGroupBox, gbAbsolvoval, gbDiplom, gbUkonceni, PanelDipl, panelAbsTitul)
  UI(TEdit, eDDUspech, eAbsTitul, eAbsTitulZa)
  UI(TButton, TSIdDipl, TChybiANazev, BtnOK, BtnCancel)
  QStringList Notes;  // of the save that went through

  explicit TFEAbs(const BulkGraduation* bulk);
  ~TFEAbs() override;
  bool SaveGraduation();

 private:
  void LayOut();
  void ShowHeader();
  void BeginEdit();
  QStringList ReadPerson() const;
  void OfferNames();
  void ComputeResults();
  void ShowThesis();
  void PrepareTyping();
  void OfferTitle();
  void ComputeDistinction();
  bool CheckDates();
  bool CheckResults();
  bool CheckNames();
  bool Check();
  void AskScholarships();
  void FillColumns();
  void Store();
  void Tell();
  QString Now(const char* column) const { return Study[column].Text(); }
  int Key() const { return Study["SIDENT"].AsInt(); }
  // In bulk the checks put their complaints into the list of the whole run. Null means that there
  // is a user to whom they can be shown.
  QStringList* Errors() const { return bulk_ ? &bulk_->Notes : nullptr; }
  CheckedItem Entry(TControl& control, const QString& label = {}, bool required = false) const {
    return { .Control = control, .Label = label, .Required = required, .Errors = Errors() };
  }

  // Borrowed from the argument of GraduateStudy, which outlives the form. Null when the user works
  // in the window.
  const BulkGraduation* const bulk_;
  QString kind_, oldTitleBefore_, oldTitleAfter_;
  QStringList person_;       // as the names were offered
  QString scholarshipsEnd_;  // month; empty = they go on
  // The thesis dates as ShowThesis read them. Store compares the first with the typed day, and
  // WriteSuccessDate the second with the new one.
  QDate oldSuccess_, oldDefence_;
  // thesis_ stays 0 unless there is exactly one active thesis. offeredAverage_ lets Check tell an
  // untouched average from one that the user typed.
  int thesis_ = 0, offeredAverage_ = 0;
  bool titleOffered_ = false, personChanged_ = false;
};

void TFEAbs::LayOut() {
  const Item header =
      In(PanelID, { Row({ LidCJmeno, Spring, LidDatNar }), Row({ LidFST, Spring, LidSstav }),
                                    Row({ Label("Program:"), DBTsstupr, Label("Obor:"), DBTsobor, Label("Spec.:"),
                                          DBTsspec, Label("Ročník:"), DBTsroc, Spring }) });
  const Item state = Lines({
      { Label("Akad. rok"), Row({ EditSSKR, Spring }), Label("Datum"), Row({ EditSDStav, EditSDoStav, Spring }) },
      { Label("Celkový výsledek SZ"), Row({ EditSCVyslSZ, Spring }), Label("Výsledný průměr"),
        Row({ editSAbsPrum, ChBCVysl("Absolvoval s &vyznamenáním"), Spring }) },
      { Label("Poznámka ke stud. stavu"), EditSPOSTAV },
  });
  const Item diploma = Lines({
      { Label("Číslo diplomu"), EditSDipl, Label("Číslo matriky"), EditSDiplM },
      { Label("Datum a čas promoce"), Row({ EditSDDipl, Spring }), Label("Datum převzetí diplomu"),
        Row({ EditSDDiplPredan, Spring }) },
  });
  const Item names = Lines({
      { Label("Jméno"), EditSArcJmeno, Label("Příjmení"), EditSArcPrijmeni },
      { Label("Titul před"), EditSArcTitul, Label("Titul za"), EditSArcTitulZa },
      { Label("Pohlaví"), Coded(editSArcPohl, cbSArcPohl) },
  });
  Body({ header,
         In(pUdaje,
            { In(gbAbsolvoval("Absolvoval"), { state }),
              In(PanelDipl("Závěrečná práce"),
                 { Row({ LDipl, Fill(LDNazev) }), Lines({ { LDDUspech("Datum obhájení"), Row({ eDDUspech, Spring }) } }) }),
              In(gbDiplom("Diplom a promoce"),
                 { diploma, Row({ TSIdDipl("Výběr z termínů &promocí"), LKdy, Fill(LKde), EditSIdDipl, EditSDIdDipl }) }),
              In(gbUkonceni("Při ukončení studia"), { names }),
              In(panelAbsTitul("Po absolvování"),
                 { Lines({ { Label("Titul před"), eAbsTitul, Label("Titul za"), eAbsTitulZa } }) }) }),
         Buttons({ TChybiANazev("&Chybí angl. název") }, { BtnOK("&OK"), BtnCancel("&Návrat") }) },
       720);
  // Hidden but still bound to their fields. CheckStudyStateDates is given EditSDoStav as the end
  // of the state.
  SetVisible({ EditSDoStav, EditSIdDipl, EditSDIdDipl }, false);
  // The field name is taken from the control's name: "DBTsstupr" without its first three letters,
  // in capitals, is SSTUPR. Renaming such a control would bind it to another field.
  for (TDBText* code : { &DBTsstupr, &DBTsobor, &DBTsspec, &DBTsroc }) code->DataField = code->Name.mid(3).toUpper();
  for (TDBEdit* code : { &EditSSKR, &EditSCVyslSZ, &editSAbsPrum }) code->SetWidth(44);
  for (TEdit* date : std::initializer_list<TEdit*>{ &EditSDDiplPredan, &eDDUspech }) date->SetWidth(86);
  for (TDBEdit* time : { &EditSDStav, &EditSDDipl }) time->SetWidth(136);
  for (TEdit* title : { &eAbsTitul, &eAbsTitulZa }) title->SetMaxLength(50);
  // Names, thesis titles and places are data; an ampersand in them must appear as such and not
  // mark a shortcut key, as it does in the button captions.
  for (TLabel* data : { &LidCJmeno, &LDNazev, &LKde }) data->SetAccelerator(false);
  LidCJmeno.SetBold();
  LDNazev.SetWordWrap(true);
  editSAbsPrum.SetHint("Průměr v setinách: 156 znamená 1,56");
  LKde.SetFieldLabel("Kde se koná promoce");
  LKdy.SetHint("Kdy se koná promoce");
  TChybiANazev.SetHint("U kterých zkoušek není v předmětech vyplněn anglický název");
  // Typing in a bound control does not start an edit by itself; BeginEdit has done so before the
  // window is shown.
  DSStud.AutoEdit = false;
  BindFields(PanelID, DSStud);
  BindFields(pUdaje, DSStud);
}

TFEAbs::TFEAbs(const BulkGraduation* bulk) : TVanteroForm("FEAbs", "Absolvování studia"), bulk_(bulk) {
  LayOut();
  kind_ = Now("SDRUH").left(1);
  ShowHeader();
  // When a constructor throws, the destructor of its class does not run, so without this guard the
  // main window's study would be left in edit with the state A half set. It is dismissed once
  // everything is filled in.
  auto giveUp = qScopeGuard([this] { Study.Cancel(); });
  BeginEdit();
  ComputeResults();
  ShowThesis();
  // In bulk nothing is typed, so neither the handlers nor the averages and pickers for the user
  // are set up.
  if (!bulk) PrepareTyping();
  giveUp.dismiss();
}

// Covers a window that was closed without saving and a bulk save that was refused. After a
// successful post the study is no longer in edit and nothing is cancelled.
TFEAbs::~TFEAbs() {
  if (Study.Editing()) Study.Cancel();
  FreeFieldValues(SavedRowValues);
}

void TFEAbs::ShowHeader() {
  PanelID.SetGround(FStudent->PanelID.Ground());
  LidCJmeno.SetText(FStudent->LidCJmeno.Text());
  LidDatNar.SetText("* " + FStudent->LidDatNar.Text());
  LidFST.SetText(GetCodeName("FAK", Now("SFAK")) + "-" + GetCodeName("DRUH", Now("SDRUH")) + " " +
                 GetCodeName("FST", Now("SFST")));
  LidSstav.SetText(GetCodeName("STAV", Now("SSTAV")) + " " + Now("SDSTAV"));
  DBTsobor.SetHint(GetCodeName("OBOR", Now("SOBOR")));
  DBTsstupr.SetHint(GetCodeName("STUPR", Now("SSTUPR")));
  DBTsspec.SetHint(GetCodeName("SPEC", Now("SSPEC")));
  SetVisible({ TSIdDipl, LKde, LKdy }, IsFacultyView && IsOneOf(kind_, kKindsWithGraduation));
  // The visibility of this panel and the next also steers the logic: ShowThesis looks for a thesis
  // only if the first is visible, and OfferNames and OfferTitle offer titles only if the second
  // is. Both must therefore be set before BeginEdit.
  PanelDipl.SetVisible(IsDegreeOrRigorous(kind_));
  panelAbsTitul.SetVisible(!AtUniversity());
}

void TFEAbs::BeginEdit() {
  {
    // The flag holds for the call of Edit only; the end of the block restores it before the state
    // is set.
    const QScopedValueRollback keepsOldValues(BulkStateChangeInProgress, true);
    Study.Edit();
  }
  // The note stands in the window, and the user may change it.
  SetPresentState(
      Study,
      { .State = "A", .Since = bulk_ ? bulk_->Date.date() : QDate(), .Note = bulk_ ? QString() : Now("SPOSTAV") });
  // The year and exam total of the run replace those of the study. ComputeResults passes the total
  // on, so it has to be set before that.
  if (bulk_) {
    Study["SSKR"].Set(bulk_->Year);
    Study["SCVYSLSZ"].Set(bulk_->StateExamTotal);
  }
  OfferNames();
}

QStringList TFEAbs::ReadPerson() const {
  QueryRows person = Rows("select OPRIJMENI, OJMENO, OTITUL, OTITULZA, OPOHL from OSOBA where OIDENT = :PERSON",
                          { { "PERSON", Study["SOIDENT"].Value() } });
  return SaveFieldValues(person).Values;
}

void TFEAbs::OfferNames() {
  // Read before the names are filled in. A change by a colleague between the two steps then still
  // shows up as a difference in CheckNames.
  if (!bulk_) person_ = ReadPerson();
  SetArchiveNames(Study);
  if (bulk_ || !panelAbsTitul.Visible()) return;
  // The old titles are kept before OfferTitle adds the new one. WriteTypedTitles thus sees the
  // addition as a change and writes it.
  eAbsTitul.SetText(oldTitleBefore_ = Now("SARCTITUL"));
  eAbsTitulZa.SetText(oldTitleAfter_ = Now("SARCTITULZA"));
  // The texts have just been filled afresh, so a title offered earlier is gone from them and has
  // to be offered again.
  titleOffered_ = false;
  OfferTitle();
}

void TFEAbs::ComputeResults() {
  if (!IsBachelorOrMaster(kind_)) return;
  ChBCVysl.SetChecked(ComputeOverallStudyResult(Key(), StudyFaculty, kind_) == "1");
  // Elsewhere the exam result stays as it was entered. For the listed faculties it is computed,
  // and locked when it comes from the exam terms.
  if (!Settings().StateExamTotalFaculties.Contains(Now("SFAK"))) return;
  const StateExamTotal total = ComputeStateExamTotal({ .Study = Key(),
                                                       .Faculty = Now("SFAK"),
                                                       .Result = Now("SCVYSLSZ"),
                                                       .CreditStudy = Study["SKREDITNI"].AsFlag() });
  Study["SCVYSLSZ"].Set(total.Result);
  EditSCVyslSZ.SetReadOnly(total.FromTerms);
  KeepTabStop(EditSCVyslSZ);
}

void TFEAbs::ShowThesis() {
  // A hidden panel and a failed count both end as a default value here.
  const ActiveTheses theses = PanelDipl.Visible() ? CountActiveTheses(Key()).value_or(ActiveTheses()) : ActiveTheses();
  eDDUspech.SetReadOnly(theses.Count != 1);
  KeepTabStop(eDDUspech);  // hidden or passed over, it would send the day of the defence into the number of the diploma
  // With no thesis or several, thesis_ keeps 0. The day of the defence is then neither checked nor
  // written, and nothing is finalised.
  if (theses.Count != 1) {
    LDipl.SetText("diplomová práce");
    LDNazev.SetText(theses.Count ? "Student má víc přidělených prací"
                                 : "Student nemá přidělenou práci, kterou lze obhájit");
    return;
  }
  QueryRows thesis =
      Rows("select DNAZEV, DTYP, DDOBHAJOBA, DDUSPECH from DIPL where DID = :ID", { { "ID", theses.Thesis } });
  const QString title = thesis["DNAZEV"].Text();
  LDipl.SetText(GetCodeName("PTYP", thesis["DTYP"].Text()));
  // A title containing "//" is cut at the first one, however long the part before it is; any other
  // is cut after 80 characters.
  LDNazev.SetText(title.contains("//") ? title.section("//", 0, 0) : title.left(kShownTitleLength));
  thesis_ = theses.Thesis;
  oldSuccess_ = thesis["DDUSPECH"].AsDay();
  oldDefence_ = thesis["DDOBHAJOBA"].AsDay();
  eDDUspech.SetText(thesis["DDUSPECH"].Text());
}

void TFEAbs::PrepareTyping() {
  // Where the faculty has the distinction computed, the box is disabled. ComputeDistinction reads
  // that as its permission to set it.
  ChBCVysl.SetEnabled(!StudyFacultyParams.pmAbsVyzPocitat);
  offeredAverage_ = AverageAtGraduation(Key(), Now("SFAK"));
  Study["SABSPRUM"].Set(offeredAverage_);
  NastavTerminPromoce({ .TermId = Now("SIDDIPL"), .Place = &LKde, .Time = &LKdy });
  BindCodeList({ .Table = "POHL", .CodeEdit = &editSArcPohl, .Picker = &cbSArcPohl });
  // Runs after the average has been set and the box enabled or disabled, as it depends on both.
  ComputeDistinction();

  // The title depends on the day, since accreditations are looked up by it, so it is offered when
  // the day has been entered.
  EditSDStav.OnExit = [this](TComponent*) { OfferTitle(); };
  EditSCVyslSZ.OnExit = editSAbsPrum.OnExit = [this](TComponent*) { ComputeDistinction(); };
  TChybiANazev.OnClick = [this](TComponent*) { CheckEnglishNames(Key()); };
  TSIdDipl.OnClick = [this](TComponent*) {
    NastavTerminPromoce({ .Choose = true, .Study = &Study, .Place = &LKde, .Time = &LKdy });
  };
  // A refused save does not touch ModalResult, so the window stays open with what was typed.
  BtnOK.OnClick = [this](TComponent*) {
    if (LeaveFieldFor(BtnOK) && SaveGraduation()) ModalResult = mrOk;
  };
}

// Where no registry keeps the titles, the user sees the new one before it is saved.
void TFEAbs::OfferTitle() {
  // Offered once per filling of the names. Otherwise leaving the date field again would put back a
  // title that the user had deleted.
  if (!panelAbsTitul.Visible() || Study["SDSTAV"].IsNull() || titleOffered_) return;
  const std::optional<GraduationTitle> title = FindGraduationTitle(Study);
  if (!title) return;
  // Set only when a title was found; after a failed search a corrected day leads to another try.
  titleOffered_ = true;
  TEdit& titles = title->AfterName ? eAbsTitulZa : eAbsTitul;
  if (!title->IsAmong(titles.Text())) titles.SetText(title->AddedTo(titles.Text()));
}

void TFEAbs::ComputeDistinction() {
  // An enabled box belongs to the user, whose tick must not be overwritten.
  if (ChBCVysl.Enabled()) return;
  // The study already carries the state A, so the state and reason from before the edit come from
  // the saved values.
  ChBCVysl.SetChecked(CheckDistinctionConditions(Study, { .AcademicYear = StudyFacultyParams.pmAktSkr,
                                                          .OldState = GetSavedFieldValue("SSTAV").left(1),
                                                          .OldReason = GetSavedFieldValue("SPSTAV").left(1) })
                          .Earned);
}

// ---- the save

bool TFEAbs::CheckDates() {
  if (!bulk_) {
    const int current = StudyFacultyParams.pmAktSkr;
    // Allows one year ahead and no more. If the current year is 2024, an entry of 2025 raises the
    // limit to 2025 and passes; 2026 raises it to 2025 as well and is refused.
    const YearLimits years{ kFirstAcademicYear, current + int(Now("SSKR").toInt() > current) };
    const DateRule date{ .Parts = IsDegreeStudy(kind_) ? DateParts::Date : DateParts::DateTime };
    if (!CheckAcademicYearRange(Entry(EditSSKR, "akad. rok", true), years) ||
        !CheckDateEdit(Entry(EditSDStav, "kdy absolvoval", true), date))
      return false;
  }
  int parenthood = 0;
  // The accreditation is asked first, and when it fails the dates are not checked any more, so one
  // cause does not bring two complaints.
  const bool inOrder = CheckAccreditation({ .Fid = Now("SFID"),
                                            .Programme = Now("SSTUPR"),
                                            .Programme2 = Now("SSTUPR2"),
                                            .Field1 = Now("SNOBOR1"),
                                            .Field2 = Now("SNOBOR2"),
                                            .Date = Study["SDSTAV"].AsDay(),
                                            .Purpose = AccreditedFor::Graduation,
                                            .Errors = Errors() }) &&
                       CheckStudyStateDates({ .Since = EditSDStav,
                                              .Until = EditSDoStav,
                                              .Study = Key(),
                                              .Person = Study["SOIDENT"].AsInt(),
                                              .Kind = kind_,
                                              .Faculty = Now("SFAK"),
                                              .Year = Now("SSKR"),
                                              .Enrolled = Study["SDSTUPR"].AsDay(),
                                              .State = "A",
                                              .Before = ReadStateBeforeEdit(Study),
                                              .Errors = Errors() },
                                            parenthood);
  if (!inOrder) return false;
  if (AtUniversity() &&
      !CheckCeremonyDate(Entry(EditSDDipl, "datum a čas promoce"), { .Term = Now("SIDDIPL"), .State = "A" }))
    return false;
  // An empty day is allowed: CompleteGraduation then leaves the dates of the thesis alone.
  if (!thesis_ || EnteredText(eDDUspech).isEmpty()) return true;
  return CheckDateEdit(Entry(eDDUspech, "obhájení")) &&
         CheckDateNotAfter(Entry(eDDUspech, "Datum obhájení práce nesmí být větší než datum absolvování"), EditSDStav);
}

bool TFEAbs::CheckResults() {
  // Other kinds of study have no state exam result to check here, and at the university neither
  // have studies without credits.
  if (!IsBachelorOrMaster(kind_) || (AtUniversity() && !Study["SKREDITNI"].AsFlag())) return true;
  return CheckStateExamResult(Entry(EditSCVyslSZ, "Celkový výsledek SZ", AtUniversity()), Now("SFAK")) &&
         CheckDistinctionFlag(Study, ChBCVysl, Errors());
}

bool TFEAbs::CheckNames() {
  // The person may have been changed in the database since the names were offered. OfferNames then
  // refills the fields, overwriting what was typed, and takes the new values as the basis, so the
  // next confirmation passes unless they change again.
  if (ReadPerson() != person_) {
    OfferNames();
    return Refuse({ EditSArcPrijmeni },
                  "Jméno nebo tituly studenta mezitím změnil jiný uživatel. Zkontrolujte je a potvrďte znovu.");
  }
  if (!CheckFilled(EditSArcPrijmeni, "příjmení při ukončení studia")) return false;
  // These are questions, not errors: the save goes on if the user agrees and stops at the field if
  // not.
  if (IsDegreeOrRigorous(kind_)) {
    const QString surname = QuestionOfLaterSurname(Study), title = QuestionOfLaterTitle(Study);
    if (!surname.isEmpty() && !Ask({ EditSArcPrijmeni }, surname)) return false;
    if (!title.isEmpty() && !Ask({ EditSArcTitul }, title)) return false;
  }
  // Only for the code 203 is the first name compulsory. Others may leave it empty after
  // confirming.
  if (FStudent->QStudVyber["SOBC"].Text() == "203") return CheckFilled(EditSArcJmeno, "jméno při ukončení studia");
  return !Study["SARCJMENO"].IsNull() ||
         ConfirmEditValue(EditSArcJmeno, "Cizinec nemá vyplněné jméno. Opravdu ho chcete nechat prázdné");
}

bool TFEAbs::Check() {
  TrimFormEdits(*this);
  TrimDataSetFields(Study);
  // A colleague may have entered a result since the window opened. An average that the user has typed stays.
  if (!bulk_ && Study["SABSPRUM"].AsInt() == offeredAverage_)
    Study["SABSPRUM"].Set(AverageAtGraduation(Key(), Now("SFAK")));
  // Repeated because the average may have just been recomputed and the saved result must match it.
  ComputeDistinction();
  if (!CheckStateExamsCompleted(Entry(EditSDStav), { Key(), kind_ }, thesis_) || !CheckDates() || !CheckResults())
    return false;
  // These checks concern what a user types or is asked in the window, so a bulk run skips them.
  if (!bulk_ && !(CheckGraduatedStateDate(Entry(EditSDStav), "A", kind_, Key()) && CheckNames() &&
                  CheckTypedDiplomaNumber(Study, EditSDipl)))
    return false;
  // CompleteGraduation makes the supervisors' rewards at the university, so missing coefficients
  // must stop the save before it starts.
  if (kind_ == "D" && AtUniversity() && !CheckRewardCoefficients(Now("SUCIT"), Study["SDSTAV"].AsDay(), Errors()))
    return false;
  if (IsBachelorOrMaster(kind_) && !ConfirmStateExamConditionsBeforeGraduation(Study)) return false;
  // The last step, so that the user is not asked about scholarships for a save that another check
  // would still refuse.
  AskScholarships();
  return true;
}

void TFEAbs::AskScholarships() {
  // The proposed month stands in bulk, while a user may change it. If the user declines, the text
  // becomes empty and Store deletes no scholarships.
  scholarshipsEnd_ = ScholarshipsEndingOn(Key(), Study["SDSTAV"].AsDay());
  if (!scholarshipsEnd_.isEmpty() && !bulk_) scholarshipsEnd_ = AskScholarshipEnd(scholarshipsEnd_).value_or(QString());
}

void TFEAbs::FillColumns() {
  EndWithStudy(Study);
  Study["SCVYSL"].Set(ChBCVysl.Checked() ? "1" : "");
  // Replaces whatever result was entered: this kind is always stored with P.
  if (kind_ == "R") Study["SCVYSLSZ"].Set("P");
}

void TFEAbs::Store() {
  // A save that failed can be repeated from the same window, and the notes of the failed attempt
  // must not stay.
  Notes.clear();
  FillColumns();
  // Stays set to the end of Store, so it covers CompleteGraduation as well, and is restored even
  // when a step throws.
  const QScopedValueRollback writesHistory(BulkStateChangeInProgress, true);
  // A negative result means that the study was not written. Throwing keeps the later steps from
  // acting on a graduation that does not exist.
  if (PostStudyRecord(Study, true, &Notes) < 0) throw Error(Notes.join("\r\n"));

  const QDate graduated = Study["SDSTAV"].AsDay();
  const QString withdrawn = WithdrawEndingStudy({ .Study = Key(), .End = graduated });
  if (!withdrawn.isEmpty()) Notes << withdrawn;
  if (!scholarshipsEnd_.isEmpty()) Notes << DeleteRegularScholarships(Key(), scholarshipsEnd_);
  Notes << ScholarshipsPaidInVain(Key(), scholarshipsEnd_, graduated);
  // Some of the calls above may hand back an empty text, which would show as a blank line.
  Notes.removeAll(QString());
  // A list of its own tells errors from plain notes: anything in it stops the save, while notes do
  // not.
  QStringList errors;
  UpdateStudentLoginValidity(Now("SOIDENT"), graduated, &errors);
  if (!errors.isEmpty()) throw Error(errors.join("\r\n"));

  // An unchanged day is passed on as null, so WriteSuccessDate is not called: with 12 June in the
  // thesis and 12 June in the field nothing is written. A cleared field gives null too and leaves
  // the stored day as it is.
  const QDate success = thesis_ ? EnteredDate(eDDUspech).date() : QDate();
  personChanged_ = CompleteGraduation({ .Study = Study,
                                        .Thesis = thesis_,
                                        .AssignTitle = AtUniversity() && IsDegreeOrRigorous(kind_),
                                        .TitleBefore = eAbsTitul.Text(),
                                        .TitleAfter = eAbsTitulZa.Text(),
                                        .OldTitleBefore = oldTitleBefore_,
                                        .OldTitleAfter = oldTitleAfter_,
                                        .OldDefenceDate = oldDefence_,
                                        .SuccessDate = success == oldSuccess_ ? QDate() : success },
                                      Notes);
}

void TFEAbs::Tell() {
  // The study has been stored by now, so an overlong study cannot be refused any more; the remark
  // joins the notes.
  Attempt([&] { CheckMaxStudyLength({ .Study = Key(), .AtDate = Study["SDSTAV"].AsDay(), .Errors = &Notes }); });
  MailGraduate(Study, Notes);
  // A person shown elsewhere would still carry the old education or titles.
  if (personChanged_) CloseShownPerson();
  SendVisaMailOfCurrentStudy(GetFacultyParams(CurrentFaculty).pmEmailViza, &Notes);
  CheckDatesAfterStudyEnd({ .Study = Key(), .End = Study["SDSTAV"].AsDate(), .Enrolled = Study["SDSTUPR"].AsDate() });
}

bool TFEAbs::SaveGraduation() {
  NameFieldsByLabels(*this, Study);
  return SaveRecord(Study, { .Check = [this] { return Check(); },
                             .Store = [this](QStringList&) { Store(); },
                             .Afterwards = [this] { Tell(); },
                             .Failure = "Nepodařil se zápis do databáze" });
}

}  // namespace

bool GraduateStudy() {
  TFEAbs window(nullptr);
  if (window.ShowModal() != mrOk) return false;
  // Read while the form still exists; the notes include those that Tell added after the save.
  ShowErrorLines({ .Lines = window.Notes, .Caption = "Informace o provedených změnách při absolvování" });
  return true;
}

bool GraduateStudy(const BulkGraduation& bulk) {
  // The form edits the shared row in place, so it has to hold the current data of the study before
  // the form is built.
  ReloadCurrentStudy();
  TFEAbs window(&bulk);
  if (!window.SaveGraduation()) return false;
  // Added only after success. Complaints of a refused save have reached the same list through
  // Errors().
  bulk.Notes += window.Notes;
  return true;
}

static void MStAbsolvClick(TFStudent& f) {
  const auto refuse = [](const QString& text) { ShowMsg(text); };
  if (f.CurrentKey().isEmpty()) return refuse("Není vybrán žádný student");
  if (const QString why = WhyOutOfReach(f.CurrentKey()); !why.isEmpty()) return refuse(why);
  // The checks below and the window both read QStud1, so it is reloaded before the state is
  // tested.
  ReloadCurrentStudy();
  const QString state = f.QStud1["SSTAV"].Text();
  // A missing state is only announced and the graduation goes on; a state outside the list ends
  // it.
  if (state.isEmpty()) {
    ShowMsg("Neexistuje aktuální studijní stav");
  } else if (!IsOneOf(state, "DOPRSUV")) {
    return refuse("Student nemůže absolvovat, nemá stav S, O, D, R, V, U, nebo P");
  }
  if (f.QStud1["SFINANCE"].Text() == "11")
    return refuse("Student nemůže absolvovat, protože je to přijíždějící stážista");
  if (!GraduateStudy()) return;
  // Closed before the list is refreshed, as the row was edited in place and its data are outdated.
  f.QStud1.Close();
  f.RefreshList();
}

// Built while the program starts, which hooks the menu command up without a call from elsewhere.
static const StudentCommands commands([](TFStudent& f) {
  f.MStAbsolv.OnClick = [&f](TComponent*) { MStAbsolvClick(f); };
});

// The key of the picture is that of a study.
static const Picture picture("FEAbs", [](const QString& key) {
  // The main window's picture has to be made first, because the form's constructor reads and edits
  // its study. An empty key falls back to study 1.
  Picture::All().at("FStudent")(key.isEmpty() ? "1" : key);
  return new TFEAbs(nullptr);
});
