/*
 * Answers questions about a student's past: when a year of study began and how many academic years
 * it took, what scholarship rules make of repeats, spreading and individual plans, which
 * bachelor's study came before and whether he has graduated. HistoryOf is the common filter for
 * reading the history, and CheckStudyHistoryRules combines counted sections with values as of a
 * day. The other functions are single lookups that report a failed query in different ways, so a
 * caller must know how each tells it from "nothing found".
 */
#include "domain/rules/study_history.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "domain/fees/fee_texts_and_currency.h"
#include "domain/rules/study_values_at_date.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static Where HistoryOf(int study, const Where& condition) {
  // The condition's parameters join STUDY in one list, so a caller's condition has to use other
  // names.
  Where where("HIDENT = :STUDY and HTAB = 'S'", { { "STUDY", study } });
  AddCondition(where, condition);
  return where;
}

void OpenStudyHistory(Query& history, int study, const Where& condition) {
  const Where where = HistoryOf(study, condition);
  // The first row is the earliest, with HID deciding within a day; GetStudyYearPeriod reads just
  // that row.
  history.SetSql("select * from PLATNA_HISTORIE where " + where.Sql() + " order by HDATUM, HID");
  history.Bind(where.Values);
  history.Open();
}

int CountHistorySections(int study, const Where& condition) {
  const Where where = HistoryOf(study, condition);
  Query query;
  // Several records of one academic year count once: year 2 with three records in 2021 and one in
  // 2022 gives 2.
  query.SetSql("select count(*) SECTIONS from (select distinct HSKR, HROC from PLATNA_HISTORIE where HTYP = 'S' and " +
               where.Text + ")");
  query.Bind(where.Values);
  query.Open();
  return query["SECTIONS"].AsInt();
}

StudyYearPeriod GetStudyYearPeriod(int study, int yearOfStudy, const StudyYearPeriod& otherwise) {
  const auto firstDay = [&](int year) {
    Query history;
    OpenStudyHistory(history, study, { "HTYP = 'S' and HROC = :YEAR_OF_STUDY", { { "YEAR_OF_STUDY", year } } });
    return history["HDATUM"].AsDay();
  };
  const QDate start = firstDay(yearOfStudy), next = firstDay(yearOfStudy + 1);
  // A year ends the day before the next one's first record: 1 October 2022 gives 30 September.
  // Each end falls back by itself, so a running year keeps the start that was found and takes just
  // End from `otherwise`.
  return { start.isNull() ? otherwise.Start : start, next.isNull() ? otherwise.End : next.addDays(-1) };
}

StudyHistoryAnswer CheckStudyHistoryRules(const StudyHistoryQuestion& question, const ScholarshipRuleSettings& rules) {
  const int study = question.Study, previousYear = question.YearOfStudy - 1;
  StudyHistoryAnswer answer;
  // A rule of 0 ignores the situation, 2 excludes the student but asks for an individual decision,
  // and another value just excludes him. No later rule takes either back, and "#" ends each note.
  const auto apply = [&](int rule, const QString& situation) {
    if (rule == 0) return;
    answer.Counted = false;
    answer.Individual |= rule == 2;
    answer.Notes += situation + (rule == 2 ? " - resit individualne#" : " - nepocitat#");
  };
  const auto now = [&](StudyValue what) { return GetStudyValueAtDate(study, what, question.KeyDate); };
  const auto before = [&](YearOfStudyFact what) { return GetYearOfStudyInfo(study, what, previousYear); };

  if (!now(StudyValue::IndividualPlan).isEmpty()) apply(rules.RuleIsp, "RD: studuje ISP");
  const QString state = now(StudyValue::State);
  if (state == "O") {
    apply(rules.RuleRepeat, "RD: opakuje");
    answer.PreviousResult = "O";
  } else if (state == "R") {
    // Records of the same year of study in earlier academic years show that the spreading goes on:
    // year 2 in 2023 with a record from 2022 counts 1 and falls under the two-year rule.
    const Where earlier("HROC = :YEAR_OF_STUDY and HSKR < :ACADEMIC_YEAR",
                        { { "YEAR_OF_STUDY", question.YearOfStudy }, { "ACADEMIC_YEAR", rules.AcademicYear } });
    if (CountHistorySections(study, earlier) == 0) {
      apply(rules.RuleSpreadFirstYear, "RD: rozklada 1. rokem");
    } else {
      apply(rules.RuleSpreadTwoYears, "RD: rozklada 2 a vice let");
    }
  } else if (now(StudyValue::SameYearAsYearBefore) == "1") {
    apply(rules.RuleSameSectionOverYear, "RD: studuje stejny usek vic jak rok");
  }
  if (previousYear <= 0) return answer;

  // The answer can be an error text instead of a plan. It is tested first and excludes the student
  // whatever RulePrevIsp says, without asking for an individual decision.
  if (const QString plan = before(YearOfStudyFact::IndividualPlan); plan.contains("Chyba:")) {
    answer.Notes += "PU: " + plan + " - nejasny PU#";
    answer.Counted = false;
  } else if (!plan.isEmpty()) {
    apply(rules.RulePrevIsp, "PU: studoval ISP (" + plan + ")");
  }
  if (const QString repeated = before(YearOfStudyFact::Repeated); !repeated.isEmpty()) {
    apply(rules.RulePrevRepeat, "PU: opakoval PU");
    // An "O" from the present state gives way to the earlier result only when both rules are 0.
    const bool noRule = rules.RulePrevRepeat == 0 && rules.RulePrevRepeatOther == 0;
    if (answer.PreviousResult.isEmpty() || noRule) answer.PreviousResult = repeated;
  }
  if (!before(YearOfStudyFact::Spread).isEmpty()) {
    const int years = CountHistorySections(
        study, { "HROC = :YEAR_OF_STUDY and HPODTYP = 'R'", { { "YEAR_OF_STUDY", previousYear } } });
    if (years > 1) {
      apply(rules.RulePrevSpreadTwoYears, "PU: rozkladal PU 2 a vice let");
    } else {
      apply(rules.RulePrevSpreadOneYear, "PU: rozkladal PU 1 rok");
    }
  }
  if (!before(YearOfStudyFact::TwoYearsPlain).isEmpty())
    apply(rules.RulePrevTwoYears, "PU: studoval PU 2 a vice let, nerozkladal/neopakoval");
  return answer;
}

BachelorStudy FindPreviousBachelorStudy(const MasterStudy& master) {
  const OrganisationSettings& settings = Settings();
  Query query;
  query.Sql = {
    "select SIDENT, SCVYSL, SSKR, SROC from STUDIUM where SOIDENT = :PERSON and SDRUH like 'B%' and SSTAV = 'A'"
    " and SFAK = :FACULTY"
  };
  query.Params["PERSON"].Value = master.Person;
  query.Params["FACULTY"].Value = master.Faculty;
  // Programmes that belong together differ in the first letter.
  if (!settings.PrecedingStudyAnyProgrammeFaculties.Contains(master.Faculty)) {
    query.Sql << " and (substr(SSTUPR, 2) = substr(:PROGRAMME, 2)"
              << " or SSTUPR in (select KOD_BC from NMGR_BC_VAZBY where FAKULTA = :FACULTY and KOD_NMGR = :PROGRAMME))";
    query.Params["PROGRAMME"].Value = master.Programme;
  }
  if (settings.PrecedingStudyLastYearFaculties.Contains(master.Faculty)) {
    query.Sql << " and SSKR = :YEAR_BEFORE";
    query.Params["YEAR_BEFORE"].Value = master.Year - 1;
  }
  // The first row is the answer: the lowest SCVYSL, rows without one last, and SIDENT so that
  // equal ones give the same choice each time.
  query.Sql << " order by SCVYSL nulls last, SIDENT";
  try {
    query.Open();
  } catch (const Error& error) {
    // Without a message, -2 is the caller's sign of failure; an empty answer would look like no
    // bachelor's study.
    if (!master.ShowErrors) return { .Study = -2 };
    ShowMsg("ProStip: chyba při výpočtu [PredchoziBc]. " + error.Text);
    return {};
  }
  if (query.Empty()) return {};
  const bool academicYear = SameCode(settings.PrecedingStudyYearUserFaculty, CurrentFaculty) ||
                            SameCode(settings.PrecedingStudyYearStudyFaculty, master.Faculty);
  return { .Study = query["SIDENT"].AsInt(),
           .Result = query["SCVYSL"].Text(),
           .StudyYear = query[academicYear ? "SSKR" : "SROC"].Text(),
           .Found = true };
}

std::optional<double> GetStandardStudyLength(const ProgrammeOfStudy& programme, int study, int& lastFeeErrorStudy) {
  Query query;
  query.SetSql(
      "select DELKA from FDOPARAM where FAKULTA = :FACULTY and DRUH = :KIND and FST = :FORM and OBOR = :FIELD");
  query.Params["FACULTY"].Value = programme.Faculty;
  query.Params["KIND"].Value = programme.Kind;
  query.Params["FORM"].Value = programme.Form;
  query.Params["FIELD"].Value = programme.Field;
  const bool read = ExecQuery(query, { .ShowError = false });
  // A row without DELKA is treated like no row; both save the same text, a failed query another.
  if (read && !query.Empty() && !query["DELKA"].IsNull()) return query["DELKA"].AsNumber();
  SaveFeeError({ .Item = "maxDelka",
                 .Text = read ? "nenalezena stand. délka studia" : "chyba dotazu na délku studia",
                 .Study = study },
               lastFeeErrorStudy);
  return {};
}

bool HasNoPreviousGraduation(const QString& birthNumber) {
  Query query;
  query.Sql = {
    "select count(*) GRADUATIONS from (",
    " select RODC from POPSIMS where RODC = :BIRTH_NUMBER and PO_UKONSTUD = '1' and PO_TYPSTUPR in ('M', 'N')",
    " union all select SRODC from STUD where SRODC = :BIRTH_NUMBER and SSTAV = 'A'"
    " and substr(SDRUH, 1, 1) in ('M', 'N'))"
  };
  query.Params["BIRTH_NUMBER"].Value = birthNumber;
  // A failed query answers false, the same as a graduation that was found, so true needs a count
  // that was really read.
  if (!ExecQuery(query, { .Caption = "Chyba při kontrolním dotazu na absolvování.\r\nRC=" + birthNumber }))
    return false;
  return query["GRADUATIONS"].AsInt() == 0;
}

// No value means that the query failed, a null day that there is no row or no date in it. Column
// goes into the text because a name can't be bound, and so the value is read by position.
std::optional<QDate> GetCalendarDate(const CalendarDate& date) {
  Where where("ENUM = :EVENT and SKR = :YEAR", { { "EVENT", date.Event }, { "YEAR", date.Year } });
  if (IsMultiFaculty) AddCondition(where, { "FAK = :FACULTY", { { "FACULTY", date.Faculty } } });
  AddCondition(where, date.Condition);
  Query query;
  query.SetSql("select " + date.Column + " from HAR where " + where.Sql());
  query.Bind(where.Values);
  if (!ExecQuery(query, { .ShowError = false })) return {};
  return query.Empty() ? QDate() : query.Fields()[0]->AsDay();
}
