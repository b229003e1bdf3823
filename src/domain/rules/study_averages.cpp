/*
 * Computes the mean grade of a study by turning an average kind into one SQL statement over ZKOUS
 * and folding its rows into a weighted sum and count. RulesOf splits the kind into switches,
 * AddConditions writes them into the statement with period, date and the caller's condition, and
 * ComputeStudyAverage corrects result, attempt and weight of a row before AddExamToAverage takes
 * it. Kind 5 leaves all this to a database function. Sum and count stay behind in shared
 * variables, so they must be read before another average is computed.
 */
#include "domain/rules/study_averages.h"

#include "common/sql/row_helpers.h"
#include "common/text/text_functions.h"
#include "database/routines/study_averages.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// What the digits of a kind say; an old kind says all by its number.
struct Rules {
  bool Coded = false, WithRecognised = true, WithoutGradedCredits = false;
  int Failing = -1;  // 0 to 4: how examinations count that were not passed
  int AddedAs = 0;   // the kind for AddExamToAverage and AddExamTypeConditions
};

// An old kind goes on unchanged as AddedAs, and the defaults hold for the rest. A coded one is
// read digit by digit: 3210 gives no recognised examinations, Failing 2 and no weighting, hence
// AddedAs 42, while 2102 gives Failing 1 and AddedAs 144.
Rules RulesOf(int kind) {
  if (kind < 2000) return { .AddedAs = kind };
  const int last = kind % 10;
  const bool byCredits = kind / 10 % 10 == 0, failuresInGrade = last == 2 || last == 3;
  Rules rules{ .Coded = true,
               .WithRecognised = kind / 1000 != 3,
               .WithoutGradedCredits = last == 1 || last == 3,
               .Failing = kind / 100 % 10 };
  rules.AddedAs = failuresInGrade ? 144 : 143;
  if (!byCredits) rules.AddedAs = 42;
  return rules;
}

bool IsFaculty(const QString& setting, const AverageQuery& average) { return SameCode(setting, average.Faculty); }

// Where DefaultAverageKind returns 142, this has to go on allowing it, or AverageAtGraduation
// would show the error message and give 0 there.
bool OldKindAllowed(int kind) {
  if (AtInstallation(Settings().InstallationB)) return true;
  if (AtInstallation(Settings().InstallationD)) return kind == 41 || kind == 142;
  return SameCode(Settings().OrgFac03, CurrentFaculty) && GetFacultyParams().pmAktSkr == 2018;
}

struct Period {
  int YearOfStudy = 0, AcademicYear = 0, Semester = 0;
};
// The ranges don't overlap, so the size of the number tells its meaning: 121 gives 121 / 10 - 10 =
// 2 and semester 1, 20191 gives 2019 and semester 1. 0 takes the first branch and leaves all
// fields 0, which limits nothing.
Period PeriodOf(int period) {
  if (period <= 20) return { .YearOfStudy = period };
  if (period >= 111 && period <= 212) return { .YearOfStudy = period / 10 - 10, .Semester = period % 10 };
  if (period > 9999) return { .AcademicYear = period / 10, .Semester = period % 10 };
  return { .AcademicYear = period };
}

QString PeriodCondition(const Period& period) {
  QStringList parts;
  if (period.YearOfStudy) parts << QString("ZROC = '%1'").arg(period.YearOfStudy);
  if (period.AcademicYear) parts << QString("ZSKR = '%1'").arg(period.AcademicYear);
  if (period.Semester) parts << QString("ZSEM = '%1'").arg(period.Semester);
  return parts.join(" and ");
}

int AverageOfDatabase(const AverageQuery& average) {
  Period period = PeriodOf(average.Period);
  // A whole year of study goes to the function as its own parameter and leaves the period, so the
  // condition doesn't repeat it. 2 gives the parameter 2 and no condition; 121 gives the parameter
  // 0 and ZROC = '2' and ZSEM = '1'.
  const int yearOfStudy = period.Semester ? 0 : std::exchange(period.YearOfStudy, 0);
  QStringList conditions;
  if (!average.Condition.isEmpty()) conditions << "(" + average.Condition + ")";
  if (const QString condition = PeriodCondition(period); !condition.isEmpty()) conditions << condition;
  if (average.Until.isValid()) conditions << "ZDATUM <= '" + average.Until.toString("dd.MM.yyyy hh:mm:ss") + "'";
  const DbAverage result = RunAverageFunction({ .Faculty = average.Faculty,
                                                .Type = "STUD",
                                                .Condition = conditions.join(" and "),
                                                .Study = average.Study,
                                                .YearOfStudy = yearOfStudy });
  LastAverageSum = result.Sum;
  LastAverageCount = result.Count;
  return result.Average;
}

// One row for each attempt at an examination, none for those at course credits. A record without such attempts has one
// row with the result "-".
constexpr char attempts[] = R"(
  from (select z.ZIDENT, z.ZPOVINN, z.ZSKR, z.ZSEM, z.ZROC, z.ZNSEM, z.ZTYP, z.ZPOKUS, z.ZBODY, z.ZSPLSEM, z.ZSPLCELK,
               z.ZDATUM, z.ZDZAPIS, z.ZSIGN, z.ZSIGNR, z.ZVT, z.ZZAPSPLSEM, z.ZMARX, z.ZSKR0, nvl(p.XVYSL, '-') ZVYSL
          from ZKOUS z
          left join (select * from ZPOKUSY where ZIDENT = :STUDY and XZAPOCET is null) p
            on p.ZMARX = z.ZMARX and p.ZNSEM = z.ZNSEM
         where z.ZIDENT = :STUDY) ZKOUS)";
constexpr char examination[] = "substr(ZTYP, to_number(ZNSEM), 1) in ('K', 'S', 'B', '*', 'X', '#', 'F')";

QString ResultFilter(const AverageQuery& average, const Rules& rules) {
  if (rules.Coded) {
    // The letters let through for Failing 2 are no grades yet: the loop in ComputeStudyAverage
    // turns '-', 'Z', 'N' and 'P' into a four, so a change of one list needs a look at the other.
    const QString graded = "ZVYSL in ('1', '2', '3', '4', 'A', 'B', 'C', 'D', 'E', 'F')";
    // Where credits are marked, "P" stands at an examination until its grade does.
    if (rules.Failing == 2)
      return "(" + graded + " or ((ZVYSL in ('-', 'Z', 'N', 'K') or ZVYSL = 'P' and ZSPLSEM = 'N') and " + examination +
             "))";
    return graded + " and " + examination;
  }
  const QString grades = IsCountedGrade('4', average.Faculty, false)
                             ? "'1', '2', '3', '4', 'A', 'B', 'C', 'D', 'E', 'F'"
                             : "'1', '2', '3', 'A', 'B', 'C', 'D', 'E'";
  return "(ZVYSL in (" + grades + ") or (ZVYSL = 'P' and substr(ZTYP, to_number(ZNSEM), 1) = 'L'))";
}

// What a record must have met for its grade to count, also the earlier one from which a grade was taken over.
QString CountingRecord(const QString& record, const AverageQuery& average, const Rules& rules) {
  if (!rules.Coded && AtInstallation(Settings().InstallationD)) return record + ".ZSPLCELK = 'S'";
  if (rules.Failing == 0) return record + ".ZSPLSEM in ('S', 'U')";
  if (rules.Failing == 3 && IsFaculty(Settings().OrgFac15, average))
    return "(substr(" + record + ".ZTYP, to_number(" + record + ".ZNSEM), 1) not in ('*', 'X') or " + record +
           ".ZZAPSPLSEM = 'S')";
  return "1 = 1";
}

void AddConditions(const AverageQuery& average, const Rules& rules, Query& query) {
  QStringList& sql = query.Sql;
  // The subselect in `attempts` is named ZKOUS too, so these conditions fit both sources. This
  // line has to come first, since it brings the "where" that the later "and" lines continue.
  sql << "where ZIDENT = :STUDY and " + CountingRecord("ZKOUS", average, rules) + " and not " +
             GradeTakenOver(CountingRecord("e", average, rules));
  query.Params["STUDY"].Value = average.Study;
  if (!average.Condition.isEmpty()) sql << "and (" + average.Condition + ")";
  if (average.Until.isValid()) {
    sql << "and ZDATUM <= :UNTIL";
    query.Params["UNTIL"].Value = average.Until;
  }
  const Period period = PeriodOf(average.Period);
  const bool byDates = rules.Coded && period.AcademicYear && IsFaculty(Settings().OrgFac10, average);
  // Period 0 must be kept out: its condition is empty, and a bare "and" would break the statement.
  if (average.Period != 0 && !byDates) sql << "and " + PeriodCondition(period);
  if (!rules.WithRecognised) {
    // What was recognised from schools abroad counts there.
    const bool withForeign = SameCode(Settings().OrgFac16, CurrentFaculty);
    sql << "and (ZSPLSEM <> 'U'";
    if (withForeign)
      sql << "or (ZPOVINN like 'X%' and (select PSTAT from POVINN where POVINN = ZPOVINN"
             " and ZSKR between VPLATIOD and VPLATIDO) <> '203')";
    sql << ")";
  }
  if (rules.WithoutGradedCredits) sql << "and ZTYP <> 'F'";
  sql << "and " + ResultFilter(average, rules);
  AddExamTypeConditions(average.Faculty, rules.AddedAs, sql);
}

// Where main and other subjects of the plan weigh by what they are, not by their credits.
int WeightOfSubject(const AverageQuery& average, const QString& subject, QChar type, int credits) {
  // MainSubjects must not be null, which the caller checks. A main subject weighs 5 with type 'F',
  // 6 with a listed type and its own credits otherwise. Another one weighs 2 when OtherSubjects
  // lacks it, 3 when it is there, and 4 when its language is neither empty nor CZE.
  if (average.MainSubjects->contains(subject)) {
    if (type == 'F') return 5;
    return QStringLiteral("#*1BDIKMSX").contains(type) ? 6 : credits;
  }
  const int other = average.OtherSubjects ? int(average.OtherSubjects->indexOf(subject)) : -1;
  if (other < 0) return 2;
  const QString language = average.OtherLanguages ? average.OtherLanguages->value(other) : QString();
  return language.isEmpty() || language == "CZE" ? 3 : 4;
}

}  // namespace

int ComputeStudyAverage(const AverageQuery& average) {
  if (average.Kind == 0) return 0;
  if (average.Kind == 5) return AverageOfDatabase(average);
  const Rules rules = RulesOf(average.Kind);
  if (!rules.Coded && !OldKindAllowed(average.Kind)) {
    // Cleared, so that nobody takes the numbers of a former average for those of the refused one.
    LastAverageSum = LastAverageCount = LastAverageRows = LastAverageAttempts = 0;
    ShowMsg("Chyba výpočtu průměru, zadejte prosím požadavek do KVIRa! (s informací, jaký průměr a kde jste počítali)");
    return 0;
  }

  Query query;
  query.Sql << "select ZVYSL, ZTYP, ZPOKUS, ZBODY, ZNSEM, ZPOVINN, ZSPLSEM"
            << (average.UseAttempts ? attempts : "from ZKOUS");
  AddConditions(average, rules, query);

  const auto& gradeValues = GetFacultyParams(average.Faculty).pmZkPrepocetStip;
  const bool weighsSubjects = IsFaculty(Settings().OrgFac08, average),
             onlyMain = average.MainSubjects && !average.OtherSubjects && !average.OtherLanguages;
  AverageParts parts;
  int rows = 0, attemptsUsed = 0, heaviestTwo = 0;
  bool hasTwo = false;
  for (query.Open(); !query.Eof(); query.Next()) {
    const QString subject = query["ZPOVINN"].Text();
    const int credits = query["ZBODY"].AsInt();
    AveragedExam exam{ .Kind = rules.AddedAs, .Weight = credits, .UseAttempts = average.UseAttempts };
    exam.Result = query["ZVYSL"].AsLetter();
    exam.Attempt = query["ZPOKUS"].AsLetter();
    // Sets both values: the missing grade becomes a four at a first attempt, with no failures
    // before it.
    if (rules.Failing == 2 && QStringLiteral("-=NPZ").contains(exam.Result)) exam.Result = '4', exam.Attempt = '1';
    if (rules.Failing == 3) exam.Attempt = '1';
    // A passed subject is freed of its failures in both forms. With a row for each attempt the
    // failed rows are skipped; with one row for the record the attempt is set back, so a two at
    // the third attempt counts like one at the first.
    if (rules.Failing == 4 && query["ZSPLSEM"].Text() == "S") {
      if (average.UseAttempts && (exam.Result == '4' || exam.Result == 'F')) continue;
      if (!average.UseAttempts) exam.Attempt = '1';
    }
    if (weighsSubjects && average.MainSubjects)
      exam.Weight = WeightOfSubject(average, subject,
                                    GetCharAt(query["ZTYP"].Text(), std::max(1, query["ZNSEM"].AsInt())), credits);
    // Runs after WeightOfSubject and overrides it: in a coded kind just subjects with 'H' keep the
    // weight found so far.
    if (weighsSubjects && rules.Coded && !subject.startsWith('H')) exam.Weight = 2;
    // Asked after the corrections above, so that it judges the four and not the sign that stood in
    // the record.
    if (!IsCountedGrade(exam.Result, average.Faculty, rules.Coded) ||
        (onlyMain && !average.MainSubjects->contains(subject)))
      continue;
    if (average.ForgiveOneTwo && exam.Attempt == '1' && gradeValues[exam.Result] == 2) {
      hasTwo = true;
      heaviestTwo = std::max(heaviestTwo, credits);
    }
    AddExamToAverage(exam, average.Faculty, parts);
    ++rows;
    attemptsUsed += average.UseAttempts ? 1 : std::max(0, exam.Attempt.digitValue());
  }
  // Grades stand in the sum as hundredths times credits. A one with 6 credits and twos with 4 and
  // 2 make 600 + 800 + 400 = 1800 over 12, so 150; without the heavier two 1000 over 8 remain, so
  // 125. With nothing but twos the mean is 200 and stays.
  if (hasTwo && parts.Count > 0 && parts.Sum / parts.Count < 200) {
    parts.Sum -= heaviestTwo * 200;
    parts.Count -= heaviestTwo;
  }
  // Stored before the test for an empty result, so a study without counted grades leaves zeros.
  // Rows and attempts still include a forgiven two.
  LastAverageSum = parts.Sum;
  LastAverageCount = parts.Count;
  LastAverageRows = rows;
  LastAverageAttempts = attemptsUsed;
  if (parts.Count < 1) return 0;
  // This faculty gets one more digit from a coded kind, the mean times 1000: 1250 over 8 is 1562.5
  // and not 156.25 before rounding.
  const int scale = rules.Coded && SameCode(Settings().OrgFac11, CurrentFaculty) ? 10 : 1;
  const double mean = double(parts.Sum) * scale / parts.Count;
  if (average.Truncate) return int(mean);
  // The two differ at an exact half: 156.5 becomes 157 at the university and 156 elsewhere.
  return AtUniversity() ? RoundHalfAway(mean) : RoundHalfEven(mean);
}

DbAverage RunAverageFunction(const DbAverageQuery& query) {
  ParamList params{ { "P_PATAG", query.Faculty.isEmpty() ? CurrentFaculty : query.Faculty },
                    { "P_TYP", query.Type.isEmpty() ? "STUD" : query.Type },
                    { "P_SIDENT", query.Study } };
  if (query.YearOfStudy != 0) params["P_ROCNIK"].Value = query.YearOfStudy;
  if (!query.Condition.isEmpty()) params["P_SQL"].Value = query.Condition;
  MainSession().Call("STDOWNER.FCE_PRUMERY", params);
  return { .Average = params["P_RESULT"].Value.toInt(),
           .Sum = params["P_SOUCET"].Value.toInt(),
           .Count = params["P_POCET"].Value.toInt() };
}

int GetDbAverage(const DbAverageQuery& query) { return RunAverageFunction(query).Average; }

int AverageAtGraduation(int study, const QString& faculty) {
  if (AtUniversity()) return GetDbAverage({ .Faculty = faculty, .Type = "VYZN", .Study = study });
  return ComputeStudyAverage(
      { .Study = study, .Faculty = faculty, .Kind = DefaultAverageKind(), .Condition = ExamSignCondition() });
}

int DefaultAverageKind() { return AtInstallation(Settings().InstallationD) ? 142 : 5; }
// Without nvl a record with no ZSIGN would drop out, because null <> 'C' isn't true in SQL.
QString ExamSignCondition() { return AtInstallation(Settings().InstallationC) ? "nvl(ZSIGN, 'A') <> 'C'" : QString(); }

QString FormatStudyAverage(int study, int period) {
  // Remains the faculty when the lookup below fails; an error in the average itself still reaches
  // the caller.
  QString faculty = InstallationCode;
  if (IsMultiFaculty) {
    try {
      faculty = SelectValues("STUDIUM", "SFAK", { "SIDENT = :ID", { { "ID", study } } });
    } catch (const DbError&) {
    }
  }
  const int average = ComputeStudyAverage({ .Study = study, .Faculty = faculty, .Period = period });
  return average == 0 ? QString() : FormatDecimal(2, true, average / 100.0);
}
