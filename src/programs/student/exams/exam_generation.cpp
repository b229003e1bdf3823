/*
 * Takes one study at a time, gathers the subjects that the mode in the options calls for and
 * stores them as exam records or pre-enrolments; the checking mode only lists and counts them.
 * Begin must run first, as it fetches the stamp of the written rows and, for GivenSubjects,
 * prepares rows for the studies to come. Take loads a study, judges its state, lets GatherSubjects
 * fill rows_ and, while go_ holds, lets Write filter a copy and store it. The rows, the plan, the
 * block key and go_ outlast a study, so that consecutive studies of one block skip the gathering.
 * Findings go to errors_ as readable lines and to outcome_ as the result.
 */
#include "programs/student/exams/exam_generation.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/calendar/open_terms.h"
#include "domain/checks/exam_lines.h"
#include "domain/checks/small_groups.h"
#include "domain/checks/state_exam_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/visiting_students.h"
#include "domain/subjects/subject_picker.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/student/exams/graduate_results.h"
#include "programs/student/exams/lacking_subjects.h"
#include "programs/student/exams/missed_semesters.h"
#include "programs/student/exams/subject_code_dialogs.h"
#include "programs/student/record/fulfilment_rules.h"
#include "programs/student/window/study_datasets.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

using enum GenerationMode;

// Frames the lines of one study above and below. ConfirmOtherSubjects recognises it by equality,
// so it must stay the same text in both places.
static const QString kStudyRule(49, '=');
static const QString kBlockMark = "*********************** ";
static const QString kReplaced = "vyřazeno: splněno záměnným předmětem";
constexpr int kMostSubjectsOfGroups = 1000;

// The options are copied, but the list of errors is kept by reference and so must outlive this
// object.
ExamGeneration::ExamGeneration(const GenerationOptions& options, QStringList& errors)
    : options_(options), errors_(errors) {}

bool ExamGeneration::Is(std::initializer_list<GenerationMode> modes) const {
  return std::ranges::find(modes, options_.Mode) != modes.end();
}

// Usable only while Take has study_ set, so not from Begin. It reads the row on which the dataset
// stands at that moment.
QString ExamGeneration::Of(const char* column) const { return (*study_)[column].Text(); }

// ---- the list of errors

void ExamGeneration::Report(const QString& text, const QString& detail, Severity severity) {
  // The short text alone goes into the outcome, while the line for the user also carries the
  // detail. Blocked is only ever raised here: a later finding of the milder kind does not take it
  // back.
  outcome_.Problems << text;
  errors_ << (detail.isEmpty() ? text : text + ": " + detail);
  outcome_.Blocked = outcome_.Blocked || severity == Blocking;
}

// Writes the name of the student once, before his first finding, so it has to be called ahead of
// Report. A student without findings leaves no lines, and headed_ tells Take whether a closing
// rule is due.
void ExamGeneration::Heading() {
  if (!std::exchange(headed_, true)) errors_ << kStudyRule << "***** " + studyText_;
}

// ---- from subjects to enrolment lines

// Takes out every line for which `drops` holds among the lines as they were, and returns the codes.
static QString Remove(EnrolmentLines& lines, const std::function<bool(const EnrolmentLine& line)>& drops) {
  QString codes;
  EnrolmentLines kept;
  for (const EnrolmentLine& line : lines) {
    // Asked exactly once for each line and in order, which RemoveDuplicates relies on, as its test
    // adds to its own set.
    if (drops(line)) {
      // The callers take an empty result to mean that nothing was removed.
      codes += line.Subject.Code + " ";
    } else {
      kept.push_back(line);
    }
  }
  lines = kept;
  return codes;
}

// The first line of each pair of code and semester stays. Of A in 1, A in 2 and A in 1 again, only
// the third goes.
static QString RemoveDuplicates(EnrolmentLines& lines) {
  std::set<std::pair<QString, int>> met;
  return Remove(lines,
                [&](const EnrolmentLine& line) { return !met.emplace(line.Subject.Code, line.Semester).second; });
}

static QString RemoveThoseOfBothSemesters(EnrolmentLines& lines) {
  QHash<QString, int> times;
  // Counted before anything is removed, so both lines of such a subject go and not just the
  // second: nothing here could tell which semester was meant.
  for (const EnrolmentLine& line : lines) ++times[line.Subject.Code];
  return Remove(lines, [&](const EnrolmentLine& line) {
    return !line.Subject.Repeatable && line.Subject.FirstSemester == 3 && times[line.Subject.Code] > 1;
  });
}

// True when nothing was left out.
bool ExamGeneration::PrepareRowsForStudent(const QStringList& selection, bool usualSemester, bool withHeading) {
  // A local copy is passed by pointer, so a value written into it would end with this call and not
  // reach the next student.
  int usual = kUsualSemester;
  rows_ = PrepareSubjectsForEnrolment({ .Selection = selection,
                                        .Year = options_.Year,
                                        .Faculty = faculty_,
                                        .KeptSemester = usualSemester ? &usual : nullptr,
                                        .CountRequisites = !Is({ BlocksIntoPreEnrolment }) })
              .Lines;
  bool whole = true;
  const auto report = [&](const QString& text, const QString& codes) {
    if (codes.isEmpty()) return;
    // The given subjects and the blocks that do not depend on a plan are prepared for many
    // students, so their findings stand under no name.
    if (withHeading) Heading();
    Report(text, codes);
    whole = false;
  };
  // Has to come before the next step. A subject given twice for the same semester would otherwise
  // count as one given for both, and both its lines would go instead of one.
  report("vyřazeno: předměty zadané víckrát", RemoveDuplicates(rows_));
  if (!Is({ BlocksIntoPreEnrolment }) && Settings().YearlyRuleFaculties.Contains(faculty_))
    report("vyřazeno: víckrát neopak. předměty Z,L", RemoveThoseOfBothSemesters(rows_));
  report("vyřazeno: předměty, které nejsou vyučované", RemoveUntaughtSubjects(rows_));
  return whole;
}

bool ExamGeneration::Pick(QStringList& selection, const QString& faculty) {
  return ChooseSubjects(selection, { .Year = options_.Year,
                                     .ForeignFilterEnabled = true,
                                     .FacultyChoice = !CurrentRights.akRef2,
                                     .Faculty = faculty });
}

StudyOutcome ExamGeneration::Begin() {
  const QString rule(70, '-');
  errors_ << rule << Clock().toString("dd.MM.yyyy HH:mm:ss") + QString(10, ' ') + "GENEROVÁNÍ ZKOUŠEK" << rule;
  // Fetched once from the server, so the rows of the whole run carry the same stamp, however long
  // it takes and whatever the clock of the workstation says.
  stamp_ = GetServerDateTime();
  // The other modes depend on the study and gather their subjects in Take.
  if (!Is({ GivenSubjects })) return {};
  faculty_ = CurrentFaculty;
  QStringList selection;
  if (Pick(selection, faculty_)) {
    const QString unknown = ExpandAndValidateSubjects(selection, { .Year = options_.Year, .ExpandSmallGroups = true });
    if (!unknown.isEmpty()) Report("Nenalezeny předměty", unknown);
    PrepareRowsForStudent(selection, false, false);
    if (rows_.empty()) Report("není co generovat");
  } else {
    Report("nevybrány předměty");
  }
  // Here even a single duplicate that was left out stops the run, since these rows would go to
  // each student on the list.
  outcome_.Interrupt = !outcome_.Problems.isEmpty();
  return outcome_;
}

// ---- the subjects of one study

void ExamGeneration::UseLoaded(QStringList selection) {
  // The selection may be changed by this call, so the steps below work with the lines as it leaves
  // them.
  if (const QString unknown = ExpandAndValidateSubjects(selection, { .Year = options_.Year }); !unknown.isEmpty()) {
    Heading();
    Report("nenalezeny předměty", unknown);
  }
  PrepareRowsForStudent(selection, false, true);
  // The codes were collected while the selection was gathered, which is why the gathering methods
  // fill differential_ before they return. The modes that do not collect any leave the set empty
  // for the whole run.
  for (EnrolmentLine& row : rows_) row.Differential = differential_.contains(row.Subject.Code);
  ReportChangedSemesters(selection);
}

// A subject is enrolled when it is taught, whatever semester was asked for.
void ExamGeneration::ReportChangedSemesters(const QStringList& selection) {
  QStringList changed;
  for (const QString& text : selection) {
    const SelectionLine asked = ReadSelectionLine(text);
    const auto isElsewhere = [&](const EnrolmentLine& row) {
      return row.Subject.Code == asked.Subject && row.Subject.FirstSemester != 3 && row.Semester != asked.Semester;
    };
    // Only a wish for one particular semester can be compared. A 0 or 3 would differ from a row in
    // 1 or 2 and be reported as a change.
    if (asked.Semester == 0 || asked.Semester == 3) continue;
    // A subject asked for in 1 whose row stands in 2 is listed as "code z 1 do 2". Rows of
    // subjects taught in both semesters are passed over, as there the semester is a matter of
    // choice.
    if (const auto row = std::ranges::find_if(rows_, isElsewhere); row != rows_.end())
      changed << QString("%1 z %2 do %3").arg(asked.Subject).arg(asked.Semester).arg(row->Semester);
  }
  if (changed.isEmpty()) return;
  Heading();
  Report("změněn semestr podle výuky předmětu", changed.join(", "));
}

QStringList ExamGeneration::PreEnrolledSubjects() {
  PreEnrolmentQuery query{ .Study = Of("SIDENT").toInt(),
                           .Faculty = faculty_,
                           .Year = options_.Year,
                           .Source = Is({ SubjectsOfFile }) ? PreEnrolmentQuery::WorkTable : PreEnrolmentQuery::Waiting,
                           .Attribute5 = options_.WebSubjects };
  if (Is({ WebEnrolment }) && options_.OnlyClosedFaculties) {
    // Taken before the call, so that only failures that happen inside it are held against this
    // student.
    const int failures = MainSession().Failures();
    query.OpenFaculties = GetFacultiesOpenForStudy({ "WPREDMST", "WPREDMSTPR" }, query.Study, query.Year);
    RequireNoFailureSince(failures);  // a faculty that is not known to be open would count as closed
  }
  const QStringList differences = DifferencesToRepeat(query.Study);
  differential_ = QSet<QString>(differences.begin(), differences.end());
  QStringList selection;
  LoadPreEnrolment(query, selection);
  // Loads once more with one restriction of the query lifted and names what comes in addition:
  // with A selected and A and B loaded now, B is reported. The query is captured by reference, so
  // the caller has to loosen it before the call.
  const auto reportOthers = [&](const QString& text) {
    QStringList all, others;
    LoadPreEnrolment(query, all);
    for (const QString& line : all) {
      if (!selection.contains(line)) others << ReadSelectionLine(line).Subject;
    }
    if (others.isEmpty()) return;
    Heading();
    Report(text, others.join(' '));
  };
  // Tests whether some faculties were open and empties the list in the same step, so that the
  // second loading no longer holds back their subjects. The selection itself is complete by now
  // and stays as it is.
  if (!std::exchange(query.OpenFaculties, {}).isEmpty())  // these wait for a further run
    reportOthers("zatím nezapsáno: na fakultě předmětu ještě trvá zápis po webu");
  if (Is({ SubjectsOfFile }) && CurrentRights.akRef2) {
    query.OfAllFaculties = true;
    reportOthers("vyřazeno: předměty jiné fakulty");
  }
  return selection;
}

void ExamGeneration::ChooseGroupsOfPlan() {
  // Asks again only when the plan differs from that of the study before; otherwise groupSubjects_
  // still holds the answer. Studies with the plans P, P, Q, P lead to three questions, so the
  // order of the list matters.
  if (std::exchange(plan_, Of("SPLAN")) == Of("SPLAN")) return;
  groupSubjects_.clear();
  // Without a plan there are no groups to choose from, and the empty list makes
  // UnfulfilledSubjects pass over all exams of this student.
  if (plan_.isEmpty()) return;
  const std::optional<QStringList> chosen = ChooseSubjectsOfSmallGroups(plan_, options_.Year);
  if (chosen && chosen->size() > kMostSubjectsOfGroups) ShowMsg("Počet vybraných předmětů musí být menší než 1000.");
  if (!chosen || chosen->size() > kMostSubjectsOfGroups) throw Abort();
  groupSubjects_ = *chosen;
}

QStringList ExamGeneration::UnfulfilledSubjects() {
  // An exam comes in when some row with its ZMARX has 'N' in ZSPLSEM for the year before the
  // target: for 2024 that is '2023'. With MOVED = 1 it may also be an older row whose ZSKR2 names
  // that year. In SQL "and" binds tighter than "or", so MOVED governs the whole second branch.
  const QString sql = R"(
    select z.ZPOVINN, z.ZMARX, z.ZTYP, z.ZSEM, z.ZSIGN from ZKOUS z
     where z.ZIDENT = :STUDY and z.ZNSEM = '1' and z.ZTYP not in ('1', 'D', 'I', 'M', 'B')
       and exists (select 1 from ZKOUS p
                    where p.ZIDENT = z.ZIDENT and p.ZMARX = z.ZMARX and p.ZSPLSEM = 'N'
                      and (p.ZSKR = :SKR or :MOVED = 1 and p.ZSKR < :SKR and p.ZSKR2 = :SKR))
     order by z.ZMARX)";
  const QVariantMap values{ { "STUDY", Of("SIDENT").toInt() },
                            { "SKR", QString::number(options_.Year - 1) },
                            { "MOVED", int(options_.AlsoMovedIntoLastYear) } };
  if (Is({ UnfulfilledOfGroups })) ChooseGroupsOfPlan();
  CatalogueReader catalogue;
  QueryRows exams = Rows(sql, values);
  QStringList failed, selection;
  // The exams are walked twice: first to collect the codes, so that PassedOtherwise is asked once
  // for all of them, then to decide on each.
  for (Dataset& exam : exams) failed << exam["ZPOVINN"].Text();
  const QStringList passedOtherwise = PassedOtherwise(Of("SIDENT").toInt(), { Of("SPLAN"), options_.Year }, failed,
                                                      Is({ UnfulfilledOfGroups }) ? groupSubjects_ : QStringList());
  QString changed, replaced;
  // Still holds the marks of the student before, which UseLoaded would otherwise put on the rows
  // of this one.
  differential_.clear();
  for (Dataset& exam : exams) {
    const QString code = exam["ZPOVINN"].Text();
    if (exam["ZSIGN"].Text() == "R") differential_ << code;
    // Comes before the checks, so subjects outside the chosen groups are passed over without being
    // reported.
    if (Is({ UnfulfilledOfGroups }) && !groupSubjects_.contains(code)) continue;
    const CatalogueSubject* subject = catalogue.Subject(code, options_.Year);
    // A subject that the catalogue does not have for the target year counts as changed too. This
    // test precedes the one for a replacement, so a subject to which both apply is named once,
    // under the change.
    if (!subject || !subject->CanBeEnrolled() || subject->Type != exam["ZTYP"].Text()) {
      changed += code + " ";
    } else if (passedOtherwise.contains(code)) {
      replaced += code + " ";
    } else if (Is({ UnfulfilledWithoutResults })) {
      // The line goes without the ZMARX value here, while the other two modes carry it along from
      // the former enrolment.
      selection << WriteSelectionLine({ .Subject = code, .Semester = exam["ZSEM"].Text().toInt() });
    } else {
      selection << WriteSelectionLine({ code, exam["ZMARX"].Text(), exam["ZSEM"].Text().toInt() });
    }
  }
  if (!changed.isEmpty() || !replaced.isEmpty()) Heading();
  if (!changed.isEmpty()) Report("vyřazeno: změnil se typ examinace", changed);
  if (!replaced.isEmpty()) Report(kReplaced, replaced);
  return selection;
}

QStringList ExamGeneration::PartsOfStateExam() {
  QStringList selection = LoadStateExamSubjects(Of("SPLAN"), options_.Year, keptSemester_);
  const QStringList notChosen = StateExamSubjectsNotChosen(Of("SIDENT").toInt(), options_.Year, true);
  // Compared by the code alone, so a part that the student did not choose goes with whatever
  // semester its line names.
  selection.removeIf([&](const QString& line) { return notChosen.contains(ReadSelectionLine(line).Subject); });
  return selection;
}

// Only tells the user. Nothing found here gets into rows_, and Take calls it even when the rows
// were not written.
void ExamGeneration::ReportLacking(const QString& yearOfStudy) {
  const QStringList lacking = CompulsorySubjectsLacking(Of("SIDENT").toInt(), Of("SPLAN"), options_.Year, yearOfStudy);
  if (lacking.isEmpty()) return;
  Heading();
  Report("nesplněné povinné předměty nižších ročníků, zapište je jednotlivě", lacking.join(' '));
}

// Teachers enter the results of September on the web when the failed subjects are enrolled again already.
void ExamGeneration::ReportPassedSince() {
  const QStringList passed = PassedButEnrolled(Of("SIDENT").toInt(), QString::number(options_.Year));
  if (passed.isEmpty()) return;
  Heading();
  Report("zapsané předměty, které už má splněné", passed.join(", "));
}

void ExamGeneration::ListBlock(const QStringList& selection) {
  if (selection.isEmpty()) return Report("není co generovat");
  CatalogueReader catalogue;
  errors_ << "Seznam předmětů pro generování:";
  for (const QString& line : selection)
    errors_ << line + " " + catalogue.SubjectName(ReadSelectionLine(line).Subject, options_.Year).Czech;
  errors_ << kBlockMark;
}

// A subject of the plan may be taught every second year. Students of other blocks in between do not bring the question
// back.
bool ExamGeneration::ConfirmOtherSubjects(QStringList findings) {
  // The heading names the student. Without it the same findings on a block give the same text for
  // the next student, and confirmed_ can be searched for it.
  findings.removeIf([](const QString& line) { return line == kStudyRule || line.startsWith("*****"); });
  const QString text = findings.join("\r\n");
  if (confirmed_.contains(text)) return true;
  if (!AskYesNo(text + "\r\nMají se ostatní předměty zapsat, i dalším studentům", true)) return false;
  // Only a yes is remembered. After a no the caller interrupts the run.
  confirmed_ << text;
  return true;
}

void ExamGeneration::UseBlocks(const BlockKey& key) {
  const bool byPlan = Is({ CompulsoryOfPlan }), onlyChecked = Is({ BlocksOnlyChecked });
  if (onlyChecked) {
    // Set before the early return below, because Take starts each study with a new outcome, also
    // when the block is the same as before.
    outcome_.Label = QString("%1/%2/%3 %4. roč. %5/%6")
                         .arg(key.Faculty, key.Kind, key.Form, key.YearOfStudy, key.Field, key.Specialisation);
  }
  // On this return rows_ and go_ keep the values of the study before. Subjects of a plan need the
  // same plan as well as the same key, and a missing plan never passes, so each student without
  // one is reported.
  if (blockKey_ == key && (!byPlan || (!plan_.isEmpty() && plan_ == Of("SPLAN")))) return;
  blockKey_ = key;
  plan_ = Of("SPLAN");
  // Marks where the findings of this block begin, so that the question below shows these and not
  // those of earlier students.
  const qsizetype told = errors_.size();
  if (onlyChecked) {
    errors_ << kBlockMark + QString("%1/%2/%3 %4.roč. %5   %6")
                                .arg(key.Faculty, key.Kind, GetCodeName("FST", key.Form), key.YearOfStudy, key.Field,
                                     key.Specialisation);
  }
  QStringList selection;
  if (!byPlan) {
    selection = GetBlockSubjects(key);
  } else if (plan_.isEmpty()) {
    Report("student nemá plán ", studyText_);
  } else {
    selection = GetCompulsoryPlanSubjects({ plan_, options_.Year, key.YearOfStudy, options_.PlanSemester });
  }
  const QString unknown = ExpandAndValidateSubjects(selection, { .Year = options_.Year, .ExpandSmallGroups = true });
  if (!unknown.isEmpty()) {
    Report("nenalezeny předměty");
    errors_ << "   " + unknown;
  }
  // What the user leaves selected serves the following studies of the same block too, so the
  // dialog opens once for them. An empty selection is not offered.
  if (Is({ BlocksShown }) && !selection.isEmpty() && !Pick(selection, faculty_)) {
    Report("přerušeno uživatelem");
    throw Abort();
  }
  // Listed before the rows are prepared, so the list also shows subjects that are left out
  // afterwards.
  if (onlyChecked) ListBlock(selection);
  // The preparing has to stand on the left of &&: it fills rows_, and if an unknown subject cut it
  // short, the rows of the block before would remain.
  go_ = PrepareRowsForStudent(selection, !byPlan, byPlan) && unknown.isEmpty();
  if (onlyChecked) {
    errors_ << QString(49, '-');
  } else if (!go_ && !rows_.empty()) {
    // Asked only when some subjects are left to enrol. A yes sets go_ also for the next studies of
    // this block, which return early above.
    go_ = ConfirmOtherSubjects(errors_.mid(told));
  }
  // In the checking mode findings do not stop the run. The block then shows no counts, as Take
  // calls Write only while go_ holds.
  outcome_.Interrupt = !go_ && !onlyChecked;
}

void ExamGeneration::GatherSubjects(const QString& yearOfStudy) {
  // Begin has prepared the rows already, and they are the same for each student.
  if (Is({ GivenSubjects })) return;
  if (Is({ WebEnrolment, SubjectsOfFile })) return UseLoaded(PreEnrolledSubjects());
  if (Is({ UnfulfilledWithResults, UnfulfilledOfGroups, UnfulfilledWithoutResults }))
    return UseLoaded(UnfulfilledSubjects());
  if (Is({ StateExamParts })) return UseLoaded(PartsOfStateExam());
  if (!Is({ CompulsoryOfKind }))
    return UseBlocks({ faculty_, Of("SDRUH"), Of("SFST"), yearOfStudy, Of("SOBOR"), Of("SSPEC") });
  // The return for a missing plan comes before anything new is loaded. Without this line Write
  // would give this student the rows of the one before.
  rows_.clear();
  if (Of("SPLAN").isEmpty()) return Report("student nemá plán ", studyText_);
  UseLoaded(LoadCompulsorySubjects({ Of("SIDENT").toInt(), Of("SPLAN"), options_.Year, options_.CompulsoryKind },
                                   keptSemester_));
}

// ---- writing

void ExamGeneration::CountRows() {
  for (const EnrolmentLine& row : rows_) {
    outcome_.Counts.Add(row.Semester);
    // A subject of two parts also counts in the other semester: 3 - 1 = 2 and 3 - 2 = 1.
    if (PartsOf(row) == 2) outcome_.Counts.Add(3 - row.Semester);
  }
}

GeneratedExams ExamGeneration::WritePreEnrolment(const EnrolmentLines& rows) {
  // One statement both checks and inserts. Zero changed rows therefore mean that the subject
  // already waits in PZAPIS or is enrolled in ZKOUS for that semester.
  const QString insert = R"(
    insert into PZAPIS (PZSIDENT, PZSKR, PZSEMZAC, PZPOVINN, PZVERSE, PZKOMENTAR, PZKDO, PZDT)
    select :STUDY, :SKR, :SEM, :SUBJECT, '1', 'G', :LOGIN, :STAMP from DUAL
     where not exists (select 1 from PZAPIS
                        where PZSIDENT = :STUDY and PZSKR = :SKR and PZSEMZAC = :SEM and PZPOVINN = :SUBJECT)
       and not exists (select 1 from ZKOUS
                        where ZIDENT = :STUDY and ZSKR = :SKR and ZSEM = :SEM and ZPOVINN = :SUBJECT and ZNSEM = '1'))";
  const QString year = QString::number(options_.Year);
  GeneratedExams result;
  DbTransaction together;
  // Keeps other sessions from changing the table between the check and the insert, while they can
  // still read it. The lock lasts until the end of the transaction, so it has to be taken inside
  // it.
  Change("lock table PZAPIS in share row exclusive mode");
  for (const EnrolmentLine& row : rows) {
    const QString semester = QString::number(row.Semester);
    const QVariantMap values{ { "STUDY", Of("SIDENT").toInt() }, { "SKR", year },           { "SEM", semester },
                              { "SUBJECT", row.Subject.Code },   { "LOGIN", CurrentLogin }, { "STAMP", stamp_ } };
    if (Change(insert, values, "Chyba zápisu do PZAPIS: ") > 0) {
      result.Written.Add(row.Semester);
    } else {
      // A subject that is there already does not stop the others; it is only noted.
      result.Errors << PadOrCut(row.Subject.Code, 10) + " už zapsán " + year + "/" + semester;
    }
  }
  together.Commit();
  return result;
}

static bool CoversSemester(const QDate& since, const QDate& until, int year, int semester) {
  const auto [first, last] = CoreOfSemester(year, semester);
  // Both ends have to be covered. An absence that begins or ends within the core of the semester
  // does not count as missing it.
  return since <= first && until >= last;
}

// Also by an interruption that is only planned, or over since. He may return before the present one ends.
bool ExamGeneration::IsAwayIn(int semester) const {
  const auto day = [&](const char* column) { return (*study_)[column].AsDay(); };
  const QDate next = day("SDNSTAV");
  const bool returns = next.isValid() && !IsOneOf(Of("SNSTAV"), "PZ");
  // The earlier of the two dates ends the absence. With SDOSTAV on 31 August and a next state
  // other than P or Z from 10 February, he counts as back on 10 February.
  const QDate until = returns ? std::min(day("SDOSTAV"), next) : day("SDOSTAV");
  if ((Of("SSTAV") == "P" && CoversSemester(day("SDSTAV"), until, options_.Year, semester)) ||
      (Of("SNSTAV") == "P" && CoversSemester(next, day("SDONSTAV"), options_.Year, semester)) ||
      std::ranges::any_of(plannedInterruptions_, [&](const auto& interruption) {
        return CoversSemester(interruption.first, interruption.second, options_.Year, semester);
      }))
    return true;
  // When the present state began only after the semester, its dates say nothing about that
  // semester, so the past is looked up. The comparison stands first and spares the query for the
  // others.
  return day("SDSTAV") > CoreOfSemester(options_.Year, semester).second &&
         HasMissed(Of("SIDENT").toInt(), options_.Year, semester);
}

// Whoever has passed a requisite only in January could not attend the subject any more, and would lose one of his
// enrolments. When the winter alone is chosen, its subjects are wanted all the same.
bool ExamGeneration::ComesTooLateForWinter() const {
  const QDate today = Clock().date();
  // Holds from the day after the core of the winter to the last day of that of the summer, both of
  // the target year. A run made before that year is thus not affected.
  return Is({ Blocks, BlocksShown, CompulsoryOfPlan }) && options_.PlanSemester != 1 &&
         IsBachelorOrMaster(Of("SDRUH")) && today > CoreOfSemester(options_.Year, 1).second &&
         today <= CoreOfSemester(options_.Year, 2).second;
}

// A subject that is taught in both semesters, and that he has in the other one than his plan or last year say. A second
// enrolment in the year would only take away one that he may need later.
QString ExamGeneration::RemoveTakenInOtherSemester(EnrolmentLines& rows) const {
  if (!Is({ Blocks, BlocksShown, CompulsoryOfPlan, UnfulfilledWithResults, UnfulfilledOfGroups,
            UnfulfilledWithoutResults }))
    return {};
  std::set<std::pair<QString, int>> taken;
  // An enrolment counts when it is not marked 'N', or has no result yet, where null and '-' are
  // the same, or meets the condition on taken over ones. A failed one with a result of its own
  // does not stand in the way.
  for (Dataset& exam : Rows(R"(
         select ZPOVINN, ZSEM from ZKOUS
          where ZIDENT = :STUDY and ZSKR = :SKR and ZNSEM = '1'
            and (ZSPLSEM <> 'N' or nvl(ZVYSL, '-') = '-' or )" +
                                ShowsOnlyTakenOver() + ")",
                            { { "STUDY", Of("SIDENT").toInt() }, { "SKR", QString::number(options_.Year) } }))
    taken.emplace(exam["ZPOVINN"].Text(), exam["ZSEM"].AsInt());
  return Remove(rows, [&](const EnrolmentLine& row) {
    const QString& code = row.Subject.Code;
    // A row for 2 goes when the subject is taken in 1 and not in 2. If he has it in the very
    // semester of the row, the row stays and is left to the later steps.
    return row.Subject.FirstSemester == 3 && !row.Subject.Repeatable && !taken.contains({ code, row.Semester }) &&
           taken.contains({ code, 3 - row.Semester });
  });
}

// The next study may share the rows.
EnrolmentLines ExamGeneration::RowsToTake() {
  // A copy, because the removals below concern this student alone.
  EnrolmentLines rows = rows_;
  if (!Is({ WebEnrolment })) {  // there he asks for them himself
    QStringList codes;
    for (const EnrolmentLine& row : rows) codes << row.Subject.Code;
    const QStringList deleted = deleted_.StayDeleted(
        { Of("SIDENT").toInt(), studyText_, options_.Year, Is({ BlocksIntoPreEnrolment }) }, codes);
    Remove(rows, [&](const EnrolmentLine& row) { return deleted.contains(row.Subject.Code); });
    if (!deleted.isEmpty()) {
      Heading();
      Report("vyřazeno: předměty, které mu/jí byly smazány", deleted.join(' '));
    }
  }
  if (const QString elsewhere = RemoveTakenInOtherSemester(rows); !elsewhere.isEmpty()) {
    Heading();
    Report("vyřazeno: předměty, které má v tomto akad. roce zapsané v druhém semestru", elsewhere);
  }
  // Worked out once for each semester and not for each row, since the answer may need a query.
  const bool missesWinter = IsAwayIn(1), missesSummer = IsAwayIn(2);
  const QString left =
      Remove(rows, [&](const EnrolmentLine& row) { return row.Semester == 1 ? missesWinter : missesSummer; });
  if (left.isEmpty()) return rows;
  Heading();
  Report("vyřazeno: předměty semestru, ve kterém nestuduje", left);
  return rows;
}

// Another column of the file may stand in the place of the year of study, as that of the credits.
QString ExamGeneration::YearOfStudyBesideFile() {
  const QString own = QString::number(YearOfNewExams(*study_, options_.Year));
  // Looks for a value in the file that is neither 0 nor his own year; max brings several down to
  // one. It is only reported: with 2 as his own and 3 in the file, the user is told of the 3 and
  // the method returns 2.
  const QString given = Value(R"(
    select max(PROC) from PZAPIS_TMP
     where PZSIDENT = :STUDY and PZSKR = :SKR and PROC not in ('0', :OWN))",
                              { { "STUDY", Of("SIDENT").toInt() }, { "SKR", options_.Year }, { "OWN", own } })
                            .toString();
  if (!given.isEmpty()) {
    Heading();
    Report("ročník podle souboru", given + " (student je v tomto akad. roce v ročníku " + own + ")");
  }
  return own;
}

void ExamGeneration::Write(const QString& yearOfStudy) {
  // Counts rows_ as they are, without the filters that depend on the student, as this mode is
  // about the block.
  if (Is({ BlocksOnlyChecked })) return CountRows();
  EnrolmentLines rows = RowsToTake();
  if (rows.empty()) return Report("není co generovat", studyText_, Blocking);
  // The modes for unfulfilled subjects are absent because UnfulfilledSubjects has already looked
  // for replacements.
  if (Is({ Blocks, BlocksShown, BlocksIntoPreEnrolment, CompulsoryOfPlan, StateExamParts })) {
    QStringList once;  // sports are taken again each semester
    for (const EnrolmentLine& row : rows) {
      if (!row.Subject.Repeatable) once << row.Subject.Code;
    }
    const QStringList passedOtherwise = PassedOtherwise(Of("SIDENT").toInt(), { Of("SPLAN"), options_.Year }, once);
    const QString replaced =
        Remove(rows, [&](const EnrolmentLine& row) { return passedOtherwise.contains(row.Subject.Code); });
    if (!replaced.isEmpty()) {
      Heading();
      Report(kReplaced, replaced);
    }
    const QStringList passedEarly = PassedBeforeRequisite(Of("SIDENT").toInt(), once);
    const QString waiting =
        Remove(rows, [&](const EnrolmentLine& row) { return passedEarly.contains(row.Subject.Code); });
    if (!waiting.isEmpty()) {
      Heading();
      Report("vyřazeno: splněno, čeká na rekvizitu", waiting);
    }
  }
  const bool ofBlocks = Is({ Blocks, BlocksShown });
  // Has to be complete, with the usual year of study below, before TakeOverAttempts gets its
  // enrolment part. In the mode for a file the year of study is "?" and the usual one is given
  // beside it.
  GeneratedStudy study{ .Enrolment = { .Study = Of("SIDENT").toInt(),
                                       .Year = options_.Year,
                                       .YearOfStudy = Is({ SubjectsOfFile }) ? "?" : yearOfStudy,
                                       .CreditStudy = Of("SKREDITNI") == "A" },
                        .Faculty = Of("SFAK"),
                        .Plan = Of("SPLAN"),
                        .Kind = GetCharAt(Of("SDRUH"), 1),
                        .WithoutWinter = ComesTooLateForWinter(),
                        .AnyYearCorequisite = ofBlocks && AtInstallation(Settings().InstallationB),
                        .Stamp = stamp_ };
  if (Is({ SubjectsOfFile })) study.Enrolment.UsualYearOfStudy = YearOfStudyBesideFile();
  // The test does the work itself: a row for which TakeOverAttempts returns true has been dealt
  // with and must not be written as a new enrolment.
  const QString completed =
      Remove(rows, [&](const EnrolmentLine& row) { return TakeOverAttempts(study.Enrolment, row, stamp_); });
  if (!completed.isEmpty()) {
    Heading();
    // Goes straight to the list and not through Report, so it does not count among the problems of
    // the study.
    errors_ << "už měl/a zapsáno, doplněny výsledky splněných částí: " + completed;
  }
  // Whatever was removed has been named above, so there is nothing more to say, and the study is
  // not marked as blocked.
  if (rows.empty()) return;
  const GeneratedExams written =
      Is({ BlocksIntoPreEnrolment }) ? WritePreEnrolment(rows) : GenerateExamRecords(study, rows);
  outcome_.Counts = written.Written;
  outcome_.Interrupt = written.Failed;
  outcome_.WantsTimetable = ofBlocks && written.Written.Winter + written.Written.Summer > 0 &&
                            Settings().YearlyRuleFaculties.Contains(CurrentFaculty);
  if (written.Errors.isEmpty() && written.Notes.isEmpty()) return;
  Heading();
  errors_ << written.Errors;
  // The lines themselves are in errors_; the outcome gets one short text however many there are.
  // Notes alone make no problem.
  if (!written.Errors.isEmpty()) outcome_.Problems << "nezapsané předměty";
  if (!written.Notes.isEmpty()) errors_ << QString() << "Zapsáno: " << written.Notes;
}

// ---- one study

// None: the study does not run in that academic year.
std::optional<QString> ExamGeneration::YearOfStudyInTarget() {
  const int year = Of("SSKR").toInt();
  const bool ahead = year > options_.Year;
  // Chooses between the present state and the next one. For the target 2024 a study in 2024 goes
  // by its present state if that is filled in. One still in 2023 goes by the next state, unless
  // the faculty has already moved on to 2024. One in 2025 goes by the present columns, but see
  // below.
  const bool present =
      year == options_.Year ? !Of("SSTAV").isEmpty() : ahead || GetFacultyParams().pmAktSkr == options_.Year;
  // The study has moved past the target year, so its state in that year is no longer at hand. It
  // is left empty and leads to the refusal below, except for subjects of a file when SROKP is not
  // later than the target.
  const bool unknown = ahead && !(Is({ SubjectsOfFile }) && Of("SROKP").toInt() <= options_.Year);
  const QString state = unknown ? QString() : Of(present ? "SSTAV" : "SNSTAV");
  // The dates have to come from the same set of columns as the state.
  const bool away = IsAwayAllYear(state, (*study_)[present ? "SDSTAV" : "SDNSTAV"].AsDay(),
                                  (*study_)[present ? "SDOSTAV" : "SDONSTAV"].AsDay(), options_.Year);
  // The advance has left him behind, mostly as he is to leave. His year of study is still the former one. Not every
  // course and rigorous procedure advances.
  const bool behind = present && IsStudying(state) && year > 0 && year < options_.Year &&
                      IsDegreeStudy(GetCharAt(Of("SDRUH"), 1)) &&
                      !Is({ GivenSubjects, SubjectsOfFile, StateExamParts });
  if (!state.isEmpty() && !IsEnded(state) && !away && !behind) return Of(present ? "SROC" : "SNROC");
  // The last text is reached only by an ended state, as the other reasons for a refusal are tested
  // before it.
  const QString fault = state.isEmpty() ? "nevyplněný studijní stav"
                        : away          ? "přerušené studium"
                        : behind        ? QString("má akad. rok %1, není zapsán").arg(year)
                                        : "chybný studijní stav A/Z";
  Report(fault + " v roce, do kterého se generuje", studyText_, Blocking);
  return {};
}

StudyOutcome ExamGeneration::Take(Dataset& listed) {
  // The join gives one row for each planned interruption that starts today or later, with the
  // columns of the study repeated in each.
  QueryRows study = Rows(R"(
    select SIDENT, SFID, SFAK, SFAK2, SDRUH, SFST, SOBOR, SSPEC, SPLAN, SKREDITNI, SROKP, SSKR, SSTAV, SROC, SNSTAV, SNROC,
           SDSTAV, SDOSTAV, SDNSTAV, SDONSTAV, BSTAVOD, BSTAVDO, case when )" +
                             kVisitsProgramme + R"( then 'A' end VISITS
      from STUDIUM
      left join BUDSSTAV on BSIDENT = SIDENT and BSTAV = 'P' and BSTAVOD >= trunc(sysdate)
     where SIDENT = :STUDY)",
                         { { "STUDY", listed["SIDENT"].Value() } });
  plannedInterruptions_.clear();
  for (Dataset& row : study) plannedInterruptions_.emplaceBack(row["BSTAVOD"].AsDay(), row["BSTAVDO"].AsDay());
  // The loop has moved through the rows, and Of needs the dataset to stand on one of them.
  study.First();
  study_ = &study;
  studyText_ = listed["SIDENT"].Text() + " " + listed["CJMENO"].Text();
  faculty_ = Of(CurrentRights.akRef2 ? "SFAK2" : "SFAK");
  headed_ = false;
  // Starts afresh for each study, unlike go_, rows_ and blockKey_, which UseBlocks relies on
  // finding as the study before left them.
  outcome_ = { .Label = listed["CJMENO"].Text() };
  // Runs on an exception too, such as Abort from a dialog, so study_ does not go on pointing to
  // the local dataset.
  const auto close = qScopeGuard([this] {
    if (headed_) errors_ << kStudyRule;
    study_ = nullptr;
  });
  // With a plan of his own he studies by it.
  if (Is({ Blocks, BlocksShown, BlocksOnlyChecked, BlocksIntoPreEnrolment }) && Of("VISITS") == "A" &&
      Of("SPLAN").isEmpty()) {
    Report("je na stáži ze zahraničí, předměty mu/jí zapište jednotlivě", studyText_, Blocking);
  } else if (const std::optional<QString> yearOfStudy = YearOfStudyInTarget()) {
    GatherSubjects(*yearOfStudy);
    if (go_) Write(*yearOfStudy);
    // Asked even if nothing was written, since what he lacks does not depend on the rows.
    if (Is({ Blocks, BlocksShown, CompulsoryOfPlan }) && !Of("SPLAN").isEmpty()) ReportLacking(*yearOfStudy);
    if (Is({ UnfulfilledWithResults, UnfulfilledOfGroups, UnfulfilledWithoutResults })) ReportPassedSince();
  }
  return outcome_;
}
