// Copies, cuts and deletes the marked examinations of the current study, and enrols what was copied.
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/calendar/timetable_entries.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/exam_lines.h"
#include "domain/filters/filter_slots.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "programs/student/checks/check_commands.h"
#include "programs/student/exams/exam_marks.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_result_saving.h"
#include "programs/student/exams/exam_sign_offs.h"
#include "programs/student/exams/exams_from_requests.h"
#include "programs/student/exams/graduate_results.h"
#include "programs/student/exams/new_exams.h"
#include "programs/student/window/main_window.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

// Lines of marked examinations: selection lines up to the semester, then the key of their study. A paste rewrites them.
static QStringList examClipboard;
// Characters 0 to 15 of a clipboard line describe the examination, and the key of the study starts
// at index 16.
constexpr int kStudyKeyColumn = 16;

namespace {
struct DifferentialSubjects {  // among the copied ones; in their own study they stay without credits
  QString Study = {};
  QStringList Codes = {};
};
}  // namespace
static DifferentialSubjects copiedDifferential;

static bool HasMarkedExams() {
  if (HasExams() && FStudent->LBzkousky.Count() > 0) return true;
  ShowMsg("Není co");
  return false;
}

// ---- deleting

namespace {

// The constructor loads the parts, and IsGone has to be asked first because the other methods read
// fields of the current part. IsConfirmed and CameFromRequest only ask and look up; Run does the
// writing.
class ExamDeletion {  // of both parts of the current examination
 public:
  explicit ExamDeletion(Dataset& current);
  bool IsGone() { return parts_.Empty(); }
  bool IsConfirmed();
  bool CameFromRequest();
  void Run();

 private:
  QString Heading() { return parts_["ZSKR"].Text() + "/" + parts_["ZSEM"].Text() + " " + parts_["ZPOVINN"].Text(); }
  // Judges the part on which parts_ stands, as Heading does, so the position of parts_ matters to
  // both.
  bool IsLocked() { return IsOnOrAfterYearSemester(lockedPeriod_, parts_["ZSKR2"].Text(), parts_["ZSEM"].Text()); }
  void AskAboutWhatHangsOnPart();
  void RefuseChangeOfColleague();
  bool TakeDefenceBack();
  void Write(QStringList& notes);

  const QVariantMap key_, course_;
  const QString lockedPeriod_ = FStudent->QStud1["SZAMSKRSEM"].Text(), state_ = FStudent->QStud1["SSTAV"].Text();
  // One cursor shared by all methods. Loops move it, so First() comes before single fields are
  // read again.
  QueryRows parts_;
  std::vector<TimetableEntry> timetable_;
  std::vector<TermSignUp> signUps_;
};

// Also run with "for update" added. The fixed order lets the two readings be compared part by
// part.
const QString kParts =
    "select * from ZKOUS where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZMARX = :MARX order by ZSKR, ZSEM";

const QString kCourse = " where SIDENT = :STUDY and XPOVINN = :SUBJECT";  // of a request, as this examination

ExamDeletion::ExamDeletion(Dataset& current)
    : key_{ { "STUDY", current["ZIDENT"].Value() },
            { "SUBJECT", current["ZPOVINN"].Value() },
            { "MARX", current["ZMARX"].Value() } },
      course_{ { "STUDY", key_["STUDY"] }, { "SUBJECT", key_["SUBJECT"] } },
      parts_(kParts, key_, "Nepodařil se výmaz zkoušky") {}

// Asks up to two questions. The first comes only for an examination that is fulfilled, has a part
// whose result is not a failure, or lies in a locked semester; the second is left to
// ConfirmChangeAfterEnd, which gets the state of the study.
bool ExamDeletion::IsConfirmed() {
  bool workedOn = false;
  for (Dataset& part : parts_) workedOn = workedOn || !IsFailedResult(part["ZVYSL"].Text());
  parts_.First();
  const QString fulfilment = parts_["ZSPLCELK"].Text() == "S" ? "splněnou " : workedOn ? "již plněnou " : "";
  const QString lock = IsLocked() ? " v uzamčeném semestru" : "";
  const QString question = "Opravdu chcete smazat " + fulfilment + "zkoušku";
  if (!(fulfilment + lock).isEmpty() && !AskYesNo(Heading() + " " + question + lock, true)) return false;
  return ConfirmChangeAfterEnd(state_, Heading(), question);
}

// One that was granted by mistake no longer holds its subjects once its result is taken back.
bool ExamDeletion::CameFromRequest() {
  if (!IsFeatureOn(Feature::CoursesFromRequests)) return false;
  // The subselect finds requests through the rows of XPOVINN for this study and subject. One
  // request that grants courses is enough.
  for (Dataset& request : Rows("select * from SPREZKUMY where ID in (select ID_ZADOSTI from XPOVINN" + kCourse + ")",
                               course_, "Nepodařilo se zjistit žádost, ze které předmět je.")) {
    if (GrantsCourses(request)) return true;
  }
  return false;
}

// The two refusals differ: a no to the timetable question keeps the entry and the deletion goes
// on, while a no to the terms question throws and stops the deletion of this examination. Answers
// are only collected here; Write carries them out.
void ExamDeletion::AskAboutWhatHangsOnPart() {
  const int entries = CountTimetableEntries(parts_);
  if (entries < 0) throw Abort();
  if (entries > 0 && AskYesNo(Heading() + " Chcete také studenta odhlásit z rozvrhu", true))
    timetable_.push_back(TimetableEntryOf(parts_));
  const std::vector<TermSignUp> signUps = LoadTermSignUps(parts_);
  if (!signUps.empty() && !AskYesNo(Heading() + " Chcete také studenta odhlásit z termínů", true))
    throw Error("Nelze smazat zkoušku, student je přihlášen na termín a jeho zrušní jste nepotvrdili.");
  signUps_.insert(signUps_.end(), signUps.begin(), signUps.end());
}

// The user has agreed to the deletion of what he saw.
void ExamDeletion::RefuseChangeOfColleague() {
  // Compares result and fulfilment of each part as loaded for the questions with the same fields
  // read now. The second reading locks the rows until the transaction ends, so it has to run
  // inside the one that Write opens. If no rows are left, nothing is refused.
  QStringList seen, now;
  for (Dataset& part : parts_) seen << part["ZVYSL"].Text() + part["ZSPLSEM"].Text();
  for (Dataset& part : Rows(kParts + " for update", key_, "Nepodařil se výmaz zkoušky"))
    now << part["ZVYSL"].Text() + part["ZSPLSEM"].Text();
  parts_.First();
  if (!now.isEmpty() && now != seen) throw Error("Zkoušku " + Heading() + " mezitím změnil jiný uživatel.");
}

// The thesis has the result of its defence, as the routine that writes results has noted it there. False: it is none.
bool ExamDeletion::TakeDefenceBack() {
  const QChar kind = GetCharAt(parts_["ZTYP"].Text(), parts_["ZNSEM"].Text().toInt());
  if (!IsOneOf(kind, "DI")) return false;
  QStringList days;
  QVariantMap values{ { "STUDY", parts_["ZIDENT"].Value() } };
  // Binds the six dates of this part under their column names, from :ZDATUM to :ZKDATUM5. A thesis
  // is then found by study and day of defence, without regard to the subject.
  for (const char* day : { "ZDATUM", "ZKDATUM1", "ZKDATUM2", "ZKDATUM3", "ZKDATUM4", "ZKDATUM5" }) {
    days << QString(":") + day;
    values[day] = parts_[day].AsDay();
  }
  const QString theses = " where DIDENT = :STUDY and trunc(DDUSPECH) in (" + days.join(", ") + ")";
  // Without nvl, a null DUZAVRENO would make the negated condition below unknown, and the update
  // would pass over theses that are not closed.
  const QString closed = "nvl(DUZAVRENO, '-') in ('V', 'W', 'X')";
  // A successful defence noted at a closed thesis stops the whole deletion, before anything is
  // changed at the theses by this part.
  if (Value("select count(*) from DIPL" + theses + " and DOBHAJOBA = 'O' and " + closed, values).toInt() > 0)
    throw Error(ExamErrorMessage("120", false));
  // Added only now, because the count above has no :LOGIN.
  values["LOGIN"] = CurrentLogin;
  if (Change("update DIPL set DOBHAJOBA = null, DDUSPECH = null, DKDO = :LOGIN, DDT = sysdate" + theses +
                 " and DOBHAJOBA in ('O', 'N') and not " + closed,
             values, "Nepodařilo se zrušit výsledek obhajoby u studentské práce") > 0)
    CurrentFilters[tbDIPL].Zmeneno = true;
  // True tells that the part is of kind D or I, even when no thesis was changed.
  return true;
}

void ExamDeletion::Write(QStringList& notes) {
  // Until the method returns, PostErrorList points to the caller's notes, which Run shows after
  // the transaction is over.
  const QScopedValueRollback collected(PostErrorList, &notes);
  DbTransaction together;
  RefuseChangeOfColleague();
  const int study = parts_["ZIDENT"].AsInt();
  // Created before the deletion and followed up after it, with both steps inside the same
  // transaction.
  const ResultsInUse results(study, state_);
  bool defence = false;
  // The operator |= does not short-circuit, so the defence is taken back for each part even after
  // an earlier one returned true.
  for (parts_.First(); !parts_.Eof(); parts_.Next()) defence |= TakeDefenceBack();
  parts_.First();
  // This return leaves before Commit and before the timetable, terms and request are touched.
  if (!DeleteExam(parts_, lockedPeriod_, "Nepodařil se výmaz zkoušky")) return;
  if (defence) TakePassedDefence(study);  // it may have been entered at the wrong subject, and stands at the right one
  for (const TimetableEntry& entry : timetable_) DeleteFromTimetable(entry, "Nepodařil se výmaz z rozvrhu");
  SignOffTerms(signUps_);
  if (IsFeatureOn(Feature::CoursesFromRequests))  // can be taken over again when the request is granted after all
    Change("update XPOVINN set XPOVINN = null, KDYPREVEDENO = null" + kCourse, course_, "Nepodařil se výmaz zkoušky");
  const QString changed = results.Follow();
  together.Commit();
  if (!changed.isEmpty()) notes << changed;
}

// All questions for both parts are asked before Write opens its transaction, so no row stays
// locked while a dialog waits, and a refusal comes before any change. An Error is shown here and
// goes no further, so the caller can continue with the next marked examination.
void ExamDeletion::Run() {
  try {
    for (parts_.First(); !parts_.Eof(); parts_.Next()) AskAboutWhatHangsOnPart();
    QStringList notes;
    Write(notes);
    if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
  } catch (const Error& error) {
    ShowError(error.Text);
  }
}

}  // namespace

// False ends the deletion of the others, too.
static bool DeleteCurrentExam(Dataset& exam) {
  const QString subject = exam["ZPOVINN"].Text();
  if (const QString refusal = RefusalOfOtherFaculty(subject, exam["PFAKULTA"].Text()); !refusal.isEmpty()) {
    ShowMsg(refusal);
    return false;
  }
  ExamDeletion deletion(exam);
  // One that is already gone needs no more work: it is unmarked and the others go on.
  if (deletion.IsGone()) {
    ShowMsg("Zkoušku " + subject + " mezitím smazal jiný uživatel.");
    UnmarkCurrentExam();
    return true;
  }
  // A no skips just this examination, which stays marked; the rest are still dealt with.
  if (!deletion.IsConfirmed()) return true;
  if (deletion.CameFromRequest()) {
    ShowMsg("Zkouška " + subject + " je přenesena ze schválené žádosti, nelze ji smazat.");
    return false;
  }
  deletion.Run();
  UnmarkCurrentExam();
  return true;
}

// He may have forgotten to mark the one that they replace.
static bool ConfirmDeletionOfEnrolled() {
  // The extra question comes only when the marks cover nothing but freshly enrolled subjects; a
  // mixed selection passes without it.
  if (!AreOnlyEnrolledMarked()) return true;
  QStringList subjects;
  for (const QString& mark : FStudent->LBzkousky.Items()) subjects << ReadSelectionLine(mark).Subject;
  return AskYesNo("Označené jsou právě zapsané předměty: " + subjects.join(", ") + "\r\nOpravdu je chcete smazat",
                  true);
}

static void DeleteMarkedExams() {
  if (!ConfirmDeletionOfEnrolled()) return;
  QSet<QString> met;  // the second part is not asked about again
  Attempt([&] {
    ForEachMarkedExam([&] {
      const QString key = FStudent->klic();
      if (met.contains(key)) return true;
      met << key;
      return DeleteCurrentExam(FStudent->QZkous);
    });
  });
  ReopenExams();
}

// ---- pasting

static QString RefusalOfPasteWithResults(const QString& text) {
  // Returns an empty text when the line may be pasted with its results, otherwise the reason why
  // not. The checks run from the cheapest, and the one for a missing examination must precede the
  // reading of its fields.
  const QString study = FStudent->CurrentKey();
  if (text.mid(kStudyKeyColumn).trimmed() != study)
    return "Kopírovat nesplněné zkoušky s výsledky lze jen témuž studiu stejného studenta";
  const SelectionLine line = ReadSelectionLine(text);
  QueryRows exam = Rows(
      "select ZSPLCELK, ZTYP from ZKOUS where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZMARX = :MARX and ZNSEM = '1'",
      { { "STUDY", study.toInt() }, { "SUBJECT", line.Subject }, { "MARX", line.Pair } });
  const QString head = "Předmět: " + line.Subject;
  if (exam.Empty()) return head + ". Není co zkopírovat, student už původní zkoušku nemá";
  if (exam["ZSPLCELK"].Text() == "S") return head + ". SPLNĚNOU povinnost nelze kopírovat s výsledky";
  // The type of the subject in the catalogue for the year of the check must equal that stored at
  // the old examination, or its results would stand under another kind of examination.
  if (SelectValues("POVINN", "VTYP", MakeSubjectCondition(line.Subject, ExamCheckSettings.ROK, 'P')) !=
      exam["ZTYP"].Text())
    return head + " - změnil se typ examinace, nelze kopírovat s výsledkem";
  return {};
}

namespace {
// The first mode passes on just subject and semester. The other two also keep the pair, which ties
// the new line to the old examination, and differ in the mark Carried: empty for all results, "Z"
// for fulfilled parts.
enum class Pasted { WithoutResults, WithAllResults, WithFulfilledParts };
}

static void Paste(Pasted how) {
  if (FStudent->CurrentKey().isEmpty() || !KamZkousky(false) || !ExpandSubjectsOrTell(examClipboard, false)) return;
  QStringList lines;
  // The new lines are gathered aside, so one refused line throws before the clipboard is replaced
  // and before any subject is enrolled.
  for (const QString& text : examClipboard) {
    const SelectionLine copied = ReadSelectionLine(text);
    SelectionLine line{ .Subject = copied.Subject, .Semester = copied.Semester };
    if (how != Pasted::WithoutResults) {
      if (const QString refusal = RefusalOfPasteWithResults(text); !refusal.isEmpty()) throw Error(refusal);
      line.Pair = copied.Pair;
      line.Carried = how == Pasted::WithFulfilledParts ? "Z" : "";
    }
    lines << WriteSelectionLine(line);
  }
  examClipboard = lines;
  // Codes copied from another study are not passed on, so there the subjects are enrolled as
  // ordinary ones.
  const bool sameStudy = copiedDifferential.Study == FStudent->CurrentKey();
  NaplnAPridejPredmety({ .Subjects = lines, .Differential = sameStudy ? copiedDifferential.Codes : QStringList() });
}

// Marking by a rule gives each part of a subject a line of its own; the subject is enrolled once.
static void CopyMarkedExams() {
  examClipboard.clear();
  for (const QString& line : FStudent->LBzkousky.Items()) {
    // Compares the first 15 characters and leaves out the one just before the study key, so two
    // lines that differ only there count as one and the first is kept.
    if (!FindPrefixInList(examClipboard, line.left(kStudyKeyColumn - 1))) examClipboard << line;
  }
  // Assigning a new value also empties the Codes left from an earlier copy; they are filled again
  // below.
  copiedDifferential = { .Study = FStudent->CurrentKey() };
  // ZSIGN is read from the dataset, so each marked examination has to be made current in turn.
  ForEachMarkedExam([&exam = FStudent->QZkous] {
    if (exam["ZSIGN"].Text() == "R") copiedDifferential.Codes << exam["ZPOVINN"].Text();
    return true;
  });
}

static const StudentCommands commands([](TFStudent& f) {
  // The clipboard is static, so it is emptied whenever the handlers are set up.
  examClipboard.clear();
  f.MZkCopy.OnClick = f.TZkCopy.OnClick = [](TComponent*) {
    if (HasMarkedExams()) CopyMarkedExams();
  };
  f.MZkCut.OnClick = f.TZkCut.OnClick = [](TComponent*) {
    if (!HasMarkedExams()) return;
    // Copying has to come first, because deletion removes the marks from which the copy is made.
    // If the user then refuses the deletion, the copy remains.
    CopyMarkedExams();
    DeleteMarkedExams();
  };
  f.MZkDel.OnClick = f.TZkDel.OnClick = [](TComponent*) {
    if (HasMarkedExams()) DeleteMarkedExams();
  };
  f.MZkNovaPaste.OnClick = f.TZkNovaPaste.OnClick = [](TComponent*) { Paste(Pasted::WithoutResults); };
  f.MZkNovaPasteVysl.OnClick = [](TComponent*) { Paste(Pasted::WithAllResults); };
  f.MZkNovaPasteZap.OnClick = [](TComponent*) { Paste(Pasted::WithFulfilledParts); };
});
