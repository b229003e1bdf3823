/*
 * Computes the average for a merit scholarship and corrects it by faculty.
 * ComputeScholarshipAverage finds the year of study on the decisive day, asks the history rules,
 * picks the period and the study whose grades count, and passes the mean to
 * AdjustScholarshipAverage. Problems are summed on the way and come back as a negative average, so
 * the result must be tested for its sign before use. The rule code and the two mode numbers come
 * in with the query; the last two functions supply them from the faculty's settings.
 */
#include "domain/rules/merit_average.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/checks/credit_sums.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_history.h"
#include "domain/rules/study_values_at_date.h"
#include "domain/subjects/subject_lists.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// Doubled quotes are Qt's way of writing a quote, so 5 March 2024 gives '05.03.2024' with its
// quotes, ready for the statement. A missing date gives null, with which no comparison holds.
QString SqlDay(const QDate& date) { return date.isNull() ? "null" : date.toString("''dd.MM.yyyy''"); }

// Studies outside the credit system need a plan with compulsory subjects and others to choose from.
int ProblemsOfPlan(const ScholarshipAverageQuery& query) {
  Query blocks;
  blocks.SetSql("select BBLOK, BMEMO from BLOK where BFAK = :FACULTY and BPLAN = :PLAN and BBLOK in ('A', 'B')");
  blocks.Params["FACULTY"].Value = query.Faculty;
  blocks.Params["PLAN"].Value = query.Plan;
  // A query that fails counts as a plan without blocks.
  if (!OpenQuery(blocks) || blocks.Empty()) return NoPlanBlocks;
  QStringList main, others;
  for (; !blocks.Eof(); blocks.Next())
    (blocks["BBLOK"].Text() == "A" ? main : others) << SplitFixedWidth10(blocks["BMEMO"].Text());
  // The lists are expanded as of the calendar year before the decisive day. One list that ends up
  // empty is enough for EmptyPlanBlock.
  for (QStringList* subjects : { &main, &others }) ExpandSubjectList(*subjects, query.DecisiveDate.year() - 1);
  return main.isEmpty() || others.isEmpty() ? EmptyPlanBlock : 0;
}

// Copies the faculty's parameters into the settings of the history check: the pmPSRD ones govern
// the present year, the pmPSPU ones the previous. Its PreviousResult later steers
// PeriodOfRepeater.
StudyHistoryAnswer AskHistory(const ScholarshipAverageQuery& query, int yearOfStudy, const TParamsF& rules) {
  ScholarshipRuleSettings settings{ .AcademicYear = query.AcademicYear };
  settings.RuleIsp = rules.pmPSRDisp;
  settings.RuleRepeat = rules.pmPSRDopak;
  settings.RuleSpreadFirstYear = rules.pmPSRDrozlozeno1rok;
  settings.RuleSpreadTwoYears = rules.pmPSRDrozlozeno;
  settings.RuleSameSectionOverYear = rules.pmPSRDdelsi;
  settings.RulePrevIsp = rules.pmPSPUisp;
  settings.RulePrevRepeat = rules.pmPSPUopak;
  settings.RulePrevRepeatOther = rules.pmPSPUopakPoc;
  settings.RulePrevSpreadTwoYears = rules.pmPSPUrozlozeno;
  settings.RulePrevSpreadOneYear = rules.pmPSPUrozlozeno1rok;
  settings.RulePrevTwoYears = rules.pmPSPUdelsi;
  return CheckStudyHistoryRules({ .Study = query.Study, .YearOfStudy = yearOfStudy, .KeyDate = query.DecisiveDate },
                                settings);
}

// A period as ComputeStudyAverage takes it: by default the year of study before the present one.
int DecisivePeriod(const ScholarshipAverageQuery& query, int yearOfStudy, const TParamsF& rules) {
  // The eleventh character of the rule code chooses the period; a letter without a branch here,
  // such as R, falls through to the last line.
  const QChar rule = GetCharAt(query.RuleCode, 11);
  const int year = query.DecisiveDate.year();
  if (rule == '1' && yearOfStudy == 1 && rules.pmPSsem == 1) return 111;
  if (rule == '1' && yearOfStudy == 2 && rules.pmPSsem == 0) return 112;
  if (rule == 'A') return year - 1;
  // A semester is written as the year with a digit behind it: for a decisive day in 2024 this
  // gives 20241, or 20232 when pmPSsem is 0.
  if (rule == 'S') return rules.pmPSsem != 0 ? year * 10 + 1 : (year - 1) * 10 + 2;
  // A first year gives 0, which means no average unless the rules on repeaters or on follow-up
  // studies put another period in its place.
  return yearOfStudy - 1;
}

// The history answers "O" or a text longer than one character that is read as a period; anything
// else leaves the period alone. With "O", pmPSRDopakPoc 1 and the academic year 2024 the period is
// 2023. Both branches lift the result to at least 1, so a repeater does not drop out with period
// 0.
int PeriodOfRepeater(int period, const QString& repeated, const ScholarshipAverageQuery& query, int yearOfStudy,
                     const TParamsF& rules) {
  if (repeated == "O" && rules.pmPSRDopak == 0) {
    if (rules.pmPSRDopakPoc == 0) period = yearOfStudy - 1;
    if (rules.pmPSRDopakPoc == 1) period = query.AcademicYear - 1;
    return std::max(1, period);
  }
  if (repeated.size() > 1 && rules.pmPSPUopak == 0) {
    // A text that is not a number converts to 0 and is lifted to 1 below.
    if (rules.pmPSPUopakPoc == 0) period = repeated.toInt();
    if (rules.pmPSPUopakPoc == 1) period = yearOfStudy - 1;
    return std::max(1, period);
  }
  return period;
}

struct CountedStudy {
  int Study = 0;   // whose average counts; 0 = none
  int Period = 0;  // 0 = there is no average
  bool Undecided = false;
};

// In the first year of a follow-up study the bachelor study before it counts.
CountedStudy StudyThatCounts(const ScholarshipAverageQuery& query, bool firstYearFollowUp, int period) {
  const QChar rule = GetCharAt(query.RuleCode, 15);
  const bool byRule = rule == '1' || rule == '2' || rule == '3';
  // OrgFac09 looks for the bachelor study even when its rule code does not ask for it.
  if (!firstYearFollowUp || (!byRule && !SameCode(Settings().OrgFac09, query.Faculty))) return { query.Study, period };
  MasterStudy master{
    .Person = query.Person, .Year = query.DecisiveDate.year(), .Programme = query.Programme, .Faculty = query.Faculty
  };
  master.ShowErrors = false;
  const BachelorStudy before = FindPreviousBachelorStudy(master);
  // The search answers -2 when it cannot decide; the caller then reports a problem instead of an
  // average.
  if (before.Study == -2) return { .Undecided = true };
  const bool excluded = rule == '2' && (before.Result.startsWith('1') || before.Result.startsWith('4'));
  // No bachelor study, or one that rule 2 excludes by its result, gives period 0 and so the
  // average 0. The present study does not step in for it.
  if (before.Study <= 0 || excluded) return {};
  return { before.Study, before.StudyYear.toInt() };
}

}  // namespace

// Runs in a fixed order: year of study, history, completeness of the input, problems, period,
// mean, adjustment. The history comes before the checks, so its notes reach the caller even when
// there is a problem.
ScholarshipAverage ComputeScholarshipAverage(const ScholarshipAverageQuery& query, const TParamsF& rules) {
  const OrganisationSettings& codes = Settings();
  const auto atOneOf = [&](const std::vector<QString>& faculties) {
    return std::any_of(faculties.begin(), faculties.end(),
                       [&](const QString& faculty) { return SameCode(faculty, query.Faculty); });
  };
  // An empty or unreadable year converts to 0 and ends here with -1, which cannot be mistaken for
  // a sum of problems, as the smallest of those is 4.
  const int yearOfStudy = GetStudyValueAtDate(query.Study, StudyValue::YearOfStudy, query.DecisiveDate).toInt();
  if (yearOfStudy < 1) {
    ShowMsg("Chyba: neznámý ročník!");
    return { .Average = -1 };
  }
  const StudyHistoryAnswer history = AskHistory(query, yearOfStudy, rules);
  ScholarshipAverage result{ .Notes = history.Notes, .Individual = history.Individual };
  // Problems take the place of the average: NotCreditStudy with PreviousStudyUndecided gives -96.
  const auto end = [&](int average) {
    result.Average = result.Problems != 0 ? -result.Problems : average;
    return result;
  };
  // The values -1 are the defaults of the query, so this catches a caller who did not fill them
  // in. A missing plan matters for credit studies alone.
  const bool incomplete = (query.CreditStudy && query.Plan.isEmpty()) || query.Faculty.isEmpty() || query.Study == 0 ||
                          query.RuleCode.isEmpty() || query.CreditsMode == -1 || query.AverageKind == -1 ||
                          query.PeriodStart.isNull() || query.PeriodEnd.isNull();
  if (incomplete) {
    result.Problems = InputMissing;
    return end(0);
  }

  const bool firstYearFollowUp = yearOfStudy == 1 && query.Kind == "N";
  // Each problem is a bit of its own and is added once at most, so the sum can be taken apart
  // again: 36 is NoPlanBlocks with NotCreditStudy.
  if (!query.CreditStudy && atOneOf({ codes.OrgFac08 })) result.Problems += ProblemsOfPlan(query);
  if (!query.CreditStudy && atOneOf({ codes.OrgFac08, codes.OrgFac03, codes.OrgFac05 }))
    result.Problems += NotCreditStudy;
  // The repeater's period overrides the one of the rule code, and a bachelor study found below
  // overrides both.
  const int ownPeriod =
      PeriodOfRepeater(DecisivePeriod(query, yearOfStudy, rules), history.PreviousResult, query, yearOfStudy, rules);
  const CountedStudy counted = StudyThatCounts(query, firstYearFollowUp, ownPeriod);
  if (counted.Undecided) result.Problems += PreviousStudyUndecided;
  if (result.Problems != 0 || counted.Period <= 0) return end(0);

  const bool byPeriod = atOneOf({ codes.OrgFac16, codes.OrgFac10 });
  const QString untilDecisive = "(ZDATUM <= " + SqlDay(query.DecisiveDate) + " or ZDATUM is null)";
  AverageQuery average{
    .Study = counted.Study, .Faculty = query.Faculty, .Period = counted.Period, .Kind = query.AverageKind
  };
  // The brackets hold the "or" together, because further conditions are joined behind it with
  // "and". Entries without a date count in both variants.
  average.Condition = byPeriod ? "(ZDATUM >= " + SqlDay(query.PeriodStart) +
                                     " and ZDATUM <= " + SqlDay(query.PeriodEnd) + " or ZDATUM is null)"
                               : untilDecisive;
  // A comparison with null is not true in SQL, so entries without a ZSIGN have to be let in by
  // name.
  if (!rules.pmPSrozdilove) average.Condition += " and (ZSIGN <> 'R' or ZSIGN is null)";
  if (!rules.pmPSsouborne) average.Condition += " and ZTYP <> 'B'";
  // Must stay behind the test of counted.Period: there 0 means no average, here it means no limit
  // on the period.
  if (firstYearFollowUp && atOneOf({ codes.OrgFac03, codes.OrgFac16 })) average.Period = 0;  // the whole bachelor study
  average.Truncate =
      !atOneOf({ codes.OrgFac04, codes.OrgFac05, codes.OrgFac07, codes.OrgFac08, codes.OrgFac10, codes.OrgFac03 });
  average.UseAttempts = atOneOf({ codes.OrgFac10 });

  // Sums over the study that counts, which may be the bachelor study and not the one in the query.
  const auto obtained = [&](int period, const QString& condition, int countMode = 1) {
    return SumObtainedCredits({ .Study = counted.Study,
                                .CreditMode = query.CreditsMode,
                                .Period = period,
                                .CountMode = countMode,
                                .Condition = condition })
        .Credits;
  };
  if (atOneOf({ codes.OrgFac15 })) average.ForgiveOneTwo = obtained(counted.Period, {}, 101) >= 50;
  const int mean = ComputeStudyAverage(average);
  // The sums are read just for the faculties whose adjustment uses them; for the others they stay
  // 0.
  ScholarshipCredits credits;
  if (atOneOf({ codes.OrgFac11 })) credits.UntilDecisiveDate = obtained(0, untilDecisive);
  if (atOneOf({ codes.OrgFac09 })) credits.InPeriod = obtained(average.Period, {});
  if (atOneOf({ codes.OrgFac16 })) {
    // The dates come from the previous year of the present study, whichever study the credits are
    // then summed for.
    const StudyYearPeriod before = GetStudyYearPeriod(query.Study, yearOfStudy - 1, {});
    const QString enrolled = "(ZDZAPIS >= " + SqlDay(before.Start) + " and ZDZAPIS <= " + SqlDay(before.End) + ")";
    credits.InPeriod = obtained(average.Period, enrolled);
    credits.MissedInPeriod =
        CountCreditsForScholarship({ .Study = counted.Study, .YearOfStudy = average.Period, .Condition = enrolled });
  }
  return end(AdjustScholarshipAverage(mean, query.Faculty, credits));
}

// With an average of 150, OrgFac11 and 120 credits give 15000 / 180 = 83, the fraction being cut
// off. OrgFac09 and 70 credits in the period give 140, and OrgFac16 with 5 missed credits besides
// gives 145. OrgFac16 leaves an average below 100 as it is.
int AdjustScholarshipAverage(int average, const QString& faculty, const ScholarshipCredits& credits) {
  // Fewer than 60 credits bring no change, as the surplus does not go below 0.
  const int aboveNorm = std::max(0, credits.InPeriod - 60);
  // No average must stay 0: taking a surplus from it would give a negative number, which callers
  // read as a problem.
  if (average == 0) return 0;
  if (SameCode(Settings().OrgFac11, faculty)) return average * 100 / (credits.UntilDecisiveDate + 60);
  if (SameCode(Settings().OrgFac09, faculty)) return average - aboveNorm;
  if (SameCode(Settings().OrgFac16, faculty) && average >= 100) return average - aboveNorm + credits.MissedInPeriod;
  return average;
}

// One pass sums all credits and the missed ones, those whose ZSPLSEM is neither S nor U. The
// conditions are added to the statement piece by piece, so they narrow both sums alike.
int CountCreditsForScholarship(const ScholarshipCreditsQuery& query) {
  Query credits;
  credits.Sql = {
    "select sum(ZBODY) TOTAL, sum(case when ZSPLSEM not in ('S', 'U') then ZBODY end) MISSED from ZKOUS"
    " where ZIDENT = :STUDY and ZROC = :YEAR"
  };
  credits.Params["STUDY"].Value = query.Study;
  credits.Params["YEAR"].Value = QString::number(query.YearOfStudy);
  // The brackets keep an "or" in the caller's condition from loosening the conditions on study and
  // year.
  if (!query.Condition.isEmpty()) credits.Sql << "and (" + query.Condition + ")";
  if (query.Semester != 0) {
    credits.Sql << "and ZSEM = :SEMESTER";
    credits.Params["SEMESTER"].Value = QString::number(query.Semester);
  }
  // The faculty is read from the study itself, as the query does not carry it.
  if (SameCode(Settings().OrgFac16, SelectValues("STUDIUM", "SFAK", { "SIDENT = :ID", { { "ID", query.Study } } }))) {
    // ZTYP holds a letter per semester: "AJ" is left out in semester 2, where the letter is J, and
    // stays in semester 1.
    credits.Sql << "and ZTYP not in ('1', 'D', 'I', 'M', 'B') and substr(ZTYP, to_number(ZSEM), 1) <> 'J'";
  }
  if (!ExecQuery(credits, { .Caption = "ProStip: chyba zjistovani neziskanych kreditu" })) return 0;
  const int total = credits["TOTAL"].AsInt(), missed = credits["MISSED"].AsInt();
  if (!query.Percentage) return missed;
  // 7 missed of 60 give 11.67 and so 12. Without any credits the share is 0, which also avoids a
  // division by zero.
  return total == 0 ? 0 : RoundHalfEven(missed * 100.0 / total);
}

// Builds the kind digit by digit: Recognised 3 with FailingGrades 2 gives CreditsMode 1003 and
// AverageKind 2200. A default rule code beginning with N adds 10, OrgFac08 adds 2 and uncounted
// graded credits add 1, so the last digit runs from 0 to 3.
MeritAverageKind MeritScholarshipAverageKind(const MeritAverageSettings& settings) {
  const bool inCredits = settings.Recognised == 2 || settings.Recognised == 3,
             inAverage = settings.Recognised == 1 || settings.Recognised == 3;
  MeritAverageKind kind{ .CreditsMode = inCredits ? 1003 : 1002,
                         .AverageKind = settings.FailingGrades * 100 + (inAverage ? 2000 : 3000) };
  if (DefaultScholarshipRuleCode(settings.Faculty).startsWith('N')) kind.AverageKind += 10;
  if (SameCode(Settings().OrgFac08, settings.Faculty)) kind.AverageKind += 2;
  if (!settings.GradedCreditsCount) kind.AverageKind += 1;
  return kind;
}

// The position of a character carries its meaning, so a code must keep its length: the first
// letter goes into the average kind, the eleventh chooses the period and the fifteenth the
// treatment of a bachelor study. For a faculty that is not listed the code is empty, which
// ComputeScholarshipAverage reports as InputMissing.
QString DefaultScholarshipRuleCode(const QString& faculty) {
  const OrganisationSettings& codes = Settings();
  const std::pair<const QString&, const char*> rules[] = {
    { codes.OrgFac16, "N000060000R00001001" }, { codes.OrgFac17, "N002060000R00021000" },
    { codes.OrgFac10, "V001000000A00001000" }, { codes.OrgFac12, "N002050000R00011000" },
    { codes.OrgFac11, "V000000000R00011000" }, { codes.OrgFac04, "N000000000R11501000" },
    { codes.OrgFac15, "V010060143100010000" }, { codes.OrgFac14, "N012058142R15020000" },
    { codes.OrgFac08, "V000000144R00001110" }, { codes.OrgFac01, "N001000145R00001000" },
    { codes.OrgFac13, "N000000142R15001010" }, { codes.OrgFac05, "N002000142R00001100" },
    { codes.OrgFac02, "N012060142R00001000" }, { codes.OrgFac09, "V000030000A00011000" },
    { codes.OrgFac06, "N000050000R00010000" }, { codes.OrgFac07, "N001000147R00001000" },
    { codes.OrgFac03, "N010000060R00031100" },
  };
  for (const auto& [code, rule] : rules) {
    if (SameCode(code, faculty)) return rule;
  }
  return {};
}
