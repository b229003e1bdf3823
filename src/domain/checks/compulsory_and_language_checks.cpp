/*
 * Judges a student's enrolments against the compulsory and elective subjects of the plan and
 * writes the findings in Czech and English. The checks take a TermCheck, pick records of its Run,
 * add lines to check.Lines and, except for the list of repeated enrolments, return 'S' or 'N'.
 * Most of them go through ForRecords, which drops records whose subject the catalogue does not
 * have. The two checks of unfulfilled compulsory subjects share IsOpenCompulsorySubject, which
 * decides whether a failed record still matters. HasCompulsorySubjectsCheck needs only a plan and
 * a term, and its answer moves the limit up to which CheckEarlierCompulsorySubjects looks back.
 */
#include "domain/checks/compulsory_and_language_checks.h"

#include "common/sql/statements.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/running_check.h"
#include "domain/codelists/code_list_metadata.h"

// These checks read only the first digit of a term as its year of study.
static int FirstDigit(const QString& term) { return term.left(1).toInt(); }
// The second character decides: "2Z" is the winter of the second year, and anything else in that
// place, or nothing, reads as summer.
static bool IsWinter(const QString& term) { return term.mid(1, 1) == "Z"; }

bool HasCompulsorySubjectsCheck(const QString& plan, const QString& term) {
  // A term that does not begin with a digit from 1 to 9 gives 0 and is answered without a query.
  if (FirstDigit(term) == 0) return false;
  return CatalogueReader().Once({ "compulsory check", plan, term }, [&] {
    const QString sql = R"(
      select count(*)
        from PLANY pl
        join MV_PLAN2PLANY p on p.PLANY_KOD = pl.KOD
        join MV_KREDITY k on k.MV_PLAN_ID = p.MV_PLAN_ID
       where pl.KOD = :PLAN and pl.FPOVNASLUSEK = 'T' and k.ROCNIK = :YEAR and k.SEMESTR = :SEMESTER)";
    const QVariantMap values{ { "PLAN", plan },
                              { "YEAR", FirstDigit(term) },
                              { "SEMESTER", IsWinter(term) ? "1" : "2" } };
    return Value(sql, values, "Chyba při hledání kontroly povinných předmětů.").toInt() > 0;
  });
}

// Calls `take` with each record that `wanted` accepts and whose subject the catalogue has in the record's year.
static void ForRecords(RunningCheck& run, const auto& wanted, const auto& take) {
  for (const ExamRecord& record : run.Records) {
    // Test and `take` alternate record by record, so the next test already sees what `take` has
    // changed. CheckFailedStateExamAttempts relies on this to name a subject once.
    if (!wanted(record)) continue;
    if (const CatalogueSubject* subject = run.Catalogue.Subject(record.Subject, record.Year)) take(record, *subject);
  }
}

// A failed record says nothing of a subject that was passed at another enrolment, or replaced, nor of one that stands
// in a small group which others have fulfilled. It may be of what stands in place of the subject, as its former code.
static bool IsOpenCompulsorySubject(RunningCheck& run, const ExamRecord& failed) {
  const bool interchange = run.Catalogue.Plan(run.Plan).AllowsInterchange;
  // A subject code and the entry of a group go through the same query, each as its Code, and are
  // compared with what is passed by now.
  const auto isMet = [&](const QString& subjectOrGroup) {
    const ObligationQuery passed{
      .Code = subjectOrGroup, .Year = run.Year, .Study = run.Study.Id, .UseInterchangeable = interchange
    };
    return IsObligationMet(passed, run.PassedByNow);
  };
  // The failed subject has to be among the requisites of kind 'Z' of the planned one, ended ones
  // included, and the planned year must not be later than the failed record's: a subject planned
  // for year 3 is not held against a failure in year 2. A planned year that is no number reads as
  // 0 and so fits a record from year 0 on.
  const auto isReplacedByFailed = [&](const PlanSubject& subject) {
    const RequisiteQuery others{
      .Subject = subject.Code, .Year = run.Year, .Study = run.Study.Id, .Kind = 'Z', .WithEnded = true
    };
    return interchange && subject.YearOfStudy.toInt() <= failed.YearOfStudy &&
           LoadRequisites(others).contains(failed.Subject);
  };
  // One matching entry of the plan is enough. The subject and its group must both be unfulfilled,
  // for either of them being met settles the obligation. The comparisons of plain fields stand
  // before the tests that have to look up requisites or passed subjects.
  return std::ranges::any_of(run.Catalogue.PlanSubjects(run.Plan, run.Year), [&](const PlanSubject& subject) {
    return subject.Block == 'A' && !subject.Interchangeable &&
           (subject.Code == failed.Subject || isReplacedByFailed(subject)) && !isMet(subject.Code) &&
           !isMet(subject.Entry);
  });
}

static void AddUnderlined(Protocol& lines, const Wording& heading) {
  lines.Add(heading);
  lines.AddRule('-', heading);
}

QChar CheckEarlierCompulsorySubjects(TermCheck& check) {
  RunningCheck& run = check.Run;
  const int year = FirstDigit(check.Term);
  const bool afterWinter = !IsWinter(check.Term) && HasCompulsorySubjectsCheck(run.Plan, CheckTermOf(year, 1));
  // For a winter term of year 3 this is 4, the summer of year 2. For the summer term of year 3 it
  // is 5, the winter just past, if the plan has a check at that winter term, and otherwise 4
  // again.
  const int lastSemester = 2 * year - (afterWinter ? 1 : 2);  // counted from the beginning of the study
  const auto isOverdue = [&](const ExamRecord& record) {
    // A record without a result counts as well, unlike in ListUnfulfilled, which wants a plain
    // 'N'. Year 2 and semester 2 give 2 * 2 + 2 - 2 = 4. Records with an unknown, negative year
    // are left out, since they cannot be placed in this order.
    return record.Fulfilment != 'S' && record.YearOfStudy >= 0 &&
           2 * record.YearOfStudy + record.Semester - 2 <= lastSemester && IsOpenCompulsorySubject(run, record);
  };

  AddUnderlined(check.Lines, { "Povinné předměty nesplněné v předchozích úsecích studia",
                               "Compulsory courses not completed before this year/semester" });
  QChar verdict = 'S';
  QStringList named;
  ForRecords(run, isOverdue, [&](const ExamRecord&, const CatalogueSubject& subject) {
    // A subject enrolled in several years has several records but is named once.
    if (named.contains(subject.Code)) return;
    named << subject.Code;
    check.Lines.Add(Wording{ "NESPLNĚNO: %1 %2", "FAILED: %1 %2" }.Arg(subject.Code, subject.Name));
    verdict = 'N';
  });
  AddVerdictBlock(check.Lines, verdict);
  return verdict;
}

static QChar ListUnfulfilled(TermCheck& check, const Wording& heading, const auto& wanted) {
  RunningCheck& run = check.Run;
  const auto isOpen = [&](const ExamRecord& record) {
    return record.Fulfilment == 'N' && wanted(record) && IsOpenCompulsorySubject(run, record);
  };
  // The rows are collected apart, so that the heading appears only if there is something below it.
  // With no rows the check adds no line and returns 'S'.
  Protocol rows;
  ForRecords(run, isOpen, [&](const ExamRecord& record, const CatalogueSubject& subject) {
    const QString number = QString::number(record.Semester);
    // Only the list of third attempts can show "?", because the one of earlier years asks for a
    // year of at least 0.
    const QString yearOfStudy = record.YearOfStudy < 0 ? "?" : QString::number(record.YearOfStudy);
    rows.Add(Wording{ "%1, %2, %3. ročník, %4, %5/%6", "%1, %2, %3. year, %4, %5/%6" }.Arg(
        subject.Code, subject.Name, yearOfStudy, Wording{ GetCodeName("ZSEM", number), number }, record.Year,
        record.MovedTo ? QString::number(record.MovedTo) : QString()));
  });
  if (rows.Czech.isEmpty()) return 'S';
  check.Lines.Add(heading.Arg(run.Suffix));
  check.Lines.Add(Wording{ "(kód předmětu, jméno předmětu, ročník, semestr, akad.rok/akad.rok 2)",
                           "(subject code, subject name, year, term, acad.year/acad.year 2)" });
  check.Lines.Add(rows);
  return 'N';
}

// The dean may have granted a fourth attempt. Of a course credit a faculty or a subject may allow up to five.
static bool HasFailedForGood(const RunningCheck& run, const ExamRecord& record) {
  constexpr int kThird = 3;
  if (record.Attempt >= kThird) return true;
  const QString allowed = R"(
    select max(FCE_VRAT_POCTY_ZAPPOKUSU(:KIND, :STUDY_KIND, PFAKULTA, VPOCZAPOCET))
      from POVINN
     where POVINN = :SUBJECT and :YEAR between VPLATIOD and VPLATIDO)";
  // Below three credit attempts the allowance is not queried. With 5 allowed, the third and fourth
  // failure leave the subject open and the fifth closes it.
  return record.CreditAttempt >= kThird &&
         record.CreditAttempt >= Value(allowed, { { "KIND", record.Type.mid(record.Part - 1, 1) },
                                                  { "STUDY_KIND", QString(run.Study.Kind) },
                                                  { "SUBJECT", record.Subject },
                                                  { "YEAR", QString::number(record.Year) } })
                                     .toInt();
}

QChar CheckUnfulfilledCompulsorySubjects(TermCheck& check) {
  const int year = FirstDigit(check.Term);
  // Without compulsory subjects in the plan, or without a year in the term, the result is 'S' and
  // neither of the two entries gets into the log.
  if (check.Run.Compulsory.OfPlan.isEmpty() || year == 0) return 'S';
  // The limit is the whole year here: at a term of year 3 the records of years 0 to 2 are listed,
  // and the winter of year 3 is not, even in summer. The second list below ignores the year, so
  // one record may stand in both.
  const QChar ofEarlierYears =
      ListUnfulfilled(check,
                      { "Student má v předchozích úsecích zapsané povinné předměty, které NESPLNIL%1:",
                        "The student has unfulfilled compulsory courses in previous semesters%1:" },
                      [&](const ExamRecord& record) { return record.YearOfStudy >= 0 && record.YearOfStudy < year; });
  check.Run.Log.Add({ .Kind = '1', .Verdict = ofEarlierYears });
  check.Lines.Add();
  const QChar ofThirdAttempts =
      ListUnfulfilled(check,
                      { "Student má zapsané povinné předměty, které NESPLNIL na třetí termín%1:",
                        "The student has unfulfilled compulsory courses, které NESPLNIL na třetí termín%1:" },
                      [&](const ExamRecord& record) {  // of a choice he may take another one
                        return check.Run.Irreplaceable.contains(record.Subject) && HasFailedForGood(check.Run, record);
                      });
  check.Run.Log.Add({ .Kind = '2', .Verdict = ofThirdAttempts });
  return CombineCheckResult(ofEarlierYears, ofThirdAttempts);
}

QChar CheckForeignLanguageCredits(TermCheck& check, const CheckDefinition& item) {
  RunningCheck& run = check.Run;
  const QString& language = item.Values[0];
  const QStringList required = LoadRequiredSubjects(run.Plan, run.Year, run.Study.Id).OfPlan;
  // Being fulfilled by the date is not enough: the record must also be a required subject of the
  // plan and have its pair among the lines the run has accepted as fulfilled.
  const auto counts = [&](const ExamRecord& record) {
    return record.Fulfilment == 'S' && record.IsBy(run.Until) && required.contains(record.Subject) &&
           std::ranges::count(run.Fulfilled, record.Pair, &ExamLine::Pair) > 0;
  };

  const Wording heading{ "Kredity z P+PV předmětů v cizím jazyce (%1)",
                         "Credids for M+E subjects in foreign language (%1)" };
  AddUnderlined(check.Lines, heading.Arg(CodeWording("JAZYK", language)));
  int total = 0;
  ForRecords(run, counts, [&](const ExamRecord& record, const CatalogueSubject& subject) {
    // If the definition names no language, nothing is counted. The total stays 0 and the check
    // passes only if it asks for no credits.
    if (language.isEmpty() || subject.TeachingLanguage != language) return;
    check.Lines.Add(Wording{ QString("  %1 ").arg(record.Credits, 2) + subject.Code + " " } + subject.Name);
    total += record.Credits;
  });
  check.Lines.Add(Wording{ "Celkový počet získaných kreditů: %1", "Total number of credits: %1" }.Arg(total));
  check.Lines.Add(RequiredCreditsLine({ "Splnil/a", "Fulfilled" }, item.Number(2)));
  // Reaching the number is enough: with 10 required, 10 credits give 'S' and 9 give 'N'.
  const QChar verdict = total < item.Number(2) ? 'N' : 'S';
  AddVerdictBlock(check.Lines, verdict);
  return verdict;
}

QChar CheckFailedStateExamAttempts(TermCheck& check) {
  RunningCheck& run = check.Run;
  const auto isFailed = [](const ExamRecord& record) {
    return record.SemesterResult == 'N' && record.Type.size() == 1 && IsOneOf(record.Type, "1DIMB");
  };
  std::map<std::pair<QString, int>, int> attempts;  // by subject and part
  ForRecords(run, isFailed, [&](const ExamRecord& record, const CatalogueSubject&) {
    // The attempts of all failed records of one subject and part are added up. Records with 1 and
    // 2 make 3, which is over the limit of 2 below, and so does a single record with 3; two
    // records with 1 each make 2 and pass.
    attempts[{ record.Subject, record.Part }] += record.Attempt;
  });
  QChar verdict = 'S';
  // Looking up a missing pair creates it with 0. So a pair without failures is not exhausted, nor
  // is one that has been erased after its first line.
  const auto isExhausted = [&](const ExamRecord& record) { return attempts[{ record.Subject, record.Part }] > 2; };
  ForRecords(run, isExhausted, [&](const ExamRecord& record, const CatalogueSubject& subject) {
    attempts.erase({ record.Subject, record.Part });  // its first record stands for all
    if (std::exchange(verdict, 'N') == 'S')
      check.Lines.Add(Wording{ "Student má nesplněný státnicový předmět na třetí pokus:" });
    check.Lines.Add(
        Wording{ "%1 %2, %3-%4", "%1 %2, %3-%4" }.Arg(subject.Code, subject.Name, record.Year, record.Semester));
  });
  run.Log.Add({ .Kind = '3', .Verdict = verdict });
  return verdict;
}

// Gives no verdict and only lists. Each list writes its blank line and heading with its first
// subject, so a list without repeated subjects leaves no trace.
void CheckRepeatedEnrolments(TermCheck& check) {
  RunningCheck& run = check.Run;
  std::map<QString, int> enrolments;
  // Only part 1 counts, as a subject in two parts has a record for each: enrolled in two years it
  // has four records but counts 2.
  for (const ExamRecord& record : run.Records) enrolments[record.Subject] += record.Part == 1;
  const auto list = [&](const SubjectClass& subjects, const Wording& heading) {
    bool first = true;
    for (const auto& [code, count] : enrolments) {
      if (count < 2 || !subjects.Contains(code)) continue;
      if (std::exchange(first, false)) {
        check.Lines.Add();
        check.Lines.Add(heading);
      }
      check.Lines.Add(Wording{ "%1 %2 - zapsáno %3x", "%1 %2 - registered %3 times" }.Arg(
          code, run.Catalogue.SubjectName(code, run.Year), count));
    }
  };
  list(run.Compulsory,
       { "Povinné předměty, které má student víckrát zapsané", "Mandatory subjects registered multiple times" });
  list(run.Elective, { "Povinně volitelné předměty, které má student víckrát zapsané",
                       "Elective subjects registered multiple times" });
}
