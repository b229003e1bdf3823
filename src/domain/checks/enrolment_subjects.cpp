/*
 * Builds the list of subjects for an enrolment in two stages. The loaders read subjects from the
 * plan, the state examination or the pre-enrolments and write each as a line of text with its
 * semester. PrepareSubjectsForEnrolment reads such lines back, looks the subjects up in the
 * catalogue and makes enrolment lines of them. Semester 3 stands for both or either; it is settled
 * by a kept answer, the usual semester or a question to the user, or ends as two lines. The kept
 * semester is shared with the caller, so that one answer can serve later subjects.
 */
#include "domain/checks/enrolment_subjects.h"

#include "common/sql/statements.h"
#include "domain/calendar/open_terms.h"
#include "domain/checks/exam_lines.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

// A year still to come starts with its first semester; the current year and past ones get the
// current semester. With 2024/2 as the current term, 2025 gives 1, while 2024 and 2023 give 2.
int DueSemester(int academicYear) {
  const TParamsF& faculty = GetFacultyParams();
  return academicYear > faculty.pmAktSkr ? 1 : faculty.pmAktSem;
}

static QStringList SelectionOf(const QString& sql, const QVariantMap& values, int& keptSemester) {
  QStringList lines;
  for (Dataset& row : Rows(sql, values)) {
    SelectionLine line{ .Subject = row["P_POVINN"].Text(), .Semester = row["VSEMZAC"].Text().toInt() };
    if (line.Semester == 3) {
      const SemesterQuestion question{ .FirstLine = line.Subject,
                                       .Proposed = DueSemester(values["YEAR"].toInt()),
                                       .BothAllowed = false,
                                       .Kept = &keptSemester };
      // A kept semester above 0 answers for the row without a question. Otherwise the question is
      // given keptSemester as well, so that its answer can serve the rows that follow.
      line.Semester = keptSemester > 0 ? keptSemester : AskEnrolSemester(question);
    }
    lines << WriteSelectionLine(line);
  }
  lines.removeDuplicates();
  return lines;
}

QStringList LoadStateExamSubjects(const QString& plan, int year, int& keptSemester) {
  const QString sql = R"(
    select t.P_POVINN, p.VSEMZAC
      from table(fun_predmety_sz(:PLAN, :YEAR)) t
      join POVINN p on p.POVINN = t.P_POVINN and :YEAR between p.VPLATIOD and p.VPLATIDO
     order by t.P_CESTA, t.P_POVINN)";
  return SelectionOf(sql, { { "PLAN", plan }, { "YEAR", QString::number(year) } }, keptSemester);
}

QStringList LoadCompulsorySubjects(const CompulsorySubjectsQuery& query, int& keptSemester) {
  // KIND 'X' takes both groups, 'B' and 'J' one each. A record in ZKOUS leaves the subject out
  // whatever its year or result, and the join drops subjects that are not valid in the year.
  const QString sql = R"(
    select distinct t.P_POVINN, p.VSEMZAC
      from table(pckg_stud_plan.stud_plan(:PLAN, :YEAR)) t
      join POVINN p on p.POVINN = t.P_POVINN and :YEAR between p.VPLATIOD and p.VPLATIDO
     where t.B_TYP_BLOKU = 'A' and t.P_ZAMENNOST is null
       and (:KIND in ('B', 'X') and t.P_VTYP = 'B'
            or :KIND in ('J', 'X') and p.VTYP = 'J' and p.PSMIVICLET = 'T' and p.VVYUKA = '-')
       and not exists (select 1 from ZKOUS z where z.ZIDENT = :STUDY and z.ZPOVINN = t.P_POVINN)
     order by 1)";
  const QVariantMap values{ { "PLAN", query.Plan },
                            { "YEAR", QString::number(query.Year) },
                            { "KIND", QString(query.Kind) },
                            { "STUDY", query.Study } };
  return SelectionOf(sql, values, keptSemester);
}

static int PreEnrolledSemester(const PreEnrolmentQuery& query) {
  // 3 switches the filter on the semester off, as the statement asks for :SEMESTER in ('3',
  // PZSEMZAC).
  if (query.Source != PreEnrolmentQuery::Waiting || query.RequestsOnly) return 3;
  if (query.Semester) return query.Semester;
  const QStringList events{ "WPREDMST", "WPREDMSTPR", "WROZVST" };
  // digitValue gives -1 for a state that is not a digit, and then no pre-enrolment for semester 1
  // or 2 matches.
  const int open = GetEnrolmentSemesterState({ query.Faculty, events, query.Year, query.Study }).digitValue();
  return open == 2 && GetFacultyParams().pmObaSem ? 3 : open;
}

static QString PreEnrolmentConditions(const PreEnrolmentQuery& query) {
  const bool control = query.Source == PreEnrolmentQuery::ControlRows;
  QString sql = control ? " and PZSTAV = 'X'" : " and PZVERSE = '1'";
  if (CurrentRights.akRef2 && !query.OfAllFaculties) sql += " and nvl(PFAKULTA, :FACULTY) = :FACULTY";
  // A null makes "not in" and "not like" neither true nor false, which would drop the row; nvl
  // keeps the rows without a faculty here and those without PZKDO below.
  if (!query.OpenFaculties.isEmpty()) sql += " and nvl(PFAKULTA, '-') not in (" + query.OpenFaculties + ")";
  if (!control && SameCode(Settings().InstallationC, query.Faculty))
    sql += query.RequestsOnly ? " and PZKDO like 'ZADOST%'" : " and nvl(PZKDO, 'X') not like 'ZADOST%'";
  if (query.Attribute5 == 'P') sql += " and PATRRES5 is null";
  if (query.Attribute5 == 'V') sql += " and PATRRES5 = 'V'";
  return sql;
}

QDateTime LoadPreEnrolment(const PreEnrolmentQuery& query, QStringList& lines) {
  // A subject that the catalogue does not have, or no longer, is for the user to hear.
  static const char* const tables[] = { "PZAPIS left join", "PZAPIS_TMP left join", "PZAPISKONTR join" };
  // The table is picked by the value of query.Source, so the order of the array has to follow that
  // of the enumeration.
  const QString sql = QString(R"(
    select PZPOVINN, PZSEMZAC, PZDT, %1 DOCTORAL_ITEM
      from %2 POVINN on PZPOVINN = POVINN and :YEAR between VPLATIOD and VPLATIDO
     where PZSIDENT = :STUDY and PZSKR = :YEAR and :SEMESTER in ('3', PZSEMZAC) %3
       and not exists (select 1 from ZKOUS
                        where ZIDENT = :STUDY and ZPOVINN = PZPOVINN and ZSEM = PZSEMZAC and ZSKR = :YEAR
                          and ZNSEM = '1')
     order by %4 PZPOVINN, PZSEMZAC)")
                          .arg(query.Source == PreEnrolmentQuery::Waiting ? "PZPHDPOVID" : "null", tables[query.Source],
                               PreEnrolmentConditions(query), query.ByCode ? "" : "PNAZEV,");
  const QVariantMap values{ { "STUDY", query.Study },
                            { "YEAR", QString::number(query.Year) },
                            { "SEMESTER", QString::number(PreEnrolledSemester(query)) },
                            { "FACULTY", query.Faculty } };
  const bool control = query.Source == PreEnrolmentQuery::ControlRows;
  // Control rows are added to what the caller already has, without doubles; the other sources
  // replace the list.
  if (!control) lines.clear();
  QDateTime latest;
  for (Dataset& row : Rows(sql, values)) {
    latest = std::max(latest, row["PZDT"].AsDate());
    const QString line = WriteSelectionLine({ .Subject = row["PZPOVINN"].Text(),
                                              .Semester = row["PZSEMZAC"].Text().toInt(),
                                              .DoctoralItem = row["DOCTORAL_ITEM"].Text() });
    if (!control || !lines.contains(line)) lines << line;
  }
  return latest;
}

static QChar StudyKindOf(const CatalogueSubject& subject) {
  const QString& type = subject.Type;
  // DoctoralOnly is tested together with the first types, so it outweighs P, R, D and 1 below. A
  // null result means that nothing ties the subject to a kind of study.
  if (type == "I" || type == "M" || subject.DoctoralOnly) return 'D';
  if (type == "P" || type == "R") return 'R';
  if (type == "D") return 'P';
  if (type == "1") return 'M';
  return subject.LifelongOnly ? 'C' : QChar();
}

static int SemesterOf(const CatalogueSubject& subject, const SelectionLine& chosen, const PreparationQuery& query) {
  if (subject.FirstSemester != 3) return subject.FirstSemester;
  if (chosen.Semester == 1 || chosen.Semester == 2) return chosen.Semester;
  // What can be passed only once, or was passed at another school, is enrolled for one semester.
  const bool onlyOne = subject.UsualSemester == 3 && (!subject.Repeatable || subject.Group == 'C');
  int* const kept = query.KeptSemester;
  const bool usual = kept && *kept == kUsualSemester;
  // When usual semesters are wanted, a subject usual in both gets both only if onlyOne is false;
  // otherwise the user is asked, with DueSemester as the proposal.
  if (usual && !onlyOne) return subject.UsualSemester;
  if (kept && !usual && *kept != kAskSemester) return *kept;
  // Under the usual setting no pointer is handed over, so the answer for this one subject cannot
  // replace the setting for the rest.
  const SemesterQuestion question{ .FirstLine = subject.Code,
                                   .SecondLine = subject.Name.Czech,
                                   .Proposed = onlyOne ? DueSemester(query.Year) : subject.UsualSemester,
                                   .Kept = usual ? nullptr : kept };
  // A batch comes to the same subject with each block and plan.
  return CatalogueReader().Once({ "semester", subject.Code, QString::number(query.Year) },
                                [&] { return AskEnrolSemester(question); });
}

// Incompatibilities do not count here, because RequisiteCheck looks at them whether or not
// HasRequisites is set.
static bool IsRequisiteOfEnrolment(const RequisiteRule& rule) {
  return IsOneOf(rule.Kind, "PK") && (rule.Purpose.isNull() || rule.Purpose == 'Z');
}

PreparedSubjects PrepareSubjectsForEnrolment(const PreparationQuery& query) {
  CatalogueReader catalogue;
  PreparedSubjects prepared;
  const bool ownFacultyOnly = CurrentRights.akRef2 && !query.ForAnyRole && RunningProgram != 'K';
  const bool markByAttribute = Settings().GroupFromRes5Faculties.Contains(query.Faculty);
  QStringList met;
  for (const QString& text : query.Selection) {
    const SelectionLine chosen = ReadSelectionLine(text);
    const CatalogueSubject* subject = catalogue.Subject(chosen.Subject, query.Year);
    if (!subject || !subject->CanBeEnrolled()) {
      if (RunningProgram != 'K') catalogue.Notify("Neexistuje " + chosen.Subject);
      continue;
    }
    if (ownFacultyOnly && subject->Group != 'C' && subject->Faculty != query.Faculty) {
      prepared.OfOtherFaculties += chosen.Subject + " ";
      continue;
    }
    EnrolmentLine line{ .Subject = *subject,
                        .Semester = SemesterOf(*subject, chosen, query),
                        .GroupMark = markByAttribute ? subject->Attribute5 : subject->Group,
                        .StudyKind = StudyKindOf(*subject),
                        .HasRequisites =
                            !query.CountRequisites ||
                            std::ranges::any_of(catalogue.Rules(chosen.Subject, query.Year), IsRequisiteOfEnrolment),
                        .IgnoreRequisites = chosen.IgnoreRequisites,
                        .Pair = chosen.Pair,
                        .DoctoralItem = chosen.DoctoralItem,
                        .Carried = chosen.Carried };
    // Both semesters make two lines. The second has Attempt 1, so that IsWithinLimit counts the
    // first as an enrolment before it: with a limit of 1 and no earlier record, the first passes
    // at 0 and the second is stopped at 1.
    if (line.Semester == 3) {
      line.Semester = 1;
      prepared.Lines.push_back(line);
      line.Semester = 2;
      line.Attempt = 1;
    } else if (subject->FirstSemester == 3) {
      // The same holds when the selection names the semesters separately. The bool becomes 0 or 1,
      // so a third mention still gives 1.
      line.Attempt = met.contains(chosen.Subject);
      met << chosen.Subject;
    }
    prepared.Lines.push_back(line);
  }
  return prepared;
}
