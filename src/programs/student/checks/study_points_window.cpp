/*
 * Shows the points of one row of STUDIUM in a modal window and lets the user check, code and lock
 * its obligations. The constructor counts the points once and fills the plates while it lays them
 * out, so later checks and locks leave those numbers as they were. Check only proposes a code in
 * the combo; StoreCode and Lock write through StoreInStudy. What happened is gathered in Answer,
 * from which the click handler at the end decides what the main window must reload.
 */
#include "programs/student/checks/study_points_window.h"

#include "common/sql/sql_conditions.h"
#include "common/text/text_file_output.h"
#include "domain/checks/check_results.h"
#include "domain/codelists/code_list_combos.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "programs/student/checks/study_points.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_header.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

namespace {

// Must not exceed StudyPoints::kYears, which is 20, because YearTable reads Years[year - 1] up to
// this number. The width of its grid follows from it too: a title, 11 years and a total make 13
// columns.
constexpr int kShownYears = 11;

struct TFBody : TVanteroForm {
  Numbered<TEdit, kShownYears> EZapsP{ "EZapsP" }, EZiskP{ "EZiskP" }, EZapsV{ "EZapsV" }, EZiskV{ "EZiskV" };
  // One plate more than there are years: the last one stands in the column "celkem".
  Numbered<TEdit, kShownYears + 1> eZiskSum{ "eZiskSum" };
  UI(TEdit, EZapsCelkP, EZiskCelkP, EZapsCelkV, EZiskCelkV, EZapsCelkem, EziskCelkem, EZapsSKR, EZiskSkr, EZapsSem,
     EZiskSem)
  UI(TEdit, EZapsCelkPov, EZiskCelkPov, EZapsCelkPV, EZiskCelkPV, EZapsCelkVol, EZiskCelkVol, EZapsCelkPPV,
     EZiskCelkPPV)
  UI(TEdit, EZapsSemPPV, EZiskSemPPV, LZiskZamekB, LVseZamekB, LEpodm, LEOpak, LEPrer, LEAktZ, LEAktZk, LECelkZ,
     LECelkZk)
  Numbered<TEdit, 2> LENespl{ "LENespl" };
  UI(TGroupBox, GBRocniky, GBPovinnosti)
  UI(TPanel, PanelBodyZamek, PanelZZk)
  UI(TLabel, LZiskZamek, LZamekDo, LZamSkrSem, ESplnilSkr0)
  Numbered<TLabel, 2> ESplnilSkr{ "ESplnilSkr" };
  Numbered<TButton, 2> BKontrol{ "BKontrol" };
  Numbered<TComboBox, 2> CBsplnil{ "CBsplnil" };
  Numbered<TButton, 2> TSpl{ "TSpl" }, TZamek{ "TZamek" };
  UI(TButton, TZamek0)
  UI(TListBox, LBChyby)
  UI(TButton, BTisk, BRozbal, BZmiz)
  StudyPointsAnswer Answer;

  TFBody(Dataset& study, bool mayEdit, const QString& studentName);

 private:
  Item YearTable(const StudyPoints& points);
  Item TotalsTable(const StudyPoints& points);
  Item Counts(const StudyPoints& points);
  Items Obligation(int number);
  void OfferObligation(int number, bool mayEdit);
  void ShowLock();
  void Check(int obligation);
  void StoreCode(int obligation);
  void Lock(const ObligationPeriod& period);
  void TZamek0Click(TComponent*);
  QString Locked() const { return study_["SZAMSKRSEM"].Text(); }

  // A reference, so the dataset must stay open and outlive the window. The order of these members
  // matters: facultyCode_ is read from study_, faculty_ from facultyCode_ and checkYear_ from
  // faculty_.
  Dataset& study_;
  const QString name_, facultyCode_ = study_["SFAK"].Text();
  const TParamsF faculty_ = GetFacultyParams(facultyCode_);
  // These carry the result of a check to the button BRozbal. Before the first check there are no
  // subjects and the year is pmAktSkr.
  QStringList checkedSubjects_;
  ExamLines fulfilled_;
  int checkYear_ = faculty_.pmAktSkr;
};

// Writes a zero as "0". The call of the plate with a text gives back the control, so the result
// can go straight into a layout.
TControl& Count(TEdit& plate, int number) {
  plate.SetReadOnly(true);
  plate.SetTabStop(false);
  plate.SetAlignment(Align::Right);
  plate.SetWidth(44);
  return plate(QString::number(number));
}

// Borrows the formatting of Count and then writes the text again, so that zero points leave the
// plate empty.
TControl& Sum(TEdit& plate, int points) {
  return Count(plate, points)(points != 0 ? QString::number(points) : QString());
}

TFBody::TFBody(Dataset& study, bool mayEdit, const QString& studentName)
    : TVanteroForm("FBody", "Body, plnění povinností"), study_(study), name_(studentName) {
  // Must come before Body, because the tables take their numbers while they are being built.
  const StudyPoints points = CountStudyPoints(study);
  // Only fills and formats the plates; Obligation places them in the layout. The plates are
  // numbered from 1, the array from 0.
  for (const int number : { 1, 2 }) Sum(LENespl[number], points.Obligations[size_t(number - 1)].Unfulfilled);
  const Item lock = Row({ LZamekDo("Zkoušky zamknuty do"), LZamSkrSem, Spring, ESplnilSkr0, TZamek0("Zamknout") });
  Body({ In(GBRocniky("Body po ročnících"), { Row({ YearTable(points), Spring }) }),
         Row({ Col({ TotalsTable(points), Spring }), Spring, Counts(points) }),
         In(GBPovinnosti("Plnění povinností"), { Lines({ Obligation(1), Obligation(2) }), lock }), Fill(LBChyby),
         Buttons({ BTisk("&Tisk "), BRozbal("Předměty malé skupiny") }, { BZmiz("&Zmiz") }) });
  // The list takes no room until Check has something to show; Check then makes it visible and fits
  // the height.
  LBChyby.SetVisible(false);
  LBChyby.SetMinHeight(180);
  for (const int number : { 1, 2 }) OfferObligation(number, mayEdit);

  const QString lastYear = QString::number(faculty_.pmSplnilSkr1 - 1);
  // A lock is the year followed by the semester digit, so comparing the texts compares the time.
  // With pmSplnilSkr1 = 2025 the button offers the end of 2024: it is hidden at "20242", which is
  // that lock already, and from "99992" up, but shown at "20251", at "20231" and with an empty
  // lock.
  const bool reopening = faculty_.pmZkZamek && CurrentRights.MayInsert(tbZKOUS) && IsFacultyView &&
                         Locked() != lastYear + "2" && Locked() < "99992";
  ESplnilSkr0.SetText(lastYear);
  SetVisible({ ESplnilSkr0, TZamek0 }, reopening && mayEdit);
  TZamek0.SetHint("Zámek plnění povinností");
  ON(TZamek0, Click);
  // Has to run before the next two statements, which read the text and the visibility it sets.
  ShowLock();
  // Keeps the lock as it was at opening, even after Lock moves it, and so still fits the points
  // counted at that time.
  LZiskZamek.SetText("Získané do " + LZamSkrSem.Text());
  PanelBodyZamek.SetVisible(LZamekDo.Visible());

  BTisk.OnClick = [this](TComponent*) {
    if (LBChyby.Count() > 0) return SaveListToTextFile(LBChyby.Items(), { .Kind = 2, .Cut250 = true });
    ShowMsg("Není co tisknout");
  };
  BRozbal.OnClick = [this](TComponent*) {
    ShowSmallGroupResults(checkedSubjects_,
                          { checkYear_, study_["SIDENT"].AsInt(), study_["SPLAN"].Text(), fulfilled_ },
                          LBChyby.SelectedItem());
  };
}

// ---- the numbers

Item TFBody::YearTable(const StudyPoints& points) {
  // The cells are one flat list that Grid cuts into rows, so each row must add exactly kShownYears
  // + 2 of them.
  Items cells{ Label("Ročník") };
  for (int year = 1; year <= kShownYears; ++year) cells.push_back(Row({ Spring, Label(QString("%1.").arg(year)) }));
  cells.push_back(Label("celkem"));
  const bool split = Settings().SplitPointsFaculties.Contains(facultyCode_);
  // The two member pointers pick the number: the first chooses compulsory or optional points, the
  // second enrolled or obtained ones. One function thus serves all four rows.
  const auto addRow = [&](const QString& title, auto& plates, TEdit& total, CreditTotals PointsByGroup::*group,
                          int CreditTotals::*which) {
    // Without the split the compulsory row stands alone and its title has no suffix. The plates of
    // the optional row are still filled, but do not get into the grid.
    const bool shown = split || group == &PointsByGroup::Compulsory;
    Items row{ Label(title + (!split ? "" : group == &PointsByGroup::Compulsory ? " povinné" : " volitelné")) };
    for (int year = 1; year <= kShownYears; ++year)
      row.push_back(Sum(plates[year], points.Years[size_t(year - 1)].*group.*which));
    row.push_back(Sum(total, points.Groups.*group.*which));
    if (shown) cells.insert(cells.end(), row.begin(), row.end());
  };
  addRow("Zapsané", EZapsP, EZapsCelkP, &PointsByGroup::Compulsory, &CreditTotals::Enrolled);
  addRow("Zapsané", EZapsV, EZapsCelkV, &PointsByGroup::Optional, &CreditTotals::Enrolled);
  addRow("Získané", EZiskP, EZiskCelkP, &PointsByGroup::Compulsory, &CreditTotals::Obtained);
  addRow("Získané", EZiskV, EZiskCelkV, &PointsByGroup::Optional, &CreditTotals::Obtained);
  cells.push_back(Label("Získané od začátku"));
  int sum = 0;
  for (int year = 1; year <= kShownYears; ++year) {
    const auto& [compulsory, optional] = points.Years[size_t(year - 1)];
    // Tells a year without any points from one where nothing was obtained. Obtained points of 50,
    // none and 40 show 50, an empty plate and 90, if the second year has no enrolled points
    // either; with some enrolled, it shows 50 again.
    const bool any = compulsory.Enrolled || compulsory.Obtained || optional.Enrolled || optional.Obtained;
    sum += compulsory.Obtained + optional.Obtained;
    cells.push_back(any ? Count(eZiskSum[year], sum) : Sum(eZiskSum[year], 0));
  }
  // The sum of the shown years, both groups together, also where the optional row is hidden.
  cells.push_back(Sum(eZiskSum[kShownYears + 1], sum));
  return Grid(kShownYears + 2, cells);
}

Item TFBody::TotalsTable(const StudyPoints& points) {
  // Columns of the plan need a study with a plan, columns of the semester only appear at one
  // installation, and "P+PV" of the semester needs both.
  const bool plan = !study_["SPLAN"].IsNull(), semesters = AtInstallation(Settings().InstallationB);
  const QString year = QString::number(faculty_.pmAktSkr), semester = year + "/" + QString::number(faculty_.pmAktSem);
  // Each entry ties a title to its two plates and its points. Shown comes last so that the entries
  // without a condition can leave it out.
  const struct {
    QString Title;
    TEdit &Enrolled, &Obtained;
    const CreditTotals& Points;
    bool Shown = true;
  } columns[] = {
    { "Celkem", EZapsCelkem, EziskCelkem, points.Total },
    { year + " celkem", EZapsSKR, EZiskSkr, points.CurrentYear },
    { "P", EZapsCelkPov, EZiskCelkPov, points.PlanCompulsory, plan },
    { "PV", EZapsCelkPV, EZiskCelkPV, points.PlanElective, plan },
    { "P+PV", EZapsCelkPPV, EZiskCelkPPV, points.PlanRequired, plan },
    { "V", EZapsCelkVol, EZiskCelkVol, points.PlanOptional, plan },
    { semester + " celkem", EZapsSem, EZiskSem, points.CurrentSemester, semesters },
    { semester + " P+PV", EZapsSemPPV, EZiskSemPPV, points.SemesterRequired, semesters && plan },
  };
  Items titles{ Label({}) }, enrolled{ Label("Zapsané") }, obtained{ Label("Získané") };
  for (const auto& column : columns) {
    if (!column.Shown) continue;
    titles.push_back(Row({ Spring, Label(column.Title) }));
    enrolled.push_back(Row({ Spring, Sum(column.Enrolled, column.Points.Enrolled) }));
    obtained.push_back(Row({ Spring, Sum(column.Obtained, column.Points.Obtained) }));
  }
  // Taken before the other two rows are appended to titles, while its size is still the number of
  // columns. With a plan but no semesters it is 7, and the grid gets 21 cells.
  const int width = int(titles.size());
  for (const Items& row : { enrolled, obtained }) titles.insert(titles.end(), row.begin(), row.end());
  return Grid(width, titles);
}

Item TFBody::Counts(const StudyPoints& points) {
  const auto line = [](const Item& label, TEdit& plate, int number) {
    return Row({ Spring, label, Count(plate, number) });
  };
  const auto passed = [](const QString& title, TEdit& credits, TEdit& exams, const PassedCounts& counts) {
    return Row(
        { Spring, Label(title + " Z"), Count(credits, counts.Credits), Label("Zk"), Count(exams, counts.Exams) });
  };
  // The other panel, PanelBodyZamek, gets its visibility in the constructor, once ShowLock has
  // run.
  PanelZZk.SetVisible(SameCode(Settings().CreditCountFaculty, facultyCode_));
  return Row(
      { In(PanelZZk, { passed("Letos", LEAktZ, LEAktZk, points.PassedThisYear),
                              passed("Celkem", LECelkZ, LECelkZk, points.Passed), Spring }),
                       In(PanelBodyZamek, { line(LZiskZamek, LZiskZamekB, points.ObtainedUpToLock),
                                    line(Label("Zapsané po zámku"), LVseZamekB, points.EnrolledAfterLock), Spring }),
                                            Col({ line(Label("Podmíněné zápisy"), LEpodm, points.ConditionalEnrolments),
                                                  line(Label("Opakování"), LEOpak, points.Repeats),
                                                  line(Label("Přerušení"), LEPrer, points.Interruptions) }) });
}

// ---- the two obligations

Items TFBody::Obligation(int number) {
  const ObligationPeriod period = PeriodOfObligation(faculty_, number);
  // A period of the whole year shows as "2025", one of the first semester as "2025/1".
  const QString text = QString::number(period.Year) + (period.Semester != 0 ? QString("/%1").arg(period.Semester) : "");
  return { ESplnilSkr[number](text),
           Row({ Label("nesplněných zkoušek"), LENespl[number], BKontrol[number]("Kontrola"), Fill(CBsplnil[number]),
                 TSpl[number]("Ulož"), TZamek[number]("Zamknout"), Spring }) };
}

// Shows each button by its own condition: the check needs a value in SROC, the code needs the
// right to edit and a study that has not ended, the lock needs the right and a faculty that uses
// locks.
void TFBody::OfferObligation(int number, bool mayEdit) {
  BKontrol[number].SetVisible(!study_["SROC"].IsNull());
  BKontrol[number].OnClick = [this, number](TComponent*) { Check(number); };
  SetVisible({ CBsplnil[number], TSpl[number] }, mayEdit && !IsEnded(study_["SSTAV"].Text()));
  CBsplnil[number].SetFieldLabel(QString("Splnil %1").arg(number));
  CBsplnil[number].SetMinWidth(230);
  // Starts with the stored code, so pressing TSpl without a check stores that same code again,
  // with today's date.
  FillCodeListCombo(CBsplnil[number], { .Table = "SPLNIL", .Code = study_[QString("SSPLNIL%1").arg(number)].Text() });
  TSpl[number].SetHint("Ulož plnění povinností");
  TSpl[number].OnClick = [this, number](TComponent*) { StoreCode(number); };
  TZamek[number].SetVisible(mayEdit && faculty_.pmZkZamek);
  TZamek[number].SetHint("Zámek plnění povinností");
  TZamek[number].OnClick = [this, number](TComponent*) { Lock(PeriodOfObligation(faculty_, number)); };
}

// Runs at opening and after each stored lock, and reads the lock from study_ every time. A faculty
// without locks shows none, whatever the column holds; otherwise "20251" becomes "2025/1".
void TFBody::ShowLock() {
  const QString lock = faculty_.pmZkZamek ? Locked() : QString();
  LZamekDo.SetVisible(!lock.isEmpty());
  LZamSkrSem.SetText(lock.isEmpty() ? QString() : lock.left(4) + "/" + lock.mid(4, 1));
  for (const int number : { 1, 2 }) {
    const auto [year, semester] = PeriodOfObligation(faculty_, number);
    // A lock that has reached the period turns its button off. Moving the lock back is left to
    // TZamek0Click.
    TZamek[number].SetEnabled(!IsOnOrAfterYearSemester(Locked(), QString::number(year), QString::number(semester)));
  }
}

// Fills the list and proposes a code, but does not store the code in the study. The old result is
// cleared first, so a failure cannot leave it standing as if it were new.
void TFBody::Check(int obligation) {
  LBChyby.SetItems({});
  checkedSubjects_.clear();
  // Set before the work starts, so that the caller reloads the examinations even when the check
  // throws.
  Answer.Checked = true;
  const Hourglass busy;
  const ProposedFulfilment proposal = ProposeFulfilment(study_, obligation);
  if (proposal.Check) {
    checkedSubjects_ = proposal.Check->CheckedSubjects;
    fulfilled_ = proposal.Check->Fulfilled;
    checkYear_ = proposal.Query.Year;
    LBChyby.SetItems(QStringList{ name_ + QString(10, ' ') + MomentText(Clock()), {} } + proposal.Check->Lines.Czech);
    if (!LBChyby.Visible()) {
      LBChyby.SetVisible(true);
      FitHeight();
    }
    // Thrown only after the lines are on the screen, so the user can read how far the check got,
    // and before the combo is touched, because without a verdict there is no code to offer.
    if (!proposal.Check->Verdict) throw Error(proposal.Check->Failure);
  }
  const bool differs = proposal.Code != study_[QString("SSPLNIL%1").arg(obligation)].Text();
  // Red means that the proposed code differs from the stored one. StoreCode turns the ink back.
  TSpl[obligation].SetInk(differs ? clRed : clWindowText);
  SelectComboCode("SPLNIL", proposal.Code, CBsplnil[obligation]);
  const ObligationsQuery& query = proposal.Query;
  if (!query.Plan.isEmpty()) StoreLastCheckResult({ query.Study.Id, query.Term, query.Plan, LBChyby.Items() });
}

// Stores what the combo holds now, which may be another code than the proposed one. The date goes
// with the code: today for a code, null when the code is empty.
void TFBody::StoreCode(int obligation) {
  const QString code = GetComboCode("SPLNIL", CBsplnil[obligation]);
  const QVariantMap values{ { QString("SSPLNIL%1").arg(obligation), code },
                            { QString("SDSPLNIL%1").arg(obligation), code.isEmpty() ? QVariant() : Clock().date() } };
  // After a refusal the ink and Answer stay as they were, since nothing has changed.
  if (!StoreInStudy(study_, values)) return;
  TSpl[obligation].SetInk(clWindowText);
  Answer.Stored = true;
}

void TFBody::Lock(const ObligationPeriod& period) {
  // A whole year, semester 0, locks to its end like semester 2: { 2025, 0 } and { 2025, 2 } both
  // give "20252", { 2025, 1 } gives "20251".
  if (!StoreInStudy(study_, { { "SZAMSKRSEM", QString::number(period.Year) + (period.Semester == 1 ? "1" : "2") } }))
    return;
  CurrentFilters[tbZKOUS].Zmeneno = true;
  Answer.Stored = true;
  ShowLock();
}

void TFBody::TZamek0Click(TComponent*) {
  const QString year = ESplnilSkr0.Text();
  const QString question = "Zkoušky jsou zamknuty až do %1/%2. Opravdu je chcete zamknout jen do konce %3";
  // Asks only when the lock would move back. For the year 2024 a lock of "20231" is moved without
  // a question, while "20252" is later than "20242" and needs a yes.
  if (Locked() <= year + "2" || AskYesNo(question.arg(Locked().left(4), Locked().mid(4, 1), year), true))
    Lock({ year.toInt(), 2 });
}

}  // namespace

// Answer is read after the window closes, so it sums up everything done while it was open.
StudyPointsAnswer ComputeStudyPoints(Dataset& study, bool mayEdit, const QString& studentName) {
  TFBody window(study, mayEdit, studentName);
  window.ShowModal();
  return window.Answer;
}

static void TSplnilClick(TComponent*) {
  TFStudent& f = *FStudent;
  // An examination still being edited must be posted first, or the points would be counted without
  // it. If that fails, the window does not open.
  if (f.CurrentKey().isEmpty() || (f.QZkous.Editing() && !PostPendingExamEdit())) return;
  ReloadCurrentStudy();
  const QString name = f.QStudVyber["SJMENO"].Text() + " " + f.QStudVyber["SPRIJMENI"].Text();
  const StudyPointsAnswer answer = ComputeStudyPoints(f.QStud1, f.MayWrite("SSPLNIL1"), name);
  if (answer.Stored) RefreshStudentList();
  if (answer.Checked) LoadLastCheckResult(f.CurrentKey().toInt());
  // Both cases reload the examinations: a check may have changed them and a lock changes what may
  // be done with them.
  if (answer.Stored || answer.Checked) {
    CurrentFilters[tbZKOUS].Zmeneno = true;
    SynchronizeDetailDataset(f.QZkous, "ZIDENT");
    ShowExamLockLabel();
  }
  FocusExamGrid();
}

static const StudentCommands commands([](TFStudent& f) { f.TSplnil.OnClick = TSplnilClick; });

// The key of the picture is that of a study.
static const Picture picture("FBody", [](const QString& key) {
  // Static because the window keeps a reference to it and would otherwise outlive its dataset. It
  // is closed first, since the next picture uses the same query again.
  static Query* const study = new Query;
  study->Close();
  study->SetSql("select * from STUDIUM where SIDENT = :STUDY", { { "STUDY", key.isEmpty() ? "1" : key } });
  study->Open();
  return new TFBody(*study, true, "Jana Nová");
});
