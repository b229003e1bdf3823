/*
 * Takes a list of proposed subjects through the checks and removes the lines that are rejected.
 * CheckEnrolment loads the examinations and the plan, CheckEachSubject looks at one line after
 * another, then the requisites are checked among the lines that are left, and credits are noted
 * last. The steps share a RunningEnrolment: Examine names the current subject, Report writes a
 * finding and decides by its kind whether the subject is rejected, and the loop over the subjects
 * then reads Rejected and erases the line.
 */
#include "domain/checks/enrolment_check.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/credit_checks.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/running_enrolment.h"
#include "domain/documents/attachments/attachment_rules.h"
#include "domain/rules/programme_limits.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"

// Has to run before the first Report on a subject; otherwise that subject would inherit the name
// and the rejection of the one before.
void RunningEnrolment::Examine(const QString& subject) {
  Subject = subject;
  Rejected = false;
}

// The kind of the finding decides what happens. Barred and Requisite reject in every mode,
// Objection and Duplicate in a batch or with RejectAll, and Note with RejectAll alone. Outside
// these modes an objection is written as an error while the line stays in the list.
void RunningEnrolment::Report(Finding finding, const Wording& text) {
  if (finding == Finding::Information) return Inform(text.Czech, text.In(Language::English));
  const bool always = finding == Finding::Barred || finding == Finding::Requisite;
  Rejected = Rejected || RejectAll || always || (Batch && finding != Finding::Note);
  if (RejectAll) return;
  const QString mark = finding == Finding::Barred || finding == Finding::Duplicate ? "!!! " : "";
  const Wording name = Catalogue.SubjectName(Subject, Year);
  const auto line = [&](Language language) {
    const QString said = finding == Finding::Note ? text.In(language) : SetFirstLetterCase(text.In(language), true);
    return mark + Subject + " " + PadOrCut(name.In(language), 20) + "..." + said;
  };
  (finding == Finding::Note ? Findings.Notes : Findings.Errors)
      .Add(Wording{ line(Language::Czech), line(Language::English) });
}

void RunningEnrolment::Inform(const QString& czech, const QString& english) {
  Rejected = Rejected || RejectAll;
  if (RejectAll) return;
  // 24 is the width that Report puts between the code and its text: a space, a name of 20 and
  // three dots. The text thus starts below that of a finding without a mark.
  const QString indentation(Subject.size() + 24, ' ');
  if (!czech.isEmpty()) Findings.Errors.Czech << indentation + czech;
  if (!english.isEmpty()) Findings.Errors.English << indentation + english;
}

Wording RunningEnrolment::Named(const QString& code) {
  return Wording{ code + "-" } + Catalogue.SubjectName(code, Year);
}

// Block A is read twice: with interchangeable subjects for Compulsory, and without them for
// Irreplaceable, so that the two can be told apart.
static void LoadPlanBlocks(RunningEnrolment& run) {
  LoadPlanBlockSubjects({ .Plan = run.Plan, .Year = run.Year, .Block = 'A', .WithInterchangeable = true },
                        run.Compulsory);
  LoadPlanBlockSubjects({ .Plan = run.Plan, .Year = run.Year, .Block = 'B', .WithInterchangeable = true },
                        run.Elective);
  LoadPlanBlockSubjects({ .Plan = run.Plan, .Year = run.Year, .Block = 'A' }, run.Irreplaceable);
}

static void CheckEctsCredits(RunningEnrolment& run, const CatalogueSubject& subject) {
  if (run.Year < 2008 || !AtUniversity() || !IsBachelorOrMaster(run.StudyKind) || subject.EctsCredits != 0) return;
  const bool exempt = IsOneOf(subject.Type, "1BDIMPRS") || subject.Type == "-" || subject.Type == "--" ||
                      !subject.Group.isNull() || IsOneOf(subject.PlanPart, "123ABC") ||
                      (subject.Semesters == 1 && subject.Type.startsWith('Z') && subject.WithoutCredits);
  if (!exempt) run.Report(Finding::Barred, { "Nezapíše se - předmět nemá zadané EKredity, doplňte je v Tajemníkovi" });
}

// Runs at the first line of a subject, so the later equal ones are gone before the loop reaches
// them. Three lines for the same semester become one and are reported as 3; a line for the other
// semester stays.
static void DropDuplicates(RunningEnrolment& run, size_t at) {
  const EnrolmentLine& line = run.Lines[at];
  const auto later = run.Lines.begin() + qsizetype(at) + 1;
  const auto isSame = [&](const EnrolmentLine& other) { return other.Subject.Code == line.Subject.Code; };
  const auto dropped = std::remove_if(later, run.Lines.end(), [&](const EnrolmentLine& other) {
    return isSame(other) && other.Semester == line.Semester;
  });
  const int times = int(run.Lines.end() - dropped) + 1;
  // Searched before the erasure, because dropped is no longer valid after it. In front of dropped,
  // a later line with this code can just be one of another semester.
  const bool inBoth = std::any_of(later, dropped, isSame);
  run.Lines.erase(dropped, run.Lines.end());
  if (times > 1) {
    const Wording text{ "v seznamu %1x, zapíše se jednou",
                        "present %1times in the list - will be registered once only" };
    run.Report(Finding::Duplicate, text.Arg(times));
  }
  if (inBoth && IsOnceAYear(run, line.Subject)) {
    run.Report(Finding::Objection, { "v seznamu pro oba semestry, smí se zapsat jednou ročně",
                                     "present for both semesters in the list - can be registered once a year only" });
  }
}

// Who has enrolled the subject in advance has a place in it.
static void CheckCapacity(RunningEnrolment& run, const EnrolmentLine& line) {
  const CatalogueSubject& subject = line.Subject;
  const QVariantMap values{ { "STUDY", run.Study },
                            { "SUBJECT", subject.Code },
                            { "YEAR", QString::number(run.Year) },
                            { "SEMESTER", QString::number(line.Semester) } };
  const QString own = R"(
    select count(*)
      from PZAPIS
     where PZSIDENT = :STUDY and PZPOVINN = :SUBJECT and PZSEMZAC = :SEMESTER and PZSKR = :YEAR and PZVERSE = '1')";
  const QString all = R"(
    select PPOCET, PPOCET_ZK from POCET_ZKOUS where PPOVINN = :SUBJECT and PSKR = :YEAR and PSEM = :SEMESTER)";
  try {
    if (Value(own, values, "Chyba při kontrole předběžného zápisu (kapacita):").toInt() > 0) return;
    QueryRows taken = Rows(all, values, "Chyba při kontrole kapacity:");
    // With a capacity of 20, a count of 19 leaves a place and 20 does not; a capacity of 0 is full
    // from the start. Subjects with a negative capacity do not get here.
    if (taken["PPOCET"].AsInt() < subject.Capacity) return;
    const Wording text{ "Naplněna kapacita předmětu=%1, k zápisu celkem: %2, už zapsáno: %3" };
    // With several faculties, a full subject of another faculty is barred. Otherwise the full
    // capacity is an objection, which leaves the line in the list unless RejectAll is set.
    run.Report(IsMultiFaculty && subject.Faculty != run.Faculty ? Finding::Barred : Finding::Objection,
               text.Arg(subject.Capacity, taken["PPOCET"].AsInt(), taken["PPOCET_ZK"].Text()));
  } catch (const DbError& error) {
    // A failed query costs no more than this check: its message is added to the findings and the
    // examination of the subject goes on.
    run.Report(Finding::Information, { error.Text.simplified() });
  }
}

static void CheckTeaching(RunningEnrolment& run, const CatalogueSubject& subject) {
  // Asked before TeachingCheck, so a subject in preparation is reported even when teaching is not
  // to be checked.
  if (subject.Taught == 'P') {
    run.Report(run.FullCheck ? Finding::Barred : Finding::Note,
               { "Nezapíše se - předmět je v přípravě", "in preparation" });
    return;
  }
  if (!run.TeachingCheck || subject.Taught == 'V') return;
  QStringList others = LoadRequisites({ .Subject = subject.Code,
                                        .Year = run.Year,
                                        .Study = run.Study,
                                        .Kind = 'Z',
                                        .Purpose = RequisiteQuery::AnyPurpose,
                                        .WithGroups = false });
  // The replacements that are kept just extend the text; they do not soften the finding.
  others.removeIf([&](const QString& code) { return run.Catalogue.Subject(code, run.Year)->Taught != 'V'; });
  Wording text{ "není vyučován", "not taught" };
  if (!others.isEmpty()) {
    text +=
        Wording{ ", ale lze jej splnit záměnným vyučovaným předmětem %1", ", but can instead be replaced with %1" }.Arg(
            others.join(", "));
  }
  run.Report(run.FullCheck ? Finding::Objection : Finding::Note, text);
}

// One letter is compared, so at most one objection is raised, and a letter not listed here admits
// every study. With M, degree studies and studies of kind P pass.
static void CheckStudyKind(RunningEnrolment& run, QChar meantFor) {
  const auto object = [&](const Wording& studies) {
    run.Report(Finding::Objection, Wording{ "předmět je určen pro ", "subject intended for " } + studies);
  };
  const QChar kind = run.StudyKind;
  if (meantFor == 'C' && IsDegreeOrRigorous(kind)) object({ "CŽV", "life-long study" });
  if (meantFor == 'D' && kind != 'D') object({ "doktorské studium", "Ph.D. study" });
  if (meantFor == 'P' && !IsBachelorOrMaster(kind)) object({ "pregraduální studia", "undergraduate studies" });
  if (meantFor == 'R' && kind != 'R') object({ "rigorózní řízení", "rigorosum" });
  if (meantFor == 'M' && !IsDegreeStudy(kind) && kind != 'P') {
    object(
        { "bakalářské, magisterské, magisterské navazující a doktorské studium a program CŽV na výkon povolání",
          "Bachelor study, Post-Bachelor study (Master's) and Ph.D. study and lifelong learning programme profession-oriented" });
  }
}

static void CheckMedicalCertificate(RunningEnrolment& run) {
  const QString ofFaculty = ValueOfCode(Settings().CertificateKindByFaculty, run.Faculty);
  // The failures are counted before the call and compared after it, so that a failed read is not
  // taken for a missing certificate.
  const int failures = MainSession().Failures();
  const QDate validTo = GetApprovedAttachmentValidTo(run.Study, ofFaculty.isEmpty() ? "MRSL" : ofFaculty);
  RequireNoFailureSince(failures);
  // With 30 days set, a certificate that ends in 29 days is refused and one that ends in 30 is
  // accepted. A null date is earlier than any valid one, so it leads to the objection too.
  if (validTo < Clock().date().addDays(run.Rules.pmZapisPlatnostDoku))
    run.Report(Finding::Objection, { "nutné lékařské potvrzení", "medical certificate required" });
}

// Every step runs also for a subject that is rejected already, so that all its findings are written.
static void CheckEachSubject(RunningEnrolment& run) {
  QStringList overAttributeLimit;
  // The loop head has no step: after an erasure the next line already stands at this index. The
  // size is read again each time because DropDuplicates also shortens the list, behind the current
  // line.
  for (size_t at = 0; at < run.Lines.size();) {
    EnrolmentLine& line = run.Lines[at];
    run.Examine(line.Subject.Code);
    if (HasEnrolmentCountAttributes) CheckAttributeLimits(run, at, overAttributeLimit);
    if (run.EctsCheck) CheckEctsCredits(run, line.Subject);
    DropDuplicates(run, at);
    if (!run.Batch && run.CapacityCheck && line.Subject.Capacity >= 0) CheckCapacity(run, line);
    if (!run.Batch) CheckTeaching(run, line.Subject);
    const EarlierEnrolments earlier = CheckEarlierEnrolments(run, line);
    CheckStudyKind(run, line.StudyKind);
    if (run.FullCheck && line.Subject.NeedsCertificate) CheckMedicalCertificate(run);
    if (!line.Subject.TimedPrerequisite.isEmpty()) CheckTimedPrerequisite(run, line);
    CheckRepeatedEnrolment(run, line, earlier);
    // Unlike the steps above, this one is skipped for a subject already rejected.
    if (run.WithoutWinter && line.Semester == 1 && !run.Rejected)
      run.Report(Finding::Objection, { "zimní semestr už skončil", "the winter semester is over" });
    if (run.Rejected) {
      run.Lines.erase(run.Lines.begin() + qsizetype(at));
    } else {
      ++at;
    }
  }
}

static void NoteCredits(RunningEnrolment& run) {
  if (!Settings().YearlyRuleFaculties.Contains(run.Faculty) || !IsBachelorOrMaster(run.StudyKind)) return;
  if (run.YearOfStudy <= 0 || run.Plan.isEmpty()) return;
  Protocol& notes = run.Findings.Notes;
  for (const int semester : { 1, 0 }) {
    const QString term = CheckTermOf(run.YearOfStudy, semester);
    // CountMode is the academic year, so credits obtained before it are added to those enrolled in
    // it, and Further adds the lines that are still proposed. The verdict is just written down and
    // rejects nothing.
    const PlanCredits credits = EvaluateCreditCheck({ .Study = run.Study,
                                                      .Faculty = run.Faculty,
                                                      .CreditStudy = true,
                                                      .Plan = run.Plan,
                                                      .Term = term,
                                                      .CountMode = run.Year,
                                                      .Required = LoadRequiredSubjects(run.Plan, run.Year, run.Study),
                                                      .Further = run.Lines });
    if (credits.Verdict == '-') continue;
    if (!notes.Czech.isEmpty()) notes.AddRule('=', 49);
    notes.Add(Wording{ "Kontrola ", "Check " } + CodeWording("KTERMIN", term));
    notes.Add();
    notes.Add(credits.Lines);
  }
}

EnrolmentFindings CheckEnrolment(const EnrolmentCheck& check, EnrolmentLines& lines) {
  RunningEnrolment run{ check, lines };
  const ExamRecords loaded = check.Records ? ExamRecords() : LoadExamRecords(check.Study);
  if (!check.Records) run.Records = &loaded;
  run.Exams = MakeExamLines(*run.Records, '*');
  try {
    if (!run.Plan.isEmpty()) LoadPlanBlocks(run);
  } catch (const Error&) {
    // In program K a plan that cannot be read ends in an empty list and a message; elsewhere the
    // error goes on to the caller.
    if (RunningProgram != 'K') throw;
    lines.clear();
    run.Report(Finding::Information, { "Nelze zjistit P a PV předměty plánu studenta." });
    return run.Findings;
  }

  // Without a plan the limits of the field count: of this study, and not of the one that the main window shows.
  if (run.Compulsory.isEmpty() && run.Elective.isEmpty()) {
    // Also reached with a plan that has no subjects in either block. The limits have to be loaded
    // before the subjects are checked.
    const QVariantMap study{ { "STUDY", run.Study } };
    LoadProgrammeRepeatLimits(Value("select SFID from STUDIUM where SIDENT = :STUDY", study).toString());
  }
  CheckEachSubject(run);
  // Copied after the first round, so that Restore brings back what the requisites removed, but not
  // what was rejected before. The findings about the restored lines remain.
  const EnrolmentLines beforeRequisites = run.Restore ? lines : EnrolmentLines();
  CheckEnrolmentRequisites(run);
  if (run.Restore) lines = beforeRequisites;
  // Comes last, so that restored lines count too.
  if (run.CreditCheck) NoteCredits(run);
  return run.Findings;
}
