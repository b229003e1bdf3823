// One run of "Generování zkoušek": gathers the subjects of each study from the chosen source and enrols them. The
// window of that name walks the list; what goes wrong is collected for it as lines.
#pragma once
#include "programs/student/exams/block_subjects.h"
#include "programs/student/exams/exam_records.h"

class Dataset;

enum class GenerationMode {  // in the order of the window's choice
  GivenSubjects,
  Blocks,
  BlocksShown,
  BlocksOnlyChecked,
  WebEnrolment,
  UnfulfilledWithResults,
  UnfulfilledOfGroups,
  UnfulfilledWithoutResults,
  BlocksIntoPreEnrolment,
  SubjectsOfFile,
  ResultsOfFile,
  StateExamParts,
  CompulsoryOfKind,
  CompulsoryOfPlan
};

struct GenerationOptions {
  GenerationMode Mode = GenerationMode::Blocks;
  int Year = 0;
  bool AlsoMovedIntoLastYear = false;  // copies of unfulfilled subjects
  bool OnlyClosedFaculties = false;    // of the enrolment on the web: those where the student can change it no more
  QChar WebSubjects = 'X';             // see PreEnrolmentQuery::Attribute5
  QChar CompulsoryKind = 'X';          // see CompulsorySubjectsQuery::Kind
  int PlanSemester = 0;                // 0 = both
};

struct StudyOutcome {
  QString Label = {};         // what was worked on
  QStringList Problems = {};  // in a few words each
  SemesterCounts Counts = {};
  bool Blocked = false;    // nothing could be generated for it
  bool Interrupt = false;  // the run must not go on
  bool WantsTimetable = false;
};

class ExamGeneration {
 public:
  ExamGeneration(const GenerationOptions& options, QStringList& errors);
  // Both may ask the user, so they run outside a transaction, and both throw what fails.
  StudyOutcome Begin();
  StudyOutcome Take(Dataset& listed);  // Abort: the user has given up before the study was touched

 private:
  enum Severity { Reported, Blocking };
  bool Is(std::initializer_list<GenerationMode> modes) const;
  void Report(const QString& text, const QString& detail = {}, Severity severity = Reported);
  void Heading();
  QString Of(const char* column) const;
  std::optional<QString> YearOfStudyInTarget();
  QString YearOfStudyBesideFile();  // where that names none
  void GatherSubjects(const QString& yearOfStudy);
  void UseLoaded(QStringList selection);
  void ReportChangedSemesters(const QStringList& selection);
  QStringList PreEnrolledSubjects();
  QStringList UnfulfilledSubjects();
  QStringList PartsOfStateExam();
  void ChooseGroupsOfPlan();
  bool ConfirmOtherSubjects(QStringList findings);
  void UseBlocks(const BlockKey& key);
  void ReportLacking(const QString& yearOfStudy);
  void ReportPassedSince();
  void ListBlock(const QStringList& selection);
  bool Pick(QStringList& selection, const QString& faculty);
  bool PrepareRowsForStudent(const QStringList& selection, bool usualSemester, bool withHeading);
  void Write(const QString& yearOfStudy);
  void CountRows();
  bool IsAwayIn(int semester) const;
  bool ComesTooLateForWinter() const;
  QString RemoveTakenInOtherSemester(EnrolmentLines& rows) const;
  EnrolmentLines RowsToTake();
  GeneratedExams WritePreEnrolment(const EnrolmentLines& rows);

  const GenerationOptions options_;
  QStringList& errors_;
  const CatalogueReader catalogue_{ &errors_ };
  QDateTime stamp_;
  int keptSemester_ = kAskSemester;

  // Consecutive studies with the same block key or plan share these.
  std::optional<BlockKey> blockKey_;
  QString plan_;
  QSet<QString> confirmed_;  // findings on blocks
  DeletedSubjects deleted_;
  QStringList groupSubjects_;
  QSet<QString> differential_;  // subjects that the student enrols again
  EnrolmentLines rows_;
  bool go_ = true;  // the rows may be written

  // Of the study that is being worked on.
  Dataset* study_ = nullptr;
  QList<std::pair<QDate, QDate>> plannedInterruptions_;
  QString studyText_, faculty_;
  bool headed_ = false;
  StudyOutcome outcome_;
};
