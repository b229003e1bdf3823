// How often a subject may be enrolled: what the student's earlier enrolments, the faculty's limits and the limits of
// attributes allow. running_enrolment.h declares it.
#include "domain/checks/compulsory_and_language_checks.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/running_enrolment.h"
#include "domain/rules/exam_conditions.h"
#include "shell/organisation_settings.h"

// A limit of 9 or above makes IsWithinLimit return true before anything is compared,
// interchangeable subjects included, so 8 is the highest limit that can be exceeded.
constexpr int kNoLimit = 9;  // and more

// The first subject of those that exceed a limit together gets the finding; the others go without a word.
void CheckAttributeLimits(RunningEnrolment& run, size_t at, QStringList& reported) {
  // The caller has to hand the same list to the calls for the later lines, since a code put there
  // by an earlier call is what rejects them here without a second finding.
  if (reported.contains(run.Subject)) {
    run.Rejected = true;
    return;
  }
  for (const SubjectAttribute& attribute : run.Catalogue.Attributes(run.Subject, run.Year)) {
    // A negative limit means none, whereas 0 is a limit that even a first enrolment exceeds.
    if (attribute.Faculty != run.Faculty || attribute.MostEnrolments < 0) continue;
    // Earlier records are judged by the attributes their subjects have in run.Year, not by those
    // of the year they were taken in.
    const auto carries = [&](const QString& code) {
      return std::ranges::count(run.Catalogue.Attributes(code, run.Year), attribute) > 0;
    };
    QStringList codes;
    for (size_t later = at; later < run.Lines.size(); ++later) {
      if (carries(run.Lines[later].Subject.Code)) codes << run.Lines[later].Subject.Code;
    }
    // Only rows of part 1 are counted, so that an exam recorded in several parts makes one
    // enrolment.
    const auto earlier = std::ranges::count_if(
        *run.Records, [&](const ExamRecord& row) { return row.Part == 1 && carries(row.Subject); });
    // The list and the records count together. With a limit of 3, two earlier records and three
    // lines from here on, 3 + 2 is above 3, so all three codes go to the reported list, not just
    // the surplus two.
    if (codes.size() + earlier <= attribute.MostEnrolments) continue;
    reported << codes;
    const Wording text{ "V tomto zápise by byl překročen max. počet zapisů předmětu (%1) s atributem %2",
                        "V tomto zapise by byl prekrocen max. pocet zapisu predmetu (%1) s atributem %2" };
    run.Report(Finding::Barred, text.Arg(codes.join(','), attribute.Code));
  }
}

bool IsOnceAYear(const RunningEnrolment& run, const CatalogueSubject& subject) {
  return !subject.Repeatable && subject.FirstSemester == 3 && Settings().YearlyRuleFaculties.Contains(run.Faculty);
}

static bool IsLifelongWithoutLimits(const RunningEnrolment& run) {
  return IsOneOf(run.StudyKind, "IOPU") && run.Rules.pmCZVZapsatOpakovane;
}

static QString TermOf(const ExamLine& exam) { return QString("%1/%2").arg(exam.Year).arg(exam.Semester); }

// Why an earlier record excludes the enrolment altogether; empty when it does not.
static Wording Obstacle(const RunningEnrolment& run, const EnrolmentLine& line, const ExamLine& exam) {
  const bool sameSemester = exam.Semester == line.Semester;
  if (sameSemester && exam.Year == run.Year)
    return Wording{ "už zapsán v %1", "already registered in %1" }.Arg(TermOf(exam));
  if (exam.Type.size() == 1 && IsOneOf(exam.Type, "1DIM")) {
    return {
      "opakovaný zápis části státní závěrečné zkoušky je vyloučen",
      "repeated enrolment in subjects that are classified as parts of the final state examination is not allowed"
    };
  }
  const bool goesOn = sameSemester || line.Subject.FirstSemester != 3;  // it may be taught in the other one by now
  // A record holds from its own year up to the year it was moved to. One of 2022 with MovedTo 2023
  // still stands in the way in 2023, but not in 2024, when a new enrolment counts as a repetition.
  if (!goesOn || run.Year < exam.Year || run.Year > exam.MovedTo) return {};
  if (exam.Fulfilment == 'N' && !CanBeFinishedIn(run.Year, run.Study, exam.Pair))
    return {};  // his last attempt came later
  const QString semester = line.Subject.Semesters == 1 ? "/" + QString::number(exam.Semester) : QString();
  return Wording{ "už povoleno plnění v %1%2", "fulfilment already allowed in %1%2" }.Arg(exam.MovedTo, semester);
}

// He may try again in the summer what he has failed in the winter, and nothing before. A generation for a list leaves
// it out itself, unless he has asked for it.
static Wording WhyNotInBothSemesters(const RunningEnrolment& run, const EnrolmentLine& line, const ExamLine& exam) {
  if (exam.Year != run.Year && exam.MovedTo != run.Year) return {};
  const Wording enrolled{ "už zapsán v %1", "already registered in %1" };
  if (IsOnceAYear(run, line.Subject))
    return Wording{ "smí se zapsat jednou ročně, ", "can be registered once a year only, and " } + enrolled;
  // In the current year, once DueSemester gives 2, a failed record of semester 1 does not pass the
  // test 1 >= 2 and the summer attempt is open. While it gives 1, the same record still brings the
  // objection.
  const bool goesOn = exam.Year == run.Year && exam.Fulfilment == 'N' && exam.Semester >= DueSemester(run.Year);
  return goesOn && !run.Batch && !line.Subject.Repeatable ? enrolled : Wording();
}

static void CheckFulfilledBefore(RunningEnrolment& run, const ExamLine& exam, EarlierEnrolments& earlier) {
  // The count is cleared, so this fulfilled enrolment and those walked before it do not use up the
  // limit. Records that the walk reaches afterwards still add to it.
  if (IsLifelongWithoutLimits(run) || (run.StudyKind == 'D' && run.Rules.pmPGSZapsatOpakovane)) {
    earlier.Counted = 0;
    return;
  }
  const bool improved = run.MayImprove && exam.Result == '3';
  if (improved) run.Findings.Improved.push_back({ run.Subject, TermOf(exam) });
  const Wording text{ "neopakovatelný, splněn v %1", "non-repeatable, and fulfilled in %1" };
  run.Report(improved ? Finding::Note : Finding::Barred, text.Arg(TermOf(exam)));
  // Reported makes CheckRepeatedEnrolment skip the limits, so that a subject already barred gets
  // no second complaint. A result of '3' that may be improved leaves them in force.
  earlier.Reported = earlier.Reported || !improved;
}

EarlierEnrolments CheckEarlierEnrolments(RunningEnrolment& run, const EnrolmentLine& line) {
  EarlierEnrolments earlier;
  // Walking backwards makes the first match the one whose years are kept below as the latest
  // enrolment. This rests on run.Exams being in order of time.
  for (auto exam = run.Exams.rbegin(); exam != run.Exams.rend(); ++exam) {
    if (exam->Subject != run.Subject) continue;
    if (const Wording obstacle = run.FullCheck ? Obstacle(run, line, *exam) : Wording(); !obstacle.IsEmpty()) {
      run.Report(Finding::Barred,
                 run.Batch ? obstacle : Wording{ "nezapíše se, ", "will not be registered, " } + obstacle);
      // A fresh result is returned, so the counts gathered so far are dropped and
      // CheckRepeatedEnrolment learns only that there is a finding.
      return { .Reported = true };
    }
    if (const Wording why = run.FullCheck ? WhyNotInBothSemesters(run, line, *exam) : Wording(); !why.IsEmpty()) {
      run.Report(Finding::Objection, why.Arg(TermOf(*exam)));
      earlier.Reported = true;
    }
    // Total also counts repeatable subjects, because the attempt number is made from it, while
    // Counted is what the limits are measured against.
    ++earlier.Total;
    if (line.Subject.Repeatable) continue;
    ++earlier.Counted;
    if (exam->Fulfilment == 'S') CheckFulfilledBefore(run, *exam, earlier);
    if (earlier.Total > 1) continue;
    earlier.LastYear = exam->Year;
    earlier.LastYearOfStudy = exam->YearOfStudy;
    earlier.LastAttended = std::max(exam->Year, exam->MovedTo);
  }
  return earlier;
}

namespace {
struct RepeatLimit {
  int Enrolments = 0;
  bool Immediately = false;  // a failed subject must be enrolled again in the next year of study
  Wording Kind = {};         // of the subject, where the limit depends on it
};
}  // namespace

static RepeatLimit GetRepeatLimit(const RunningEnrolment& run) {
  if (run.Plan.isEmpty()) return { ProgrammeMaxRepeats };
  const TParamsF& rules = run.Rules;
  const bool bachelor = run.StudyKind == 'B';
  RepeatLimit compulsory{ bachelor ? rules.pmZkMaxZapisPBc : rules.pmZkMaxZapisP,
                          rules.pmZkZapisHnedP,
                          { "povinný ", "mandatory " } };
  const RepeatLimit elective{ bachelor ? rules.pmZkMaxZapisPVBc : rules.pmZkMaxZapisPV,
                              rules.pmZkZapisHnedPV,
                              { "povinně volitelný ", "elective " } };
  const RepeatLimit optional{ bachelor ? rules.pmZkMaxZapisVBc : rules.pmZkMaxZapisV, rules.pmZkZapisHnedV };
  // With 1, a single earlier enrolment already reaches the limit, so any repetition of a
  // compulsory subject gets an objection.
  if (HasCompulsorySubjectsCheck(run.Plan, "1")) compulsory.Enrolments = 1;

  const bool sameLimit = compulsory.Enrolments == elective.Enrolments && elective.Enrolments == optional.Enrolments;
  const bool sameRule = compulsory.Immediately == elective.Immediately && elective.Immediately == optional.Immediately;
  // With both lists empty it cannot be told which role the subject has, so a value is used only
  // where the three roles agree. Limits of 2, 2 and 3 give ProgrammeMaxRepeats.
  if (run.Compulsory.isEmpty() && run.Elective.isEmpty())
    return { sameLimit ? optional.Enrolments : ProgrammeMaxRepeats, sameRule && optional.Immediately };
  // The optional limit has no Kind, so the finding names no role where the role made no
  // difference.
  if (sameLimit && sameRule) return optional;
  return run.Compulsory.contains(run.Subject) ? compulsory : run.Elective.contains(run.Subject) ? elective : optional;
}

// Writes a line as soon as it is longer than 40 characters, and returns the rest.
static QString InformInLines(const QStringList& entries, const std::function<void(const QString&)>& write) {
  QString line;
  for (const QString& entry : entries) {
    line += line.isEmpty() ? entry : ", " + entry;
    if (line.size() > 40) write(std::exchange(line, {}));
  }
  return line;
}

// Returns whether the subject and those that may replace it stay within the limit together.
static bool CheckInterchangeCount(RunningEnrolment& run, const RepeatLimit& limit, EarlierEnrolments& earlier) {
  QStringList codes = LoadRequisites(
      { .Subject = run.Subject, .Year = run.Year, .Study = run.Study, .Kind = 'Z', .WithGroups = false });
  if (codes.isEmpty()) return true;
  codes << run.Subject;
  Protocol entries;
  Wording word{ "zapisuje: ", "registering: " };
  for (const EnrolmentLine& line : run.Lines) {
    if (codes.contains(line.Subject.Code)) entries.Add(std::exchange(word, {}) + Wording{ line.Subject.Code });
  }
  ExamRecords records = *run.Records;
  std::erase_if(records, [&](const ExamRecord& row) { return row.Part != 1 || !codes.contains(row.Subject); });
  std::ranges::stable_sort(records, {}, [](const ExamRecord& row) { return std::tie(row.Year, row.Subject); });
  word = { "zapsáno: ", "registered: " };
  for (const ExamRecord& record : records) {
    entries.Add(std::exchange(word, {}) + Wording{ QString::number(record.Year) + "/" + record.Subject });
    // The rows come in order of year, so the last one wins. An interchangeable subject taken later
    // than this one thereby becomes the basis of CheckImmediateRepetition.
    earlier.LastYear = record.Year;
    earlier.LastYearOfStudy = record.YearOfStudy;
    earlier.LastAttended = std::max(record.Year, record.MovedTo);
  }
  // The entries include the lines being enrolled now, hence <= here against >= in IsWithinLimit.
  // With a limit of 2, one line and one record pass; one line and two records do not.
  if (entries.Czech.size() <= limit.Enrolments) return true;

  const Wording text{ "%1se záměnnostmi překročen počet povolených zápisů (%2)",
                      "%1number of allowed registrations (including interchangeabilities) exceeded (%2)" };
  run.Report(Finding::Objection, text.Arg(limit.Kind, limit.Enrolments));
  const QString czech = InformInLines(entries.Czech, [&](const QString& line) { run.Inform(line, {}); });
  const QString english = InformInLines(entries.English, [&](const QString& line) { run.Inform({}, line); });
  run.Inform(czech, english);
  return false;
}

static bool IsWithinLimit(RunningEnrolment& run, const EnrolmentLine& line, const RepeatLimit& limit,
                          EarlierEnrolments& earlier) {
  if (limit.Enrolments >= kNoLimit) return true;
  if (earlier.Counted >= limit.Enrolments) {
    const Wording text{ "%1už byl zapsán %2x", "%1has already been registered %2 times" };
    run.Report(Finding::Objection, text.Arg(limit.Kind, earlier.Counted));
    return false;
  }
  // Attempt is 1 for the second line of a subject that is listed for both semesters. With a limit
  // of 2 and one earlier enrolment, the first line passes at 1 + 0 and the second is stopped at 1
  // + 1.
  if (earlier.Counted + line.Attempt >= limit.Enrolments) {
    const Wording text{ "V tomto zápise je překročen max. počet zapisů předmětu (%1)",
                        "V tomto zapise je prekrocen max. pocet zapisu predmetu (%1)" };
    run.Report(Finding::Objection, text.Arg(limit.Enrolments));
    return false;
  }
  return !Settings().InterchangeCountFaculties.Contains(run.Faculty) || CheckInterchangeCount(run, limit, earlier);
}

static void CheckImmediateRepetition(RunningEnrolment& run, const EarlierEnrolments& earlier) {
  // A step of one year of study is immediate. From year 1 to year 3 the step is 2, and the
  // calendar years in between are then searched.
  const int yearsOfStudy = run.YearOfStudy - earlier.LastYearOfStudy;
  if (earlier.LastYearOfStudy <= 0 || yearsOfStudy <= 1) return;
  // A year in which the subject was not taught excuses the delay; the first one in which it was
  // brings the only objection.
  for (int year = earlier.LastAttended + 1; year < run.Year; ++year) {
    const CatalogueSubject* subject = run.Catalogue.Subject(run.Subject, year);
    if (!subject || subject->Taught != 'V') continue;
    const Wording reason =
        run.Year - earlier.LastYear == yearsOfStudy
            ? Wording{ " a předmět byl mezitím vyučován", " and the subject has been taught in the meantime" }
            : Wording{ ", ale nestuduje rovnoměrně", " but not studying uniformly" };
    const Wording late{ "Nezapisuje v bezprostředně následujícím ročníku",
                        "Not registered in the immediately following year" };
    run.Report(Finding::Objection, late + reason);
    return;
  }
}

static bool HasCourseCreditForRepeat(const RunningEnrolment& run) {
  return std::ranges::any_of(*run.Records, [&](const ExamRecord& row) {
    return row.Subject == run.Subject && IsOneOf(row.Type.mid(row.Part - 1), "*X") &&
           (IsOneOf(row.CreditResult, "ZPSU") || IsOneOf(row.SemesterResult, "SU"));
  });
}

void CheckRepeatedEnrolment(RunningEnrolment& run, EnrolmentLine& line, EarlierEnrolments earlier) {
  if (!line.Subject.Repeatable && !earlier.Reported && !IsLifelongWithoutLimits(run)) {
    const RepeatLimit limit = GetRepeatLimit(run);
    // The limit check has to come first: it may move the last enrolment in earlier to an
    // interchangeable subject, and an exceeded limit makes the question of immediacy needless.
    if (IsWithinLimit(run, line, limit, earlier) && limit.Immediately) CheckImmediateRepetition(run, earlier);
  }
  const int before = earlier.Total + line.Attempt;
  if (before == 0) return;
  // From here on Attempt is the ordinal number of the enrolment, no longer the count of lines
  // before it in the list. Two earlier records and an Attempt of 1 give 4; anything from 8 up
  // gives 9. This must therefore follow the limit check and run once for a line.
  line.Attempt = std::min(before, 8) + 1;
  if (line.Subject.RepeatNeedsCredit && !HasCourseCreditForRepeat(run)) {
    run.Report(
        Finding::Objection,
        { "není splněný zápočet pro opakovaný zápis předmětu",
          "for the repeated registration of the subject, the course credit is needed and it has not been obtained" });
  }
}
