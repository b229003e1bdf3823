/*
 * Turns subject codes into examination rows of the current study. The commands gather codes from
 * the user, the enrolment in advance, a block or the plan, and the block ways thin them out before
 * an Enrolment takes over. It prepares lines, checks them and asks the user about the findings in
 * a loop, then writes rows in one transaction while the examinations dataset is held. Study,
 * faculty and year are not passed along but read from FStudent, the rights and ExamCheckSettings,
 * so a command runs only after KamZkousky(false) has succeeded.
 */
#include "programs/student/exams/new_exams.h"

#include "common/sql/log_lines.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/enrolment_check.h"
#include "domain/checks/error_lines_window.h"
#include "domain/rules/study_codes.h"
#include "domain/subjects/foreign_subject.h"
#include "domain/subjects/plan_blocks.h"
#include "domain/subjects/subject_picker.h"
#include "programs/student/checks/check_commands.h"
#include "programs/student/exams/block_subjects.h"
#include "programs/student/exams/exam_marks.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_records.h"
#include "programs/student/exams/lacking_subjects.h"
#include "programs/student/exams/missed_semesters.h"
#include "programs/student/exams/subject_code_dialogs.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

static Dataset& Study() { return FStudent->QStud1; }
// The picker, the preparation and the check all take the faculty from here, so they agree on it
// when the clerk works for the student's second faculty.
static QString EnrollingFaculty() { return CurrentRights.akRef2 ? StudyFaculty2 : StudyFaculty; }

// The list is changed in place and what comes back is the text of the codes not found. The message
// does not stop anything by itself: the callers here ignore the result and go on with the codes
// that are left.
bool ExpandSubjectsOrTell(QStringList& subjects, bool expandGroups) {
  const QString unknown =
      ExpandAndValidateSubjects(subjects, { .Year = ExamCheckSettings.ROK, .ExpandSmallGroups = expandGroups });
  if (!unknown.isEmpty()) ShowMsg("Nenalezeny předměty: " + unknown);
  return unknown.isEmpty();
}

// False: the user gave up, or no subject is left.
static bool LetUserChoose(QStringList& subjects, const QStringList& problems) {
  const CodesAnswer answer = EditSubjectCodes(subjects, problems);
  if (answer == CodesAnswer::Cancelled) return false;
  // A plan chosen in the settings goes before the plan of the study. Foreign subjects can be
  // maintained only with both rights to ZKOUS and a filled RoleReferent, and a clerk of the second
  // faculty cannot switch to another one.
  const SubjectChoice choice{ .Year = ExamCheckSettings.ROK,
                              .Plan =
                                  ExamCheckSettings.KPlan.isEmpty() ? Study()["SPLAN"].Text() : ExamCheckSettings.KPlan,
                              .AllowForeignMaintenance = CurrentRights.MayInsert(tbZKOUS) &&
                                                         CurrentRights.MayWrite(tbZKOUS) && !RoleReferent.isEmpty(),
                              .ForeignFilterEnabled = true,
                              .FacultyChoice = !CurrentRights.akRef2,
                              .Faculty = EnrollingFaculty() };
  // Leaving the picker gives up the whole choice, including codes that were typed before it.
  if (answer == CodesAnswer::PickMore && !ChooseSubjects(subjects, choice)) return false;
  // Expanding comes after editing and picking, so that codes from both pass the same validation.
  // It can empty the list, which is why emptiness is tested last.
  ExpandSubjectsOrTell(subjects);
  return !subjects.isEmpty();
}

void AppendExamRow(const QVariantMap& columns, QStringList& notes, const QString& recognitionNote) {
  TFStudent& f = *FStudent;
  f.ZkPovolZapis();
  f.ExamAppendAllowed = true;
  // Runs also when PostExam throws: the permission to append ends, a row that was not posted is
  // cancelled, and the tab gets its usual write mode back.
  const auto protect = qScopeGuard([&f] {
    f.ExamAppendAllowed = false;
    f.QZkous.Cancel();
    f.ZkNastavZapis();
  });
  f.QZkous.Insert();
  for (const auto& [name, value] : columns.asKeyValueRange()) f.QZkous[name].Set(value);
  // Set for each row, also to an empty text, so that the note of one row cannot stay behind for
  // the next.
  f.PendingRecognitionNote = recognitionNote;
  PostExam(f.QZkous, notes);
}

namespace {

// Serves one request. Decide comes first, Create only after it has returned true, and Report in
// either case, because it passes on what the last check found.
class Enrolment {  // of the current study
 public:
  explicit Enrolment(const NewExams& request) : request_(request) {}
  bool Decide();
  bool Create();
  void Report(bool created) const;

 private:
  void Prepare(const QStringList& subjects);
  void Check();
  QStringList CreateExamRows(QStringList& notes);
  QString TakeRecognitionNote(const QString& subject);

  // Only a reference: the request has to outlive this object. A temporary given to
  // NaplnAPridejPredmety does, as it lasts until that call returns.
  const NewExams& request_;
  const ExamEnrolment common_{ .Study = Study()["SIDENT"].AsInt(),
                               .Year = ExamCheckSettings.ROK,
                               .YearOfStudy = QString::number(ExamCheckSettings.Rocnik),
                               .CreditStudy = Study()["SKREDITNI"].AsFlag() };
  PreparedSubjects prepared_;
  // The working copy of prepared_.Lines that the check goes through and from which rows are made.
  EnrolmentLines accepted_;
  // Used up while rows are created, see TakeRecognitionNote.
  std::vector<ImprovedSubject> improved_;
  QStringList errors_, remarks_;
  // Once set it stays set, also when the user corrects the codes afterwards: the corrected list is
  // again checked with rejection of what has errors.
  bool faultlessOnly_ = false;
};

void Enrolment::Prepare(const QStringList& subjects) {
  prepared_ = PrepareSubjectsForEnrolment({ .Selection = subjects,
                                            .Year = common_.Year,
                                            .Faculty = EnrollingFaculty(),
                                            .KeptSemester = request_.KeptSemester });
}

// Each round starts from all prepared lines again, so a line that an earlier round left out gets
// another chance under the present settings.
void Enrolment::Check() {
  accepted_ = prepared_.Lines;
  // Restore and RejectAll are two sides of one flag: the first round has Restore on and RejectAll
  // off, and the answer WithoutErrors swaps them. The ECTS check needs a credit study and a
  // request that counts credits.
  const EnrolmentFindings findings = CheckEnrolment({ .Study = common_.Study,
                                                      .Faculty = EnrollingFaculty(),
                                                      .Plan = Study()["SPLAN"].Text(),
                                                      .StudyKind = Study()["SDRUH"].AsLetter(),
                                                      .Year = common_.Year,
                                                      .YearOfStudy = ExamCheckSettings.Rocnik,
                                                      .CreditCheck = common_.CreditStudy,
                                                      .EctsCheck = common_.CreditStudy && !request_.WithoutCredits,
                                                      .CapacityCheck = true,
                                                      .MayImprove = true,
                                                      .Restore = !faultlessOnly_,
                                                      .RejectAll = faultlessOnly_ },
                                                    accepted_);
  errors_ = findings.Errors.Czech;
  improved_ = findings.Improved;
  // Errors and improvements are replaced as a whole, but remarks are appended, so without this
  // each round would repeat those of the round before.
  remarks_.clear();
  // These were found by Prepare, not by the check, so the remark returns in each round until the
  // codes are prepared anew.
  if (!prepared_.OfOtherFaculties.isEmpty()) {
    remarks_ << "Smíte zapisovat jen předměty z druhé fakulty studenta. Vyřazuji předměty:"
             << prepared_.OfOtherFaculties << QString();
  }
  remarks_ << findings.Notes.Czech;
}

// Works on its own copy of the codes, as corrections must not reach the caller's request. Example:
// the first check finds one error and the user answers WithoutErrors; the second check rejects
// what is faulty, and if it reports neither errors nor remarks, the loop ends with true and the
// remaining lines are enrolled. Remarks alone are enough to ask again.
bool Enrolment::Decide() {
  QStringList subjects = request_.Subjects;
  Prepare(subjects);
  for (Check(); !errors_.isEmpty() || !remarks_.isEmpty(); Check()) {
    switch (AskEnrolWithErrors({ errors_, remarks_, !faultlessOnly_ && !errors_.isEmpty() })) {
      case EnrolmentAnswer::WithErrors:
        // The accepted errors are logged before any row exists, and the enrolment goes on only if
        // the logging succeeds.
        return WriteLogLines(errors_, "ZKOUS", common_.Study);
      case EnrolmentAnswer::WithoutErrors:
        faultlessOnly_ = true;
        break;
      case EnrolmentAnswer::Correct:
        if (!LetUserChoose(subjects, errors_)) return false;
        // Needed only here, where the codes have changed. After WithoutErrors the same prepared
        // lines are checked again.
        Prepare(subjects);
        break;
      case EnrolmentAnswer::None:
        return false;
    }
  }
  return true;
}

// Hands out each note once by erasing its entry. Of a subject with two parts, the row of part 1
// gets the note and the row of part 2 an empty one.
QString Enrolment::TakeRecognitionNote(const QString& subject) {
  const auto found = std::ranges::find(improved_, subject, &ImprovedSubject::Code);
  if (found == improved_.end()) return {};
  const QString note = found->Passed;
  improved_.erase(found);
  return note;
}

// Returns the lines that mark the new examinations.
QStringList Enrolment::CreateExamRows(QStringList& notes) {
  TFStudent& f = *FStudent;
  QStringList marks;
  // Covers everything from the numbering to the marking of the enrolment in advance. An error on
  // the way leaves before Commit, so neither the rows nor that marking are kept.
  DbTransaction together;
  int number = NextExamPairNumber(common_.Study);
  // The dialogs may have stood open for long, so the lines are compared with the present
  // enrolments just before writing. What comes back is shown to the user with the other notes.
  notes << DropEnrolledMeanwhile(common_, accepted_);
  for (EnrolmentLine& line : accepted_) {
    line.Differential = request_.WithoutCredits || request_.Differential.contains(line.Subject.Code);
    // Raised per subject, not per row, so that ZMARX ties the parts together: if a subject of two
    // parts has 8 in both rows, the next subject has 9.
    ++number;
    for (int part = 1; part <= PartsOf(line); ++part) {
      QVariantMap columns = NewExamColumns(common_, line, part);
      columns["ZMARX"] = PairNumberText(number);
      // For faculties outside this setting the column is not set at all, rather than set to an
      // empty value.
      if (!Settings().EnrolmentTextFaculties.Contains(CurrentFaculty)) columns.remove("ZCISPR");
      AppendExamRow(columns, notes, TakeRecognitionNote(line.Subject.Code));
    }
    // One mark for each subject, taken after its last part has been added.
    marks << f.klic() + f.PopisPredmetu();
  }
  // The user has dealt with the subjects that he left out, too.
  MarkPreEnrolmentTransferred(common_, faultlessOnly_ ? prepared_.Lines : accepted_);
  together.Commit();
  return marks;
}

// An error is turned into a message here and does not reach the caller. The query is reopened
// after success and failure alike, so the tab shows what the database holds.
bool Enrolment::Create() {
  TFStudent& f = *FStudent;
  QStringList marks, notes;
  bool created = true;
  {
    // Ends with the inner block, so the dataset is free again before the message window opens.
    const Dataset::Hold hold(f.QZkous);
    try {
      marks = CreateExamRows(notes);
    } catch (const Error& error) {
      // Replaces the notes collected so far, since they speak of rows that were not kept. As the
      // exception came before the assignment, marks is still empty and nothing gets marked.
      notes = QStringList(error.Text.startsWith("Chyba") ? error.Text : "Chyba: " + error.Text);
      created = false;
    }
    MarkEnrolledExams(marks);
    OpenExamsQuery();
  }
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
  return created;
}

// The codes are passed on only after success, the findings also after a refusal. Both lists are
// appended to, not cleared. If the user declined in ConfirmAfterEnd, no check has run and there is
// nothing to pass on.
void Enrolment::Report(bool created) const {
  if (request_.Written && created) {
    for (const EnrolmentLine& line : accepted_) *request_.Written << line.Subject.Code;
  }
  if (!request_.Findings) return;
  if (!errors_.isEmpty()) *request_.Findings << "Chyby:" << errors_;
  if (!remarks_.isEmpty()) *request_.Findings << "Komentare:" << remarks_;
}

}  // namespace

// For a study that ended in 2021, the year 2021 or an earlier one passes without a question, while
// 2022 has to be confirmed. A study that has not ended is not asked about.
bool ConfirmAfterEnd() {
  const int last = Study()["SSKR"].AsInt();
  return !IsEnded(Study()["SSTAV"].AsLetter()) || ExamCheckSettings.ROK <= last ||
         AskYesNo(QString("Studium skončilo v akad. roce %1.\r\nOpravdu chcete zadat předměty do roku %2")
                      .arg(last)
                      .arg(ExamCheckSettings.ROK),
                  true);
}

// A pending edit must be posted first, since the dataset is about to be held and given new rows.
bool NaplnAPridejPredmety(const NewExams& exams) {
  if (exams.Subjects.isEmpty() || !PostPendingExamEdit()) return false;
  SynchronizeDetailDataset(FStudent->QZkous, "ZIDENT");
  Enrolment enrolment(exams);
  // The order matters: a refusal in one step skips the later ones, so no check runs for a year
  // that the user did not mean.
  const bool created = ConfirmAfterEnd() && enrolment.Decide() && enrolment.Create();
  enrolment.Report(created);
  return created;
}

void PridejZkouskyZeSeznamu(QStringList subjects, const QStringList& remarks, bool withoutCredits) {
  if (LetUserChoose(subjects, remarks))
    NaplnAPridejPredmety({ .Subjects = subjects, .WithoutCredits = withoutCredits });
}

// ---- the commands

static QStringList RemarksOnWebEnrolment(const QDateTime& latest) {
  const QVariantMap key{ { "STUDY", Study()["SIDENT"].Value() }, { "SKR", QString::number(ExamCheckSettings.ROK) } };
  // Undated checks sort last, so the first row is the newest dated one if there is any.
  QueryRows check = Rows(R"(
    select PKSTAV, PKDTKONTROLA from PZAPISK
     where PKSIDENT = :STUDY and PKTYP = 'Z' and PKSKR = :SKR
     order by PKDTKONTROLA desc nulls last)",
                         key);
  // A check older than the enrolment in advance did not see its last state and counts as none:
  // checked at 10:00, changed at 12:00 gives 'N'.
  const QChar state = !check.Empty() && check["PKDTKONTROLA"].AsDate() >= latest ? check["PKSTAV"].AsLetter() : 'N';
  if (state == 'K') return {};
  if (state == 'E') return { "Kontrola našla CHYBY v zápisu po webu" };
  if (state == 'Z') return { "Student požádal o kontrolu, kontrola se neprovedla" };
  return { "STUDENT NEZKONTROLOVAL ZÁPIS PO WEBU" };
}

static void EnrolPreEnrolled() {
  QStringList subjects;
  const QDateTime latest = LoadPreEnrolment({ .Study = Study()["SIDENT"].AsInt(),
                                              .Faculty = EnrollingFaculty(),
                                              .Year = ExamCheckSettings.ROK,
                                              .RequestsOnly = ExamCheckSettings.ZadostiWQZ },
                                            subjects);
  // The state of the web check is looked up only where there is something to enrol and the faculty
  // uses such checks. The editor opens even for an empty list, so that codes can be typed.
  const bool checked = !subjects.isEmpty() && Settings().WebEnrolmentCheckFaculties.Contains(EnrollingFaculty());
  if (LetUserChoose(subjects, checked ? RemarksOnWebEnrolment(latest) : QStringList()))
    NaplnAPridejPredmety({ .Subjects = subjects, .Differential = DifferencesToRepeat(Study()["SIDENT"].AsInt()) });
}

static void EnrolNewForeignSubject() {
  const QString code =
      EditForeignSubject({ .IsNew = true, .Plan = Study()["SPLAN"].Text(), .Year = ExamCheckSettings.ROK });
  if (!code.isEmpty()) PridejZkouskyZeSeznamu({ code });
}

// Whoever repeats a year has passed some of its subjects, perhaps under their former codes.
static void DropPassedOtherwise(QStringList& subjects) {
  CatalogueReader catalogue;
  // Only subjects that the catalogue knows and that cannot be repeated. Unknown and repeatable
  // ones are not asked about and so stay in the list.
  QStringList once;
  for (const QString& line : subjects) {
    const CatalogueSubject* subject = catalogue.Subject(ReadSelectionLine(line).Subject, ExamCheckSettings.ROK);
    if (subject && !subject->Repeatable) once << subject->Code;
  }
  const auto drop = [&](const QString& why, const QStringList& codes) {
    // Compared by the code read out of the selection line, because the line as a whole need not
    // equal it.
    subjects.removeIf([&](const QString& line) { return codes.contains(ReadSelectionLine(line).Subject); });
    if (!codes.isEmpty()) ShowMsg("Vyřazeno, " + why + ": " + codes.join(", "));
  };
  const int study = Study()["SIDENT"].AsInt();
  drop("splněno záměnným předmětem", PassedOtherwise(study, { Study()["SPLAN"].Text(), ExamCheckSettings.ROK }, once));
  drop("splněno, čeká na rekvizitu", PassedBeforeRequisite(study, once));
}

// Whoever begins or comes back in February: the winter's subjects would only take away one of his enrolments.
static void DropMissedSemesters(QStringList& subjects) {
  CatalogueReader catalogue;
  QStringList missed;
  // A bachelor's study begun on 15 February 2024, in the year 2023: the winter's core ends on 10
  // January 2024, before the beginning, so semester 1 is missed. Semester 2 ends on 30 June and is
  // missed only through interruptions.
  for (const int semester : { 1, 2 }) {
    if (!HasMissed(Study()["SIDENT"].AsInt(), ExamCheckSettings.ROK, semester)) continue;
    subjects.removeIf([&](const QString& line) {
      const CatalogueSubject* subject = catalogue.Subject(ReadSelectionLine(line).Subject, ExamCheckSettings.ROK);
      // Only the semester in which a subject begins counts, so one that begins in a missed winter
      // goes even if it continues in the summer. Unknown codes stay.
      if (!subject || subject->FirstSemester != semester) return false;
      missed << subject->Code;
      return true;
    });
  }
  if (!missed.isEmpty()) ShowMsg("Vyřazeno, v jejich semestru nestuduje: " + missed.join(", "));
}

static void EnrolBlock(QStringList subjects) {
  static QMap<QStringList, int> keptSemesters;  // one block is of the winter, the next of the summer
  if (subjects.isEmpty()) {
    ShowMsg("Nenalezen žádný blok pro generování");
    return;
  }
  // Taken before the list is expanded and thinned out, so that the same block finds its answer
  // again for the next student. A new block starts with 0.
  int& keptSemester = keptSemesters[subjects];
  // Groups are expanded first, as the two steps after it judge single subjects. If they leave
  // none, NaplnAPridejPredmety returns at once.
  ExpandSubjectsOrTell(subjects);
  DropPassedOtherwise(subjects);
  DropMissedSemesters(subjects);
  NaplnAPridejPredmety({ .Subjects = subjects, .KeptSemester = &keptSemester });
}

static void EnrolChosenBlock() {
  if (QStringList subjects; ChoosePlanBlocks(subjects)) EnrolBlock(subjects);
}

static void EnrolBlockOfField() {
  const auto text = [](const char* column) { return FStudent->QStud1[column].Text(); };
  const QString yearOfStudy = QString::number(ExamCheckSettings.Rocnik);
  EnrolBlock(
      GetBlockSubjects({ text("SFAK"), text("SDRUH"), text("SFST"), yearOfStudy, text("SOBOR"), text("SSPEC") }));
}

// Asks for the plan of the study itself; the plan chosen in the settings serves only the picker.
static void EnrolFromPlan() {
  const QString yearOfStudy = QString::number(ExamCheckSettings.Rocnik);
  EnrolBlock(GetCompulsoryPlanSubjects({ Study()["SPLAN"].Text(), ExamCheckSettings.ROK, yearOfStudy }));
}

// Without a current study, or when KamZkousky(false) answers false, nothing happens. A plain
// function pointer is taken, so the lambdas given to it cannot capture anything.
static Event AfterSettings(void (*enrol)()) {
  return [enrol](TComponent*) {
    if (!FStudent->CurrentKey().isEmpty() && KamZkousky(false)) enrol();
  };
}

static const StudentCommands commands([](TFStudent& f) {
  f.MZkNovaPredm.OnClick = f.TZkNovaPredm.OnClick = AfterSettings([] { PridejZkouskyZeSeznamu({}); });
  f.MZkNovaRozdil.OnClick = f.TZkNovaRozdil.OnClick = AfterSettings([] { PridejZkouskyZeSeznamu({}, {}, true); });
  f.MZkNovaVolit.OnClick = f.TZkNovaVolit.OnClick = AfterSettings(EnrolPreEnrolled);
  f.MZkNovyCizi.OnClick = f.TZkNovyCizi.OnClick = AfterSettings(EnrolNewForeignSubject);
  f.MZkNovaUP.OnClick = f.TZkNovaUp.OnClick = AfterSettings(EnrolChosenBlock);
  f.MZkJednaNovaUP.OnClick = f.TZkJednaNovaUP.OnClick = AfterSettings(EnrolBlockOfField);
  f.MZkNovaPlan.OnClick = f.TZkNovaPlan.OnClick = AfterSettings(EnrolFromPlan);
});
