/*
 * Decides whether a study earns a distinction by collecting the reasons against it; an empty list
 * means yes. CheckDistinctionConditions copies the row into StudyFacts and, unless the state exam
 * result already rules it out, tests recognised and repeated parts and the average. Then it adds
 * the rules of the installation or the faculty and the standard length. The rule functions append
 * to one shared list and go on after a reason, so the user sees them together. Their own counts
 * are SQL conditions joined as text and run by Count.
 */
#include "domain/rules/distinction_check.h"

#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "database/routines/study_averages.h"
#include "domain/checks/credit_checks.h"
#include "domain/checks/credit_sums.h"
#include "domain/checks/obligations_run.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_length.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

struct StudyFacts {
  int Id = 0;
  QString Faculty = {}, Kind = {}, Plan = {};
  bool RepeatsYear = false;  // before he graduates
  bool CreditStudy = false;
  int YearOfStudy = 0;
  QDate Date = {};  // of the state
  int AcademicYear = 0;

  bool At(const QString& setting) const { return SameCode(setting, Faculty); }
  bool AtOneOf(const std::vector<QString>& settings) const {
    return std::any_of(settings.begin(), settings.end(), [this](const QString& setting) { return At(setting); });
  }
};

StudyFacts FactsOf(Dataset& study, const DistinctionQuery& query) {
  StudyFacts facts{ .Id = study["SIDENT"].AsInt(),
                    .Faculty = study["SFAK"].Text(),
                    .Kind = study["SDRUH"].Text().left(1) };
  facts.Plan = study["SPLAN"].Text();
  // Looks at the old state too, because graduating may already have replaced 'O' in the row.
  facts.RepeatsYear = study["SSTAV"].Text() == "O" || query.OldState == "O";
  facts.CreditStudy = study["SKREDITNI"].Text() == "A";
  facts.YearOfStudy = study["SROC"].AsInt();
  // Without a day of the state, the length of study is measured up to today.
  facts.Date = study["SDSTAV"].IsNull() ? Clock().date() : study["SDSTAV"].AsDay();
  facts.AcademicYear = query.AcademicYear;
  return facts;
}

// The SQL must use :STUDY and return the number in its first column, as count(*) does even when
// nothing matches. Database errors go on to the caller.
int Count(const QString& sql, const StudyFacts& study) {
  Query query;
  query.SetSql(sql);
  query.Params["STUDY"].Value = study.Id;
  query.Open();
  return query.Fields()[0]->AsInt();
}

int CountCompletedExams(const StudyFacts& study, const QString& condition) {
  const bool gradedCredits = !study.AtOneOf({ Settings().OrgFac05, Settings().OrgFac15 });
  const QString types = gradedCredits ? "('K', 'S', 'B', '*', 'X', '#', 'F')" : "('K', 'S', 'B', '*', 'X', '#')";
  // ZNSEM picks the letter of ZTYP for the record's semester: with 'ZK' and '2' the type is 'K'.
  // The condition follows an "and", so one that contains "or" needs its own brackets.
  return Count("select count(*) from ZKOUS where ZIDENT = :STUDY and substr(ZTYP, to_number(ZNSEM), 1) in " + types +
                   " and not " + GradeTakenOver() + " and " + condition,
               study);
}

int CountStateExamParts(const StudyFacts& study, const QString& condition) {
  return Count("select count(*) from ZKOUS where ZIDENT = :STUDY and ZTYP in ('1', 'D', 'I', 'M') and " + condition,
               study);
}

QString WorthAs(int grade, const StudyFacts& study) { return GradeListWithValue(grade, study.Faculty); }
int FailedAttempts(const StudyFacts& study) {
  return CountRepeatedAttempts({ .Faculty = study.Faculty, .Study = study.Id, .Code = 1 });
}

bool HasRepeated(const StudyFacts& study) {
  // The facts at hand settle it without a query; otherwise a history row with state 'O' does.
  if (study.RepeatsYear) return true;
  try {
    return Count(
               R"(
          select count(*)
            from PLATNA_HISTORIE
           where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and HPODTYP = 'O')",
               study) > 0;
  } catch (const DbError&) {
    return true;  // nobody gets a distinction by mistake
  }
}

bool HasNoRepeatedPlanSubject(const StudyFacts& study) {
  const QStringList required = LoadRequiredSubjects(study.Plan, study.AcademicYear, study.Id).OfPlan;
  Query repeated;
  // Rows of the first semester alone are grouped, so the second half of a two-semester subject
  // does not pass for a repetition.
  repeated.SetSql(
      "select ZPOVINN from ZKOUS where ZIDENT = :STUDY and ZNSEM = '1' group by ZPOVINN having count(*) > 1");
  repeated.Params["STUDY"].Value = study.Id;
  for (repeated.Open(); !repeated.Eof(); repeated.Next())
    if (required.contains(repeated["ZPOVINN"].Text())) return false;
  return true;
}

// --- the normal number of credits in every year ---

struct Enrolment {
  int YearOfStudy = 0, AcademicYear = 0;
};
std::vector<Enrolment> EnrolmentsOf(const StudyFacts& study) {
  Query query;
  // The union drops rows that both tables share and sorts by year of study, then academic year.
  // HadNormalCredits needs that order to find the latest enrolment.
  query.Sql = { "select SROC, SSKR from ZZZL_STUDIUM where SIDENT = :STUDY and SSTAV is not null",
                "union select HROC, HSKR from PLATNA_HISTORIE where HIDENT = :STUDY and HTYP = 'S' order by 1, 2" };
  query.Params["STUDY"].Value = study.Id;
  std::vector<Enrolment> enrolments;
  for (query.Open(); !query.Eof(); query.Next()) enrolments.push_back({ query["SROC"].AsInt(), query["SSKR"].AsInt() });
  return enrolments;
}

// Those by which the check at the end of that year of study counts credits. The planning program may have none.
CheckDefinitions CreditItems(const QString& plan, const QStringList& plans, int yearOfStudy) {
  const DefinitionsQuery asked{ .Plan = plan,
                                .Term = QString::number(yearOfStudy),
                                .CreditsOnly = true,
                                .SubPlansTaken = plans,
                                .SiblingPlan = CatalogueReader().Plan(plan).Sibling };
  CheckDefinitions items = ExpandSubPlanDefinitions(asked, LoadCheckDefinitions(asked).value_or(CheckDefinitions()));
  // Items whose first number is 0 go, so a plan with just these is skipped for that year, like one
  // without definitions.
  std::erase_if(items, [](const CheckDefinition& item) { return item.Number(1) == 0; });
  return items;
}

bool HadCredits(const StudyFacts& study, const Enrolment& enrolled, const QString& plan,
                const CheckDefinitions& items) {
  // Credit sums and required subjects are loaded once per call, and the lambda below exchanges
  // Item alone. Period follows the year of study, so year 3 asks for 53. The required subjects are
  // taken by the academic year of that enrolment, not by the one of the check.
  PlanCreditsQuery check{ .Study = study.Id,
                          .Faculty = study.Faculty,
                          .CreditStudy = study.CreditStudy,
                          .StudyPlan = study.Plan,
                          .Plan = plan,
                          .Term = QString::number(enrolled.YearOfStudy),
                          .Credits = SumCreditsPerSubject({ .Study = study.Id,
                                                            .CreditMode = GetFacultyParams(study.Faculty).pmBody,
                                                            .Period = 50 + enrolled.YearOfStudy }),
                          .Required = LoadRequiredSubjects(
                              study.Plan, CheckYearAt(study.Faculty, enrolled.AcademicYear), study.Id) };
  return std::ranges::all_of(items, [&check](const CheckDefinition& item) {
    check.Item = item;
    return CheckPlanCredits(check).Verdict == 'S';
  });
}

// In every year of study; else `years` tells the others.
bool HadNormalCredits(const StudyFacts& study, QString& years) {
  // False with empty years means that enrolments or credit checks were not found, which a message
  // told. The caller then records its reason without a list of years.
  const std::vector<Enrolment> enrolments = EnrolmentsOf(study);
  if (enrolments.empty()) return !ShowMsg("NormPocKr: Nenalezeny potřebné záznamy o zápisu do ročníku!!");
  const CatalogueReader catalogue;
  const QStringList plans = SubPlanCodes(study.Plan);
  bool checked = false;
  QStringList failing;
  for (int year = 1; year <= study.YearOfStudy; ++year) {
    for (const QString& plan : plans) {
      const CheckDefinitions items = CreditItems(plan, plans, year);
      // Skipped before the search for the enrolment, so a year without credit checks needs no
      // record of one.
      if (items.empty()) continue;
      checked = true;
      // Searched from the end: a study enrolled in year 2 in 2020 and again in 2021 is judged by
      // 2021.
      const auto enrolled = std::find_if(enrolments.rbegin(), enrolments.rend(),
                                         [&](const Enrolment& any) { return any.YearOfStudy == year; });
      if (enrolled == enrolments.rend()) {
        ShowMsg("CHYBA!! Pro " + QString::number(year) + ". ročník nenalezen akad. rok.");
        years = failing.join(' ');
        return false;
      }
      if (!HadCredits(study, *enrolled, plan, items)) failing << QString::number(year);
    }
  }
  // With several plans a year can fail more than once: "2 2 3" becomes "2 3".
  failing.removeDuplicates();
  years = failing.join(' ');
  if (!checked) ShowMsg("NormPocKr: Nenalezeny potřebné bodové kontroly.");
  return checked && failing.isEmpty();
}

// --- rules of installations and faculties; each adds its reasons ---

void CheckRulesC(const StudyFacts& study, QStringList& reasons) {
  const QString sign = ExamSignCondition();
  if (HasRepeated(study)) reasons << "student opakoval";
  if (CountCompletedExams(study, WorthAs(3, study) + (sign.isEmpty() ? QString() : " and " + sign)) > 0)
    reasons << "student má horší známku než 2";
  // The brackets keep the "or" parts together; without them the count would take in other studies.
  if (CountCompletedExams(study, "(ZSPLCELK <> 'S' or ZREPAZ is not null or ZREPAK is not null or ZSKR < ZSKR2)") > 0) {
    reasons << "student má nesplněný předmět nebo měl opravný termín";
  }
}

void CheckRules01(const StudyFacts& study, QStringList& reasons) {
  if (CountStateExamParts(study, "(ZVYSL <> '1' or ZVYSL is null)") > 0)
    reasons << "student neabsolvoval všechny části SZ s prospěchem \"výborně\"";
  const int failures = FailedAttempts(study), threes = CountCompletedExams(study, WorthAs(3, study));
  // Threes and failures are weighed together. More than two threes are too many, and two are
  // accepted if there was no failure. With one or none, a single failure is forgiven when exactly
  // one exam has a 1 at the second attempt. So one three, one failure and one such exam add no
  // reason.
  if (threes > 2) {
    reasons << "student má " + QString::number(threes) + " známky horší než 2";
  } else if (threes == 2) {
    if (failures > 0)
      reasons << "student má 2 známky horší než 2 a byl po dobu studia klasifikován známkou \"neprospěl\"";
  } else if (failures > 1 ||
             (failures == 1 && CountCompletedExams(study, WorthAs(1, study) + " and ZPOKUS = '2'") != 1)) {
    reasons << "student byl po dobu studia klasifikován " + QString::number(failures) + "x známkou \"neprospěl\"";
  }
}

void CheckRules05(const StudyFacts& study, QStringList& reasons) {
  // The first count finds parts graded other than 1 or 2 or not at all, the second allows a single
  // 2: grades 1, 1, 2 pass and 1, 2, 2 do not.
  if (CountStateExamParts(study, "((ZVYSL <> '1' and ZVYSL <> '2') or ZVYSL is null)") > 0 ||
      CountStateExamParts(study, "ZVYSL = '2'") > 1) {
    reasons
        << "student neabsolvoval všechny části SZ s prospěchem \"výborně\" nebo nejvýše v jedné části SZ s prospěchem \"velmi dobře\"";
  }
  if (CountCompletedExams(study, WorthAs(3, study)) > 1) reasons << "student má více než 1 zkoušku hodnocenu \"dobře\"";
  if (FailedAttempts(study) != 0 || CountCompletedExams(study, WorthAs(4, study)) > 0)
    reasons << "student byl po dobu studia klasifikován známkou \"neprospěl\"";
  // A missing plan counts against the student, as HasNoRepeatedPlanSubject would have no plan to
  // compare with.
  if (study.Plan.isEmpty()) {
    reasons << "student nemá plán - nelze zjistit P a PV předměty";
  } else if (!HasNoRepeatedPlanSubject(study)) {
    reasons << "student má víckrát zapsaný P nebo PV předmět";
  }
}

void CheckRulesOfFaculty(const StudyFacts& study, QStringList& reasons) {
  const OrganisationSettings& codes = Settings();
  // At most one branch applies; a faculty named in none of them adds no reason here.
  if (study.At(codes.OrgFac01)) {
    CheckRules01(study, reasons);
  } else if (study.AtOneOf({ codes.OrgFac02, codes.OrgFac03, codes.OrgFac04, codes.OrgFac08 })) {
    QString years;
    if (!HadNormalCredits(study, years))
      reasons << "student nezískal v průběhu studia vždy normální počet kreditů" +
                     (years.isEmpty() ? QString() : " (roč. " + years + ")");
  } else if (study.At(codes.OrgFac05)) {
    CheckRules05(study, reasons);
  } else if (study.AtOneOf({ codes.OrgFac15, codes.OrgFac17 })) {
    // At OrgFac15 grades with ZOVERIL filled are disregarded.
    const QString verified = study.At(codes.OrgFac15) ? " and ZOVERIL is null" : "";
    if (CountCompletedExams(study, WorthAs(3, study) + verified) > 0) reasons << "student má horší známku než 2";
  }
}

void CheckStandardLength(const StudyFacts& study, Dataset& row, const DistinctionQuery& query, QStringList& reasons) {
  const OrganisationSettings& codes = Settings();
  // These faculties allow one year more, OrgFac14 and OrgFac17 the standard length alone, and
  // others are not checked.
  const bool oneYearMore = study.AtOneOf({ codes.OrgFac01, codes.OrgFac02, codes.OrgFac03, codes.OrgFac04,
                                           codes.OrgFac08, codes.OrgFac09, codes.OrgFac11, codes.OrgFac16 });
  if (!oneYearMore && !study.AtOneOf({ codes.OrgFac14, codes.OrgFac17 })) return;
  // OrgFac09 has kind B checked, and N from 1.10.2020 on; a state dated 30.9.2020 still leaves N
  // out.
  if (study.At(codes.OrgFac09) && study.Kind != "B" && !(study.Kind == "N" && study.Date > QDate(2020, 9, 30))) return;
  if (IsWithinStandardLength(row, study.Date,
                             { .AddYear = oneYearMore, .OldState = query.OldState, .OldReason = query.OldReason }))
    return;
  reasons << QString("délka studia je větší než stand. délka") + (oneYearMore ? " + 1 rok" : "");
}

int HighestAverage(const StudyFacts& study) {
  // The installation comes first, so kinds M and N there get 120 whatever the faculty.
  if (AtInstallation(Settings().InstallationB) && (study.Kind == "M" || study.Kind == "N")) return 120;
  return study.At(Settings().OrgFac14) ? 125 : 150;
}

}  // namespace

Distinction CheckDistinctionConditions(Dataset& row, const DistinctionQuery& query) {
  const StudyFacts study = FactsOf(row, query);
  const bool university = AtUniversity();
  const QChar result = row["SCVYSLSZ"].AsLetter();
  // These results end the check with this single reason, before any count or average is asked for.
  if (QStringLiteral("4=F").contains(result)) return { .Reasons = "nemůže splnit všechny zapsané SZ" };

  QStringList reasons;
  if (!QStringLiteral("1AB").contains(result)) reasons << "nemá celkový výsledek SZ za 1";
  const ExamCountQuery parts{ .Faculty = study.Faculty, .Study = study.Id };
  const auto countParts = [&](int code) {
    ExamCountQuery count = parts;
    count.Code = code;
    return CountExamRecords(count);
  };
  if (countParts(104) > 0) reasons << "má uznanou SZ";
  if (countParts(403) > 0) reasons << "má SZ za tři nebo opakovanou";

  // The university takes the average from a database routine; elsewhere it is calculated with the
  // condition on exam signs.
  const int average = university ? GetDbAverage({ .Faculty = study.Faculty, .Type = "VYZN", .Study = study.Id })
                                 : ComputeStudyAverage({ .Study = study.Id,
                                                         .Faculty = study.Faculty,
                                                         .Kind = DefaultAverageKind(),
                                                         .Condition = ExamSignCondition() });
  const int highest = HighestAverage(study);
  // Zero would pass the limit below, so it needs a reason of its own. An average equal to the
  // limit is accepted.
  if (average == 0) reasons << "průměr nebyl spočítán (0)";
  if (average > highest) reasons << "průměr (" + QString::number(average) + ") vetší než " + QString::number(highest);

  if (AtInstallation(Settings().InstallationC)) CheckRulesC(study, reasons);
  if (university) {
    CheckRulesOfFaculty(study, reasons);
    CheckStandardLength(study, row, query, reasons);
  }
  return { .Earned = reasons.isEmpty(), .Reasons = reasons.join(", ") };
}
