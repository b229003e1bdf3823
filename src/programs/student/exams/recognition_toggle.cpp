// The button "U" of the tab "Zkoušky", which turns passed examinations into recognised ones and back, and the buttons
// that grant one more attempt.
#include "common/text/text_functions.h"
#include "programs/student/exams/exam_marks.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_recognition.h"
#include "programs/student/exams/exam_records.h"
#include "programs/student/exams/exam_sign_offs.h"
#include "programs/student/exams/exam_tab_rules.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/icon_message_windows.h"

// Works out the credits before touching the row. Without them nothing changes and the user is only
// warned.
static void WithdrawRecognition(Dataset& exam) {
  const std::optional<int> credits = GetSubjectCreditsForStudy(exam);
  if (!credits) {
    return ShowWarning(
        "Nelze zrušit uznání, změnila se examinace předmětu, nebo se jedná o 2sem.předmět od léta. Předmět smažte a zadejte znovu");
  }
  // Must come before the edit, which overwrites the credits that it compares.
  const QString change = ChangeOfCredits(exam, *credits);
  const auto edit = [&] {
    exam["ZSPLSEM"].Set("S");
    exam["ZZACOU"].Clear();
    exam["ZPUVDATUM"].Clear();
    exam["ZBODY"].Set(*credits);
    return true;
  };
  // The sum over the parts and the requisites depend on the new state, so they follow in the
  // second function, after the edit.
  const bool withdrawn = ChangeCurrentExam(edit, [&] {
    SumCreditsOfParts(exam, "Nepodařilo se změnit body v jiném semestru");
    FollowRequisites(exam["ZIDENT"].AsInt());
  });
  if (withdrawn && !change.isEmpty()) ShowMsg(change);
}

// False: the user has broken the recognition off.
static bool Recognise(Dataset& exam, RecognitionRun& run) {
  const std::optional<Recognition> recognition = ConfirmRecognitionTimetableRemoval(exam, run);
  if (!recognition) return false;
  const auto edit = [&] {
    MarkRecognised(exam, *recognition);
    return true;
  };
  // The result is not used: true tells a run over several examinations to go on, even if this one
  // could not be changed. Only a recognition broken off by the user gives false.
  ChangeCurrentExam(edit, [&] {
    if (recognition->LeavesTimetable) DeleteFromTimetable(TimetableEntryOf(exam));
    FollowRequisites(exam["ZIDENT"].AsInt());
  });
  return true;
}

static bool ToggleExamRecognition(RecognitionRun& run) {
  Dataset& exam = FStudent->QZkous;
  // A row that may not be edited is skipped with true, so it does not end a run over marked
  // examinations.
  if (!CheckExamRowEditable(exam, exam["PFAKULTA"].Text())) return true;
  if (exam["ZSPLSEM"].Text() != "U") return Recognise(exam, run);
  WithdrawRecognition(exam);
  return true;
}

// Asks only if the answer matters: with no marks, or with the current examination as the single
// marked one, both choices mean the same. One mark on another row does lead to the question.
static bool MeansCurrentExam(TFStudent& f) {
  const QStringList marks = f.LBzkousky.Items();
  if (marks.isEmpty() || (marks.size() == 1 && f.IsExamMarked())) return true;
  return AskWithButtons({ .Text = "Chcete zpracovat aktuální zkoušku " + Quoted(f.QZkous["ZPOVINN"].Text()) +
                                  " nebo hromadně všechny označené zkoušky",
                          .YesCaption = "Aktuální zkoušku",
                          .NoCaption = "Označené zkoušky" });
}

// Goes through the marks twice. The first pass changes nothing and looks for a state other than
// "S"; a single "U" among them refuses the whole lot, so marked examinations are only ever
// recognised here, not turned back.
static void RecogniseMarkedExams(Dataset& exam) {
  bool allPassed = true;
  ForEachMarkedExam([&] { return allPassed = exam["ZSPLSEM"].Text() == "S"; });
  if (!allPassed) {
    ShowMsg(
        "Nelze zpracovat označené zkoušky. Vyberte pouze \"splněné\".\r\nNesmějí být uznané, 2semestrální předměty musí mít splněné oba semestry");
    return;
  }
  if (!AskIcon(
          "Označené zkoušky budou uznány. \r\nSouhlasíte se smazáním záznamů z rozvrhu studenta u nově uznaných zkoušek"))
    return;
  // One object for the whole run, shared by all the marked examinations, whereas a single
  // examination gets its own.
  RecognitionRun run{ .ForSeveral = true };
  ForEachMarkedExam([&] { return ToggleExamRecognition(run); });
}

static void TZkUznatClick(TComponent*) {
  TFStudent& f = *FStudent;
  if (!HasExams()) {
    ShowMsg("Student nemá žádné zkoušky");
    return;
  }
  Attempt([&f] {
    if (!MeansCurrentExam(f)) return RecogniseMarkedExams(f.QZkous);
    RecognitionRun single;
    ToggleExamRecognition(single);
  });
  // Stands outside Attempt, so the tab is read again after an error as well.
  ReopenExams();
}

// The flag tells the two buttons apart: true for the credit, false for the examination. A pending
// edit is posted first, because the key of the attempt is read from the current row. The tab is
// reopened only if the attempt was granted.
static void GrantExtraAttempt(bool credit) {
  Dataset& exam = FStudent->QZkous;
  if (!HasExams() || !PostPendingExamEdit()) return;
  const QString refusal = RefusalOfOtherFaculty(exam["ZPOVINN"].Text(), exam["PFAKULTA"].Text());
  if (!refusal.isEmpty()) return ShowWarning(refusal);
  if (GrantNewAttempt(
          { exam["ZIDENT"].AsInt(), exam["ZSKR"].Text(), exam["ZSEM"].Text(), exam["ZMARX"].Text(), credit }))
    ReopenExams();
}

static const StudentCommands commands([](TFStudent& f) {
  f.TZkUznat.OnClick = TZkUznatClick;
  f.bDalsiPokusZZ.OnClick = [](TComponent*) { GrantExtraAttempt(true); };
  f.bDalsiPokusZK.OnClick = [](TComponent*) { GrantExtraAttempt(false); };
});
