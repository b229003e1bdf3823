/*
 * Builds the statement that finds the examinations to be carried into another academic year, and
 * checks and completes the move of a single one. BuildExamShiftQuery joins the conditions to one
 * text and gives back the bound values with it. For a single record CheckExamYearShift decides
 * first and asks the user if need be; its YearShift then tells DropPreEnrolment what to delete.
 * Years are compared as text here, which orders four digits correctly.
 */
#include "domain/checks/exam_year_shift.h"

#include "common/sql/statements.h"
#include "domain/rules/exam_conditions.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static QString YearLiteral(int year) { return "'" + QString::number(year) + "'"; }

// One faculty carries over all examinations of a year, and of others only those that end a subject. The year is the one
// before the new one, also for who goes on weeks late, when the faculty's own has been raised.
static QString YearRule(int year) {
  // SubStr takes the letter of the record's own part: in a ZTYP "ZK" part 2 gives K and counts,
  // part 1 gives Z and does not, unless SKREDITNI is 'N'.
  const QString final = "(s.SKREDITNI = 'N' or SubStr(k.ZTYP, k.ZNSEM, 1) in ('K', 'M', '*', 'X', '#', 'S'))";
  // In SQL "and" binds before "or", so here every examination of 2023 passes, and of 2022 only
  // those that meet the condition above. The closing "or" needs a further condition after it,
  // which MovableSubjects supplies.
  if (year == 2023) return "k.ZSKR = '2022' and " + final + " or k.ZSKR = '2023' or ";
  if (year == 2024) return "k.ZSKR in ('2023', '2024') and " + final + " or ";
  return "k.ZSKR = " + YearLiteral(year) + " and " + final + " or ";
}

// Subjects that a study takes along without a rule of the year.
static QString MovableSubjects(const ExamShift& shift) {
  const TParamsF& faculty = shift.Faculty;
  // The first rule that applies wins: the plan, the doctoral plan, or the flag PSMIVICLET of the
  // subject. ForcePlanBlock overrides the settings of the faculty, but has no effect without
  // UsePlanBlock.
  const bool byPlan = shift.ForcePlanBlock || (shift.Kind == "B" && faculty.pmZkPosunDlePlanuBc) ||
                      ((shift.Kind == "M" || shift.Kind == "N") && faculty.pmZkPosunDlePlanu);
  if (shift.UsePlanBlock && byPlan) {
    return "k.ZPOVINN in (select P_POVINN from table(pckg_stud_plan.stud_plan(s.SPLAN, " + QString::number(shift.Year) +
           ")) where B_TYP_BLOKU = 'A')";
  }
  if (shift.Kind == "D" && faculty.pmZkPosunDlePHDISP) {
    return "k.ZPOVINN in ("
           "select po.POVINN from PHD_PLAN pl, PHD_POV po where pl.PLATNY = 'T' and pl.PLANID = po.PLANID"
           " and po.TYP = '1' and pl.SIDENT = :STUDY"
           " union all select po.POVINN from PHD_PLAN pl, PHD_POV po, PHD_PAR pa, ZKOUS z where pl.PLATNY = 'T'"
           " and pl.PLANID = po.PLANID"
           " and po.POVID = pa.POVID and po.TYP = '2' and pl.SIDENT = :STUDY and pl.SIDENT = z.ZIDENT"
           " and pa.ZMARX = z.ZMARX)";
  }
  return faculty.pmZkPosunIgnor ? "s.SFAK = p.PFAKULTA and p.PSMIVICLET = 'T'" : "p.PSMIVICLET = 'T'";
}

Where BuildExamShiftQuery(const ExamShift& shift) {
  const int year = shift.Faculty.pmAktSkr;
  QStringList sql{ "select " + shift.Columns + " from STUDIUM s, ZKOUS k, POVINN p" };
  sql += BuildUnfinishedExamsWhere({ .Year = year,
                                     .YearLimit = shift.Year,
                                     .ByCurrentSubject = shift.Faculty.pmZkPosunDleAktVar,
                                     .EvenIfEnrolledAgain = shift.EvenIfEnrolledAgain });
  if (!shift.EvenIfEnrolledAgain) {
    sql << " and not exists (select 1 from PZAPIS y where y.PZSIDENT = k.ZIDENT and y.PZPOVINN = k.ZPOVINN"
           " and y.PZSKR > k.ZSKR2 and y.PZVERSE = '1')";
  }
  if (shift.OnlyUnmoved && Settings().UnmovedOnlyFaculties.Contains(CurrentFaculty)) sql << " and k.ZSKR = k.ZSKR2";

  if (!shift.Subject.isEmpty()) {
    // The second part follows in the other semester. For semester 1 of 2024 both parts are in
    // 2024; for semester 2 the first is in 2024 and the second in 2025.
    const int next = shift.SubjectYear.toInt() + (shift.SubjectSemester == "2" ? 1 : 0);
    sql << " and k.ZPOVINN = :SUBJECT and (k.ZSKR = :YEAR and k.ZNSEM = '1'"
           " and k.ZSEM = :SEMESTER or k.ZSKR = :NEXT_YEAR and k.ZNSEM = '2' and k.ZSEM <> :SEMESTER)"
        << " and s.SFAK = p.PFAKULTA and Nvl(s.SSTAV, s.SNSTAV) in ('S', 'O', 'D', 'R', 'V', 'P', 'U')";
    return { sql.join('\n'),
             { { "SUBJECT", shift.Subject },
               { "YEAR", shift.SubjectYear },
               { "SEMESTER", shift.SubjectSemester },
               { "NEXT_YEAR", QString::number(next) } } };
  }

  const bool yearRule = !shift.SkipYearRule && SameCode(Settings().CarryOverYearRuleFaculty, CurrentFaculty);
  // The rule gets the year before the target, so a shift into 2025 takes its branch for 2024. The
  // outer brackets hold the "or" chain together; without them the condition on the study would
  // limit only the last member.
  sql << " and (k.ZTYP in ('1', 'D', 'I', 'M', 'B') or " + (yearRule ? YearRule(shift.Year - 1) : QString()) +
             MovableSubjects(shift) + ")";
  if (shift.SecondSemesterOnly) sql << " and k.ZSEM = 2";
  sql << " and k.ZIDENT = :STUDY";
  return { sql.join('\n'), { { "STUDY", shift.Study } } };
}

static QVariantMap ValuesOf(const YearShift& shift, const QString& year) {
  return { { "STUDY", shift.Study }, { "SUBJECT", shift.Subject }, { "YEAR", year } };
}

// The count and the delete share this text, so the rows that the user is asked about are chosen
// just like those deleted.
constexpr char kPreEnrolment[] = " from PZAPIS where PZSIDENT = :STUDY and PZPOVINN = :SUBJECT and PZSKR = :YEAR";

YearShift CheckExamYearShift(Dataset& exam, const QString& previousYear) {
  YearShift shift{ .Study = exam["ZIDENT"].AsInt(), .Subject = exam["ZPOVINN"].Text(), .Year = exam["ZSKR2"].Text() };
  const QString enrolled = exam["ZSKR"].Text();
  const QString later = "select count(*) from ZKOUS where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZSKR > :YEAR",
                ended = "select count(*) from STUDIUM where SIDENT = :STUDY and SSTAV in ('A', 'Z') and SSKR < :YEAR";
  // Going back to the year before the edit, or to the year of enrolment, is allowed without any
  // query or question.
  if (shift.Year == previousYear || shift.Year == enrolled) {
    shift.Allowed = true;
  } else if (shift.Year < enrolled) {
    ShowMsg("Zkoušku nelze posunout do roku menšího než je rok zápisu zkoušky");
  } else if (Value(later, ValuesOf(shift, enrolled)).toInt() > 0) {
    ShowMsg("Zkoušku nelze posunout, stejný předmět už je zapsán ve vyšším roce než " + enrolled);
  } else if (Value(ended, { { "STUDY", shift.Study }, { "YEAR", shift.Year } }).toInt() > 0) {
    ShowMsg("Zkoušku nelze posunout do roku " + shift.Year + ", studium skončilo dříve");
  } else {
    const QString question =
        "Stejný předmět je v roce %1 už předběžně zapsán.\nPřed posunutím zkoušky bude předmět zrušen z předběžného zápisu a rozvrhu pro rok %1.\nChcete pokračovat";
    const QString count = QString("select count(*)") + kPreEnrolment;
    // Only a move forward clears the enrolment: from 2025 back to 2024 nothing is asked or
    // dropped. If the user says no, both flags stay false.
    const bool inTheWay = previousYear < shift.Year && Value(count, ValuesOf(shift, shift.Year)).toInt() > 0;
    shift.Allowed = !inTheWay || AskYesNo(question.arg(shift.Year), true);
    shift.DropsPreEnrolment = inTheWay && shift.Allowed;
  }
  return shift;
}

void DropPreEnrolment(const YearShift& shift) {
  // The deletes go by the year that CheckExamYearShift read, so the new ZSKR2 must not change
  // between the two calls.
  if (!shift.DropsPreEnrolment) return;
  const QVariantMap values = ValuesOf(shift, shift.Year);
  Change(QString("delete") + kPreEnrolment, values, "Nepodařil se výmaz předmětu z předběžného zápisu.");
  Change("delete from ROZVST where RSSTUDENT = :STUDY and RSZPOVINN = :SUBJECT and RSSKR = :YEAR", values,
         "Nepodařil se výmaz předmětu z rozvrhu.");
}
