#include "programs/student/exams/block_subjects.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/exam_lines.h"
#include "domain/checks/plan_contents.h"
#include "domain/subjects/subject_lists.h"
#include "shell/organisation_settings.h"

// A block may name only the beginning of a code, followed by "%".
static bool Covers(const QString& ofBlock, const QString& code) {
  return ofBlock == code || (ofBlock.endsWith('%') && code.left(ofBlock.size() - 1) == ofBlock.chopped(1));
}

QStringList GetBlockSubjects(const BlockKey& key) {
  const QVariantMap values{
    { "FAK", key.Faculty }, { "DRUH", key.Kind }, { "FST", key.Form }, { "ROC", key.YearOfStudy }
  };
  QueryRows blocks = Rows(R"(
    select BOBOR, BSPEC, BMEMO from BLOK
     where BBLOK is null and BFAK = :FAK and BDRUH = :DRUH and BFST = :FST and BROC = :ROC
     order by BOBOR, BSPEC, BNAZEV, BID)",
                          values);
  if (IsDebugAccount()) SaveDebugSql(blocks, "stud_plan_bloky", "sql");
  QStringList subjects;
  for (Dataset& block : blocks) {
    if (Covers(block["BOBOR"].Text(), key.Field) && Covers(block["BSPEC"].Text(), key.Specialisation))
      subjects << SplitFixedWidth10(block["BMEMO"].Text());
  }
  return subjects;
}

// One school enrols a stand-in for every subject that the student is yet to choose from a group. They are numbered
// through the whole plan.
static QStringList PlaceholderSubjects(const PlanYear& year) {
  const QString groups = R"(
    select s.LIMITPREDMETY, min(p.ROCNIK) ROCNIK, nvl(min(p.SEMESTR), '1') SEMESTR
      from MV_PLAN2PLANY l
      join MV_SKUPINA s on s.MV_PLAN_ID = l.MV_PLAN_ID
      join MV_POVINN p on p.SKUPINA_CISLO = s.ID
     where l.PLANY_KOD = :PLAN and s.TYP = 'PV'
     group by s.ID, s.CISLO, s.LIMITPREDMETY, l.PORADI
     order by 2, 3, l.PORADI, s.CISLO, s.ID)";
  QStringList lines;
  int number = 0;
  for (Dataset& group : Rows(groups, { { "PLAN", year.Plan } })) {
    const int semester = group["SEMESTR"].Text().toInt();
    const bool wanted = group["ROCNIK"].Text() == year.YearOfStudy && (!year.Semester || year.Semester == semester);
    for (int needed = group["LIMITPREDMETY"].AsInt(); needed > 0; --needed) {
      const QString code = (semester == 1 ? "Y0000" : "Y0002") + PadLeft(QString::number(++number), 2, '0');
      if (wanted) lines << WriteSelectionLine({ .Subject = code, .Semester = semester });
    }
  }
  return lines;
}

// A subject belongs to the semester in which it is taught, also while the plan still has it in the other one. One that
// the catalogue no longer has comes, too, so that the user hears of it.
QStringList GetCompulsoryPlanSubjects(const PlanYear& year) {
  const QVariantMap values{ { "PLAN", year.Plan },
                            { "SKR", QString::number(year.Year) },
                            { "ROC", year.YearOfStudy },
                            { "SEM", year.Semester ? QString::number(year.Semester) : QString() } };
  QueryRows subjects = Rows(R"(
    select distinct P_POVINN, nvl(B_SEM, nvl(:SEM, P_VSEMZAC)) SEMESTR
      from table(pckg_stud_plan.stud_plan(:PLAN, :SKR, :ROC))
     where P_ZAMENNOST is null and B_TYP_BLOKU = 'A'
       and (:SEM is null or P_VSEMZAC = :SEM or nvl(P_VSEMZAC, '3') = '3' and nvl(B_SEM, :SEM) = :SEM))",
                            values);
  if (IsDebugAccount()) SaveDebugSql(subjects, "stud_plan_predmety", "sql");
  const CatalogueReader catalogue;  // reads the plan once for all of them
  QStringList lines;
  for (Dataset& row : subjects) {
    const QString subject = row["P_POVINN"].Text();
    if (PlanAsksFor(year.Plan, subject, year.Year))
      lines << WriteSelectionLine({ .Subject = subject, .Semester = row["SEMESTR"].Text().toInt() });
  }
  if (AtInstallation(Settings().InstallationB)) lines << PlaceholderSubjects(year);
  lines.sort();
  return lines;
}
