/*
 * Adds up a study's examinations in a FulfilmentCounters and turns the finished sums into a
 * one-letter code. The caller sets Year and Semester, passes the examinations one by one to
 * CountExamForFulfilment, and then calls one of the Derive functions, which read the sums without
 * changing them. The last two functions stand apart: one counts a record's rows in an agenda
 * table, the other thins out enrolment lines.
 */
#include "programs/student/record/fulfilment_rules.h"

#include "common/program_kind.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/fees/fee_context.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/valid_rows.h"
#include "domain/rules/credit_studies.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_codes.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// InstallationB forgives one subject of the winter semester and one of the first years.
static bool IsForgiven(const QString& faculty, Dataset& exam, int semester) {
  if (SameCode(Settings().PlainCountFacultyB, faculty)) return false;
  const QString subject = exam["ZPOVINN"].Text(), prefix = Settings().SummerSubjectPrefixB;
  // An empty prefix has to be ruled out, since startsWith is true for an empty string and would
  // forgive every subject.
  if (semester == 1) return !prefix.isEmpty() && subject.startsWith(prefix);
  return semester == 0 && SameCode(Settings().FirstYearsSubjectB, subject) && exam["ZROC"].Text() < "3";
}

void CountExamForFulfilment(Dataset& study, Dataset& exam, FulfilmentCounters& counters) {
  if (exam["ZSKR"].Text().toInt() != counters.Year) return;
  if (counters.Semester != 0 && exam["ZSEM"].Text().toInt() != counters.Semester) return;
  const QString faculty = study["SFAK"].Text(), kind = study["SDRUH"].Text();
  // ZNSEM picks the letter of ZTYP that applies; an empty or zero ZNSEM reads position 1.
  const QChar type = GetCharAt(exam["ZTYP"].Text(), std::max(1, exam["ZNSEM"].Text().toInt()));
  const QChar result = exam["ZVYSL"].AsLetter(), fulfilment = exam["ZSPLSEM"].AsLetter(),
              sign = exam["ZSIGNR"].AsLetter();
  if (!ExamCountsForAverage(GetPointsMode(faculty, kind, "S"), type, sign)) return;

  ++counters.Counted;
  if (fulfilment == 'N' && AtInstallation(Settings().InstallationB)) {
    counters.Unfulfilled += IsForgiven(faculty, exam, counters.Semester) ? 0 : 1;
    // A forgiven subject adds nothing to Unfulfilled, yet its sign '2' still sets SecondSign.
    counters.SecondSign = counters.SecondSign || sign == '2';
  } else if (fulfilment == 'N') {
    const bool doubled =
        SameCode(Settings().DoubledFailuresFaculty, faculty) && IsOneOf(type, "#*") && IsOneOf(result, "-=KN");
    counters.Unfulfilled += doubled ? 2 : 1;
  }
  if (!IsOneOf(type, "#*1BDIKMSX")) return;
  const bool graded = IsOneOf(result, "123ABCDESU") || (result == 'P' && IsOneOf(kind, "D"));
  // Fulfilment and result are weighed separately: type '#' with result 'B' and fulfilment 'N' adds
  // to Unfulfilled and to Passed alike.
  ++(IsOneOf(fulfilment, "SU") || (IsOneOf(type, "#*X") && graded) ? counters.Passed : counters.NotPassed);
}

// Without a counted examination Unfulfilled is 0 as well, which the rules below would read as "S".
static bool IsDecided(QChar kind, const FulfilmentCounters& counters) {
  return IsBachelorOrMaster(kind) && counters.Counted > 0;
}

QString DeriveFulfilmentByYearRules(const StudyInYear& study, const FulfilmentCounters& counters) {
  const int year = study.YearOfStudy, open = counters.Unfulfilled;
  const bool master = study.Kind == 'M';
  if (!IsDecided(study.Kind, counters) || year == 0) return {};
  if (open == 0) return "S";
  if (counters.Semester != 0) {
    // The first semester is judged more strictly than the year: a master's study in year 2 with
    // two open subjects gets "N" here, but "D" for the whole year.
    const bool few = ((year == 1 || year == 2 || year == 4) && open == 1) || (master && year == 3 && open <= 2);
    return counters.Semester == 1 && !counters.SecondSign && few ? "D" : "N";
  }
  if (IsOneOf(study.State, "OR") || study.IndividualPlan) return "N";
  if (year == 1 && open == 1) return "D";
  if (year == 2 && ((master && open < 3) || (study.Kind == 'B' && open == 1))) return "D";
  return year == 3 && master && open <= 3 ? "O" : "N";
}

QString DeriveFulfilmentAllPassed(QChar kind, const FulfilmentCounters& counters) {
  if (!IsDecided(kind, counters)) return {};
  return counters.Unfulfilled == 0 ? "S" : "N";
}

QString DeriveFulfilmentByFailures(QChar kind, const FulfilmentCounters& counters) {
  if (!IsDecided(kind, counters)) return {};
  // Unfulfilled is a weight, not a number of subjects: one doubled failure gives 2 and still "O",
  // two give 4 and "N".
  return counters.Unfulfilled == 0 ? "S" : counters.Unfulfilled <= 2 ? "O" : "N";
}

int CountAgendaRowsOfKey(tCo table, const RecordId& record) {
  Where where = MakeIdWhere(table, record);
  // The brackets keep an OR inside a filter from loosening the other conditions, and the line
  // break ends a trailing "--" comment before the closing bracket.
  for (const QString& filter : GetListConditions(table)) AddCondition(where, "(" + PrepareSql(filter) + "\n)");
  const QString name = TableNames[size_t(table)];
  if (const QString valid = OnlyValidRows(name, where.Text); !valid.isEmpty()) AddCondition(where, valid);
  if (table == tbPOPLATKY) {
    AddCondition(where, kStudyFeeTypes);
    if (WorksForOneFaculty())
      AddCondition(where, { "PIDENT in (select SIDENT from STUDIUM where SFAK = :OWN_FACULTY)",
                            { { "OWN_FACULTY", CurrentFaculty } } });
  }
  return Value("select count(*) from " + name + " where " + where.Text, where.Values).toInt();
}

QString RemoveUntaughtSubjects(EnrolmentLines& lines) {
  QString removed;
  for (const EnrolmentLine& line : lines) {
    if (line.Subject.Taught != 'V') removed += line.Subject.Code + " ";
  }
  // The codes are collected first because the lines are gone after this step; both steps must keep
  // the same test.
  std::erase_if(lines, [](const EnrolmentLine& line) { return line.Subject.Taught != 'V'; });
  return removed;
}
