/*
 * Keeps the marks as text items of a list box and runs commands over the rows they cover. Marks
 * are set singly or by a rule through MarkWhere, and ForEachMarkedExam then brings the cursor to
 * each marked row for commands such as a new sign or a move to another year. Helpers like Text
 * read whichever row of QZkous is selected at that moment, so a value of the starting row has to
 * be taken before a walk begins. A second, static list remembers what an enrolment marked. The
 * handlers are attached at the end.
 */
#include "programs/student/exams/exam_marks.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/exam_year_shift.h"
#include "programs/student/dialogs/year_dialog.h"
#include "programs/student/exams/bulk_exam_shift.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/rights.h"

static Dataset& Exams() { return FStudent->QZkous; }
static QString Text(const char* column) { return Exams()[column].Text(); }

bool HasExams() { return Exams().Active() && !Exams().Empty(); }

// A pending edit that can't be posted ends the walk before the first visit. The RowScope lasts
// only for the test, so GoTo moves the cursor itself afterwards, and the guard brings it back by
// row number on each way out.
void ForEachMarkedExam(const std::function<bool()>& visit) {
  if (!HasExams() || !PostPendingExamEdit()) return;
  const auto back = qScopeGuard([current = Exams().Row()] { Exams().GoTo(current); });
  for (int row = 0; row < Exams().Count(); ++row) {
    if (const Dataset::RowScope scope(Exams(), row); !FStudent->IsExamMarked()) continue;
    Exams().GoTo(row);
    if (!visit()) return;
  }
}

static QStringList enrolled;  // the marks that an enrolment has left

void MarkEnrolledExams(const QStringList& marks) {
  enrolled = marks;
  FStudent->LBzkousky.SetItems(marks);
}

// Compares the whole lists, so one mark more or fewer makes it false. Two empty lists are equal as
// well, which does no harm in MarkCurrentExam: it then clears an empty list.
bool AreOnlyEnrolledMarked() { return FStudent->LBzkousky.Items() == enrolled; }

void MarkCurrentExam() {
  TFStudent& f = *FStudent;
  // Clearing has to precede the test below. Otherwise a row marked by the enrolment would count as
  // marked already and lose its mark instead of getting a new one.
  if (AreOnlyEnrolledMarked()) f.LBzkousky.SetItems({});
  enrolled.clear();
  if (!f.IsExamMarked()) f.LBzkousky.Add(f.klic() + f.PopisPredmetu());
}

// Remove relies on the index that the IsExamMarked call just before it has found, so the search is
// repeated for each item until no mark is left.
void UnmarkCurrentExam() {
  while (FStudent->IsExamMarked()) FStudent->LBzkousky.Remove(FoundItemIndex);
}

QString RefusalOfOtherFaculty(const QString& subject, const QString& subjectFaculty) {
  if (!CurrentRights.akRef2 || subjectFaculty == StudyFaculty2) return {};
  return subject + " Nesmíte měnit zkoušky z jiné fakulty, než je 2. fakulta studenta";
}

// ---- marking by a rule

static void MarkWhere(const std::function<bool()>& matches) {
  TFStudent& f = *FStudent;
  if (!HasExams()) return;
  PostPendingExamEdit();
  for (int row = 0; row < Exams().Count(); ++row) {
    const Dataset::RowScope scope(Exams(), row);
    // New marks join those the user already has; only the marks of an enrolment are replaced, at
    // the first match.
    if (matches()) MarkCurrentExam();
  }
  f.GZkous.Repaint();
}

static bool IsUnfulfilled() { return Text("ZSPLSEM") == "N"; }

static void MarkUnfulfilledOfYear(TComponent*) {
  const std::optional<YearAnswer> answer = AskYearDialog(
      { .Caption = "Rok pro označení nespl. zk.", .Year = StudyFacultyParams.pmAktSkr, .OffersColumn = true });
  if (!answer) return;
  // The answer chooses the column as well as the year: ZSKR2 when MovedYear is set, otherwise
  // ZSKR.
  MarkWhere([&] { return IsUnfulfilled() && Text(answer->MovedYear ? "ZSKR2" : "ZSKR").toInt() == answer->Year; });
}

static void MarkUnfulfilledOfSemester(TComponent*) {
  MarkWhere([] {
    return Text("ZSKR").toInt() == StudyFacultyParams.pmAktSkr && Text("ZSEM").toInt() == StudyFacultyParams.pmAktSem &&
           IsUnfulfilled();
  });
}

static QString CurrentSign() { return HasExams() && PostPendingExamEdit() ? Text("ZSIGNR") : QString(); }

static void MZkZnakClick(TComponent*) {
  // The sign is read once, before the cursor starts to move; inside the visit the same column
  // belongs to the visited row.
  ForEachMarkedExam([sign = CurrentSign()] {
    if (Text("ZSIGNR") == sign) return true;
    Exams()["ZSIGNR"].Set(sign);
    PostPendingExamEdit();
    return true;
  });
}

// ---- into another year

static QString ReasonsAgainstMove(const YearAnswer& target) {
  // Collects all objections instead of stopping at the first, so that one message can name them
  // together. Empty text means the move may go on.
  QString reasons;
  if (!IsUnfulfilled()) reasons += " Semestr je splněn.";
  if (Text("ZVYSL") == "=") reasons += " Výsledek je \"=\".";
  // Concerns types of two characters. Part 1 in semester 2 is refused, part 1 in semester 1
  // passes.
  if (Text("ZTYP").size() > 1 && Text("ZNSEM") != Text("ZSEM")) reasons += " Dvousemestrální předmět od léta.";
  // Looks up the subject as it is valid in the target year, not in the year of the examination. An
  // answer other than N or Z raises no objection, and the user's options can lift just these two.
  const QString taught =
      Value("select PVYUCOVAN from POVINN where POVINN = :SUBJECT and :SKR between VPLATIOD and VPLATIDO",
            { { "SUBJECT", Text("ZPOVINN") }, { "SKR", QString::number(target.Year) } })
          .toString();
  if (taught == "N" && !target.AlsoUntaught) reasons += " Předmět není vyučovaný.";
  if (taught == "Z" && !target.AlsoCancelled) reasons += " Předmět je zrušený.";
  if (!RefusalOfOtherFaculty({}, Text("PFAKULTA")).isEmpty())
    reasons += " Předmět je z jiné fakulty, než je 2. fakulta studenta.";
  return reasons;
}

static void MoveCurrentExam(const YearAnswer& target) {
  if (const QString reasons = ReasonsAgainstMove(target); !reasons.isEmpty()) {
    ShowMsg("Zkoušku " + Text("ZPOVINN") + " (" + Text("CSKRSEM") + ") nelze posunout:" + reasons);
    return;
  }
  YearShift shift;
  // `before` is captured here, while ZSKR2 still holds the old year. `shift` lives outside the
  // lambda because the edit fills it and the later store hands it to DropPreEnrolment.
  const auto move = [&, before = Text("ZSKR2")] {
    Exams()["ZSKR2"].Set(QString::number(target.Year));
    // ZSKR2 already holds the target here. With ZSKR 2023, a move to 2023 restores ZROC, while a
    // move to 2024 has the year of study worked out for 2024.
    Exams()["ZROC2"].Set(
        Text("ZSKR2") == Text("ZSKR") ? Text("ZROC") : QString::number(YearOfNewExams(FStudent->QStud1, target.Year)));
    shift = CheckExamYearShift(Exams(), before);
    return shift.Allowed;
  };
  ChangeCurrentExam(move, [&] { DropPreEnrolment(shift); });
}

static void MPosunZkClick(TComponent*) {
  const std::optional<YearAnswer> target = AskYearDialog(
      { .Caption = "Kam posunout vybrané zkoušky", .Year = StudyFacultyParams.pmNoveZkSkr, .OffersMoveOptions = true });
  if (!target) return;
  // One answer serves the whole walk, and a refused examination doesn't stop it.
  ForEachMarkedExam([&] {
    MoveCurrentExam(*target);
    return true;
  });
}

// ---- jumps by semester

static int SemesterKeyAt(int row) {
  const Dataset::RowScope scope(Exams(), row);
  // Year 2023 with semester 2 gives 20232, so keys compare in order of time.
  return Text("ZSKR").toInt() * 10 + Text("ZSEM").toInt();
}

static void BZkUpSemClick(TComponent*) {
  if (!HasExams() || Exams().Row() == 0) return Beep();
  // Starts from the row above, so from the first row of a semester it reaches the start of the
  // previous one. With keys 20231, 20231, 20232 and the cursor on the last, it goes to the first.
  // In a list sorted otherwise the loop may end in a different semester, and then it beeps.
  int row = Exams().Row() - 1;
  const int semester = SemesterKeyAt(row);
  while (row > 0 && SemesterKeyAt(row - 1) >= semester) --row;
  Exams().GoTo(row);
  if (SemesterKeyAt(row) != semester) Beep();
}

static void BZkDownSemClick(TComponent*) {
  if (!HasExams()) return Beep();
  int row = Exams().Row();
  // Passes over later rows of the same or a lower key. When no higher one follows, the cursor ends
  // on the last row with a beep.
  const int semester = SemesterKeyAt(row);
  while (row < Exams().Count() && SemesterKeyAt(row) <= semester) ++row;
  if (row == Exams().Count()) Beep();
  Exams().GoTo(std::min(row, Exams().Count() - 1));
}

static const StudentCommands commands([](TFStudent& f) {
  f.MZkVyberVse.OnClick = [](TComponent*) { MarkWhere([] { return true; }); };
  f.MZkVyberNespl.OnClick = [](TComponent*) { MarkWhere(IsUnfulfilled); };
  f.MZkVyberNesplSKR.OnClick = MarkUnfulfilledOfYear;
  f.MZkVyberNesplSem.OnClick = MarkUnfulfilledOfSemester;
  f.MZkVyberZnak.OnClick = [](TComponent*) { MarkWhere([sign = CurrentSign()] { return Text("ZSIGNR") == sign; }); };
  f.MZkOdVyber.OnClick = [&f](TComponent*) {
    f.LBzkousky.SetItems({});
    f.GZkous.Repaint();
  };
  f.MZkZnak.OnClick = MZkZnakClick;
  f.MPosunZk.OnClick = MPosunZkClick;
  f.MZkHromPosunP.OnClick = [](TComponent*) {
    if (PostPendingExamEdit() && ShowBulkExamShift()) ReopenExams();
  };
  f.BZkUpSem.OnClick = BZkUpSemClick;
  f.BZkDownSem.OnClick = BZkDownSemClick;
});
