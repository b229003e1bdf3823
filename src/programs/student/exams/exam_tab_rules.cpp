/*
 * Holds independent rules for the examinations of a study: which kind of obligation a subject has
 * in the plan, whether an examination counts as fulfilled, granting a further attempt, the overall
 * result and the check of English names. The kinds go into the shared PlanSubjectKinds, the others
 * answer directly or tell the user themselves. The overall result is built from sums over ZKOUS
 * that mark a missing grade by a large number.
 */
#include "programs/student/exams/exam_tab_rules.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/error_lines_window.h"
#include "domain/rules/credit_studies.h"
#include "domain/rules/study_averages.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// ---- subjects of the plan

void LoadPlanObligationKinds(const QString& plan) {
  // Cleared before anything can return, so that no plan or a failed query leaves an empty map and
  // not the kinds of the former plan.
  PlanSubjectKinds.clear();
  if (plan.isEmpty()) return;
  int year = ExamCheckSettings.KRok;
  if (year == 2009 && SameCode(Settings().OrgFac16, StudyFaculty)) year = 2010;
  Query subjects;
  subjects.SetSql("select P_POVINN, B_TYP_BLOKU from table(PCKG_STUD_PLAN.STUD_PLAN(:PLAN, :SKR)) order by P_POVINN");
  subjects.Params["PLAN"].Value = plan;
  subjects.Params["SKR"].Value = QString::number(year);
  if (!ExecQuery(subjects, { .Caption = "Chyba při zjišťování druhu povinností. " })) return;
  for (; !subjects.Eof(); subjects.Next()) {
    const QString subject = subjects["P_POVINN"].Text();
    // A subject that comes in several blocks keeps the kind of its first row.
    if (!PlanSubjectKinds.contains(subject)) PlanSubjectKinds[subject] = subjects["B_TYP_BLOKU"].AsLetter();
  }
}

// ---- attempts

QString ExamResultState(const ExamAttempts& exam) {
  // The latest attempt with a result decides. "4" in Result1 and "2" in Result2 give "S"; "4"
  // followed by "-" gives "N", as "-" and empty texts are passed over.
  for (const QString& result : { exam.Result3, exam.Result2, exam.Result1 }) {
    if (!result.isEmpty() && result != "-") return IsOneOf(result[0], "4FN") ? "N" : "S";
  }
  // Without any result the letter of the type for this part decides whether the state is "N" or
  // stays empty. An empty Part reads as 0 and is raised to 1.
  return IsOneOf(GetCharAt(exam.Types, std::max(1, exam.Part.toInt())), "#*BFKSX") ? "N" : "";
}

bool GrantNewAttempt(const ExtraAttempt& attempt) {
  if (!AskYesNo(QString("Skutečně nastavit nový pokus pro ") + (attempt.Credit ? "zápočet" : "zkoušku") + "?"))
    return false;
  // The part is not in the condition, so all rows with this ZMARX in the semester are changed. The
  // grid of results reads the same columns when it counts the allowed attempts.
  return UpdateRows("ZKOUS", attempt.Credit ? "ZREPAZ = '0'" : "ZREPAK = '0'",
                    { "ZIDENT = :STUDY and ZSKR = :SKR and ZSEM = :SEM and ZMARX = :MARX",
                      { { "STUDY", attempt.Study },
                        { "SKR", attempt.Year },
                        { "SEM", attempt.Semester },
                        { "MARX", attempt.Pair } } });
}

// ---- the overall result

namespace {
struct ExamSums {
  int Count = 0, Grades = 0, Attempts = 0;
};
}  // namespace

// Anything but the grades 1 to 4, an empty one included, counts as 1000, so one sum also tells
// whether a grade is missing: 1, 2 and an empty one give 1003. `condition` goes into the statement
// as it stands and must be SQL written in the code.
static ExamSums SumExams(int study, const QString& condition) {
  Query sums;
  sums.SetSql(
      "select count(*) N, sum(decode(ZVYSL, '1', 1, '2', 2, '3', 3, '4', 4, 1000)) GRADES, sum(ZPOKUS) ATTEMPTS"
      " from ZKOUS where ZIDENT = :STUDY and " +
      condition);
  sums.Params["STUDY"].Value = study;
  sums.Open();
  return { sums["N"].AsInt(), sums["GRADES"].AsInt(), sums["ATTEMPTS"].AsInt() };
}

static bool HasDistinction(int study, const QString& faculty, const QString& kind, const ExamSums& stateExams) {
  // At most one grade 2 among the state examinations, the rest 1: for three of them 1+1+2 = 4
  // passes and 1+2+2 = 5 does not. Among the other fulfilled ones a single second attempt is
  // allowed; two of them sum to 4 and a third attempt to 3, both too many.
  return stateExams.Attempts == stateExams.Count && stateExams.Grades <= stateExams.Count + 1 &&
         CountExamRecords({ .Faculty = faculty, .Study = study, .Code = 300 + GetPointsMode(faculty, kind, "S") }) ==
             0 &&
         SumExams(study, "ZSPLCELK = 'S' and ZPOKUS > 1 and ZTYP not in ('1', 'D', 'I', 'M')").Attempts < 3 &&
         ComputeStudyAverage({ .Study = study, .Faculty = faculty, .Kind = 5 }) <= 150;
}

// Gives "1" for distinction, "X" after telling the user why it cannot be computed, and an empty
// text otherwise, which also covers a faculty that the rule does not apply to.
QString ComputeOverallStudyResult(int study, const QString& faculty, const QString& kind) {
  if (!StudyFaculty.isEmpty() && !Settings().PartnerFaculties.Contains(StudyFaculty)) return {};
  const auto unknown = [](const QString& reason) {
    ShowMsg("Celkový výsledek nelze spočítat (" + reason + ")");
    return QString("X");
  };
  try {
    const ExamSums stateExams = SumExams(study, "ZTYP in ('1', 'D', 'I', 'M')");
    if (stateExams.Count == 0 || stateExams.Grades >= 1000) return unknown("nevyplněné SZ");
    return HasDistinction(study, faculty, kind, stateExams) ? "1" : "";
  } catch (const DbError&) {
    return unknown("chybně vyplněné zkoušky");
  }
}

// ---- English names

static QStringList SubjectsWithoutEnglishName(int study) {
  Query exams;
  // Taking the first part alone lists a subject of two parts once.
  exams.SetSql(
      R"(
        select z.ZSKR, z.ZPOVINN, z.ZSPLCELK, p.PNAZEV
          from ZKOUS z
          join POVINN p on p.POVINN = z.ZPOVINN and z.ZSKR between p.VPLATIOD and p.VPLATIDO
         where z.ZIDENT = :STUDY and z.ZNSEM = '1' and z.ZTYP not in ('1', 'D', 'I', 'M') and p.PANAZEV is null
         order by z.ZSKR, z.ZPOVINN)");
  exams.Params["STUDY"].Value = study;
  exams.Open();
  QStringList lines;
  for (; !exams.Eof(); exams.Next()) {
    // The heading comes with the first finding, so an empty list means that nothing is missing;
    // CheckEnglishNames relies on that.
    if (lines.isEmpty()) lines << "Zkoušky, které nemají v předmětu vyplněný anglický název:";
    lines << exams["ZSKR"].Text() + " " + exams["ZPOVINN"].Text() + " " +
                 (exams["ZSPLCELK"].Text() == "S" ? "(Splněno)   " : "(Nesplněno) ") + exams["PNAZEV"].Text();
  }
  return lines;
}

static void AddThesisWithoutEnglishName(int study, QStringList& lines) {
  Query theses;
  // nvl is needed because a comparison with null is not true in SQL, and theses with an empty
  // DOBHAJOBA would be lost.
  theses.SetSql(
      R"(
        select DANAZEV
          from DIPL
         where DIDENT = :STUDY and DTYP in ('B', 'D', 'I', 'G', 'Z')
           and not (nvl(DUZAVRENO, '-') in ('V', 'W', 'X') and nvl(DEXPORT, '-') = 'N')
           and nvl(DOBHAJOBA, '-') <> 'N')");
  theses.Params["STUDY"].Value = study;
  theses.Open();
  // No thesis, or one with its English name, is in order. Two or more are reported as such,
  // whether or not they have names.
  if (theses.Empty() || (theses.Count() == 1 && !theses["DANAZEV"].IsNull())) return;
  if (!lines.isEmpty()) lines << "";
  lines << (theses.Count() == 1 ? "Nevyplněný anglický název dipl. práce" : "Student má víc přidělených dipl. prací");
}

void CheckEnglishNames(int study) {
  if (SelectValues("ZKOUS", "count(*)", { "ZIDENT = :STUDY", { { "STUDY", study } } }) == "0") {
    ShowMsg("Student nemá žádné zkoušky");
    return;
  }
  QStringList lines = SubjectsWithoutEnglishName(study);
  // Must follow the subjects, as it sets its line apart from theirs by an empty one.
  AddThesisWithoutEnglishName(study, lines);
  if (lines.isEmpty()) {
    ShowMsg("Všechny zkoušky mají v předmětech vyplněný anglický název");
  } else {
    ShowErrorLines({ .Lines = lines, .Caption = "Zjištěné chyby" });
  }
}
