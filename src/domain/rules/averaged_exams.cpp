// Which examinations count in an average and how much each adds, and the counts of a study's examinations.
#include "database/routines/study_averages.h"
#include "domain/rules/study_averages.h"
#include "platform/data/query.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Without the parts of the state examination.
static constexpr int partKinds[] = { 2, 3, 5, 14, 42, 142, 143, 144, 145 };

// The same four types are spelled out in SQL in AddExamTypeConditions; the two lists have to
// agree.
static bool IsStateExamPart(QChar type) { return QStringLiteral("1DIM").contains(type); }

// At these faculties a failed examination counts in the old kinds of averages, too.
static bool CountsFailures(const QString& faculty) {
  const OrganisationSettings& codes = Settings();
  for (const QString& code :
       { codes.OrgFac05, codes.OrgFac06, codes.OrgFac09, codes.OrgFac11, codes.OrgFac14, codes.OrgFac16 }) {
    if (SameCode(code, faculty)) return true;
  }
  return false;
}

bool IsCountedGrade(QChar result, const QString& faculty, bool codedKind) {
  // The sets differ in the failing grades 4 and F alone: they count for coded kinds, and for the
  // old kinds only at the faculties of CountsFailures.
  return !result.isNull() && QString(codedKind || CountsFailures(faculty) ? "1234ABCDEF" : "123ABCDE").contains(result);
}

bool ExamCountsForAverage(int kind, QChar type, QChar secondSign) {
  if (kind == 0 || type == 'H') return false;
  if (kind == 7) return type != 'F';
  // At InstallationB kind 13 drops the parts of the state examination and whatever has 2 as its
  // second sign; elsewhere it takes every type but H.
  if (kind == 13) return !AtInstallation(Settings().InstallationB) || (!IsStateExamPart(type) && secondSign != '2');
  const bool withoutParts = kind == 2 || kind == 3 || kind == 5 || kind == 14 || kind == 42;
  return !withoutParts || !IsStateExamPart(type);
}

// Grades are added as hundredths, so Sum / Count is a hundred times the average. Kind 143, weight
// 5, a grade converted to 2.0 at the third attempt: 5 * 200 = 1000 with count 5, then two failures
// add 5 * 2 * 400 = 4000 with count 10, which makes 5000 / 15.
void AddExamToAverage(const AveragedExam& exam, const QString& faculty, AverageParts& parts) {
  // 1.1 * 100 is a little less than 110.
  const int grade = int(GetFacultyParams(faculty).pmZkPrepocetStip[exam.Result] * 100 + 0.001);
  // A result without a positive conversion value must not raise the count either, or it would
  // improve the average.
  if (grade <= 0) return;
  // digitValue is -1 for a character that is no digit, so an attempt left blank means no failures.
  const int failed = std::max(0, exam.Attempt.digitValue() - 1);
  const bool weighted = exam.Kind == 14 || exam.Kind == 143 || exam.Kind == 144;
  const int weight = weighted ? exam.Weight : 1;
  // Kind 144 blends the failures into one grade and keeps the count at one weight: a 1.0 at the
  // second attempt gives (400 + 100) / 2 = 250. The division is in integers and drops the
  // remainder.
  parts.Sum += weight * (exam.Kind == 144 ? (failed * 400 + grade) / (failed + 1) : grade);
  parts.Count += weight;
  const bool countsFailed = exam.Kind == 5 || exam.Kind == 41 || exam.Kind == 42 || exam.Kind == 143;
  if (!countsFailed || exam.UseAttempts) return;
  parts.Sum += weight * failed * 400;
  parts.Count += weight * failed;
}

// These two differ only at exact halves: 2.5 becomes 3 here and 2 below, -2.5 becomes -3 and -2.
// The one below follows the current floating-point rounding mode, which is to even by default.
int RoundHalfAway(double value) { return int(value < 0 ? -std::floor(-value + 0.5) : std::floor(value + 0.5)); }
int RoundHalfEven(double value) { return int(std::nearbyint(value)); }

QString GradeListWithValue(double value, const QString& faculty) {
  QStringList grades;
  // Runs through the character codes, so those between the digits and the letters are looked up as
  // well.
  for (char grade = '1'; grade <= 'F'; ++grade) {
    if (GetFacultyParams(faculty).pmZkPrepocetStip[grade] == value) grades << QString("'%1'").arg(grade);
  }
  // An empty "in ()" is no valid SQL, so a condition that is never true stands in for it.
  return grades.isEmpty() ? "(1 = 0)" : "(ZVYSL in (" + grades.join(',') + "))";
}

// Every piece begins with "and", so the where clause must have been opened before, as
// AddExamsOfStudy does.
void AddExamTypeConditions(const QString& faculty, int code, QStringList& sql) {
  const QString parts = "ZTYP in ('1', 'D', 'I', 'M')";
  if (std::find(std::begin(partKinds), std::end(partKinds), code) != std::end(partKinds) || code == 13)
    sql << "and not (" + parts + ")";
  if (code == 7) sql << "and not (ZTYP = 'F')";
  if (code == 13) sql << "and (ZSIGNR <> '2' or ZSIGNR is null)";
  if (code >= 101 && code <= 104) sql << "and " + parts;
  if (code == 102) {
    // The bound is the first day of a month: in mid-May with pmMesiceSZ at 6 it is 1 November of
    // the year before, and that day itself is no longer included.
    const QDate month = Clock().date().addMonths(-GetFacultyParams(faculty).pmMesiceSZ);
    sql << "and ZDZAPIS < '" + month.toString("01.MM.yyyy") + "'";
  }
  if (code == 103) sql << "and (" + GradeListWithValue(3, faculty) + " or ZVT > '1')";
  if (code == 104) sql << "and ZSPLSEM = 'U'";
  sql << "and not (ZTYP = 'H')";
}

// The study and the period; more conditions may follow.
static void AddExamsOfStudy(const ExamCountQuery& exams, Query& query) {
  query.Sql << "from ZKOUS where ZIDENT = :STUDY";
  query.Params["STUDY"].Value = exams.Study;
  if (exams.Period == 0) return;
  // One parameter serves two columns: up to 20 the number is compared with ZROC, above that with
  // ZSKR. Zero has left before, for the whole study.
  query.Sql << (exams.Period <= 20 ? "and ZROC = :PERIOD" : "and ZSKR = :PERIOD");
  query.Params["PERIOD"].Value = QString::number(exams.Period);
}

static QString NotTakenOver() { return "and not " + GradeTakenOver(); }

int CountExamRecords(const ExamCountQuery& exams) {
  if (exams.Code == 0) return 0;
  Query query;
  query.Sql << "select count(*)";
  AddExamsOfStudy(exams, query);
  if (exams.Code >= 300) query.Sql << NotTakenOver();
  if (exams.Code == 99) {
    query.Sql << "and ZSPLSEM = 'U'";
  } else if (exams.Code == 403) {
    // Code 103 brings its own test for the value 3, joined by "or" with ZVT. Adding the grade
    // condition of the branch below would lose the rows that qualify by ZVT alone.
    AddExamTypeConditions(exams.Faculty, 103, query.Sql);
  } else if (exams.Code >= 300) {
    query.Sql << "and " + GradeListWithValue(3, exams.Faculty);
    // From 300 on the code is a lower one plus 300: 305 counts the examinations of code 5 with a
    // grade worth 3 that were not taken over.
    AddExamTypeConditions(exams.Faculty, exams.Code - 300, query.Sql);
  } else {
    // Code 104 asks for ZSPLSEM = 'U' itself; both conditions together would match nothing.
    if (exams.Code != 104) query.Sql << "and ZSPLSEM = 'N'";
    AddExamTypeConditions(exams.Faculty, exams.Code, query.Sql);
  }
  query.Open();
  return query.Fields()[0]->AsInt();
}

int CountRepeatedAttempts(const ExamCountQuery& exams) {
  if (exams.Code == 0) return 0;
  Query query;
  // Each row adds the attempts before its last one: ZPOKUS of 2 and 3 give 1 + 2 = 3.
  query.Sql << "select sum(to_number(ZPOKUS) - 1)";
  AddExamsOfStudy(exams, query);
  query.Sql << NotTakenOver()
            << "and ZPOKUS > '1' and (ZVYSL in ('1', '2', '3', 'A', 'B', 'C', 'D', 'E') or (ZVYSL = 'P'"
               " and substr(ZTYP, to_number(ZNSEM), 1) = 'L'))";
  AddExamTypeConditions(exams.Faculty, exams.Code, query.Sql);
  query.Open();
  return query.Fields()[0]->AsInt();
}
