/*
 * Reads a plan's sub-plans, groups and subjects and builds the larger answers from the smaller
 * ones. The sub-plan list is the base: the groups of a block and the replacement rules both go
 * through it. One function collects a single block, and the required subjects come from running it
 * for A and then B into the same list. Query results are kept through CatalogueReader under a key
 * of a label and the query's parameters, so a new parameter has to enter the key too.
 */
#include "domain/checks/plan_contents.h"

#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"

std::vector<SubPlan> LoadSubPlans(const QString& plan) {
  return CatalogueReader().Once({ "sub-plans", plan }, [&] {
    const QString sql = R"(
      select k.PLANKOD, p.OBORSIMS, p.SZVZDY
        from PLKONTR l join KONTROLY k on k.ID = l.KID join PLANY p on p.KOD = k.PLANKOD
       where l.LKOD = :PLAN and p.PODPLAN is not null and p.KOD <> :PLAN
       order by k.PLANKOD)";
    std::vector<SubPlan> plans;
    for (Dataset& row : Rows(sql, { { "PLAN", plan } }))
      plans.push_back({ row["PLANKOD"].Text(), row["OBORSIMS"].Text(), row["SZVZDY"].Text() == "T" });
    // The query leaves the plan itself out, so the list is never empty. This entry has no field
    // and is not checked first.
    plans.push_back({ plan });
    return plans;
  });
}

QStringList SubPlanCodes(const QString& plan) {
  QStringList codes;
  for (const SubPlan& part : LoadSubPlans(plan)) codes << part.Code;
  return codes;
}

// Also of its sub-plans.
static QStringList GroupsOfBlock(const QString& plan, QChar block) {
  // Type P is block A, PV is block B, and whatever else the column holds, null included, is block
  // C.
  const QString sql = R"(
    select s.ID
      from MV_PLAN2PLANY l join MV_SKUPINA s on s.MV_PLAN_ID = l.MV_PLAN_ID
     where l.PLANY_KOD = :PLAN and decode(s.TYP, 'P', 'A', 'PV', 'B', 'C') = :BLOCK
     order by s.ID)";
  return CatalogueReader().Once({ "groups of the block", plan, block }, [&] {
    QStringList groups;
    for (const QString& part : SubPlanCodes(plan))
      for (Dataset& row : Rows(sql, { { "PLAN", part }, { "BLOCK", QString(block) } })) groups << row["ID"].Text();
    return groups;
  });
}

// Says no only when the catalogue lacks the subject in that year, the plan has it as
// interchangeable and the catalogue does have the entry that it stands under.
bool PlanAsksFor(const QString& plan, const QString& subject, int year) {
  CatalogueReader catalogue;
  if (catalogue.Subject(subject, year)) return true;
  return std::ranges::none_of(catalogue.PlanSubjects(plan, year), [&](const PlanSubject& other) {
    return other.Code == subject && other.Interchangeable && catalogue.Subject(other.Entry, year);
  });
}

// What stands for a subject may have been replaced itself, as a course from abroad stands for the former code.
static void AddReplacements(const PlanBlockQuery& query, QStringList& subjects) {
  CatalogueReader catalogue;
  const QStringList plans = SubPlanCodes(query.Plan);
  // The list grows while it is walked, hence the index and not an iterator. The test for known
  // codes also ends circles: with rules from X to Y and from Y to X, X adds Y and Y adds nothing.
  for (qsizetype at = 0; at < subjects.size(); ++at) {
    for (const RequisiteRule& rule : catalogue.Rules(subjects[at], query.Year)) {
      const bool holds = rule.Kind == 'Z' && (rule.Plan.isEmpty() || plans.contains(rule.Plan));
      if (holds && !subjects.contains(rule.Subject)) subjects << rule.Subject;
    }
  }
}

void LoadPlanBlockSubjects(const PlanBlockQuery& query, QStringList& subjects) {
  CatalogueReader catalogue;
  // Of a small group among the compulsory subjects one may be enough, and another one takes its place.
  const auto isReplaceable = [&](const PlanSubject& subject) {
    const SubjectGroup* group = subject.Block == 'A' ? catalogue.Group(subject.Entry, query.Year) : nullptr;
    return subject.Interchangeable || (group && group->LeavesChoice());
  };
  for (const PlanSubject& subject : catalogue.PlanSubjects(query.Plan, query.Year)) {
    if (subject.Block == query.Block && (query.WithInterchangeable || !isReplaceable(subject)))
      subjects << subject.Code;
  }
  if (query.Study > 0) {
    for (const QString& group : GroupsOfBlock(query.Plan, query.Block))
      for (const GroupMember& own : catalogue.OwnSubjects(query.Study, group)) subjects << own.Code;
  }
  subjects.removeDuplicates();
  if (query.WithInterchangeable) AddReplacements(query, subjects);
}

// What the catalogue has ended since stays what it was for those who have passed it.
QSet<QString> LoadSubjectsByKind(SubjectKind kind, int year) {
  // Compulsory gives 1 and 1, Elective 2 and 2, Either 1 and 2, so one statement serves all three.
  const QString low = kind == SubjectKind::Elective ? "2" : "1", high = kind == SubjectKind::Compulsory ? "1" : "2";
  return CatalogueReader().Once({ "subjects by kind", low, high, QString::number(year) }, [&] {
    // The newest row that starts no later than the year decides: with rows from 2005 and 2012, the
    // year 2010 takes that of 2005.
    const QString sql = R"(
      select POVINN
        from POVINN p
       where PATRPRIDBODY in (:LOW, :HIGH)
         and VPLATIOD = (select max(v.VPLATIOD) from POVINN v where v.POVINN = p.POVINN and v.VPLATIOD <= :YEAR))";
    QSet<QString> codes;
    for (Dataset& row : Rows(sql, { { "LOW", low }, { "HIGH", high }, { "YEAR", QString::number(year) } }))
      codes << row["POVINN"].Text();
    return codes;
  });
}

SubjectClass LoadRequiredSubjects(const QString& plan, int year, int study) {
  // Held only so that the calls below share what they have read.
  const CatalogueReader catalogue;
  SubjectClass required;
  for (const char block : { 'A', 'B' })
    LoadPlanBlockSubjects({ .Plan = plan, .Year = year, .Block = block, .WithInterchangeable = true, .Study = study },
                          required.OfPlan);
  if (!required.IsEmpty()) required.OfCatalogue = LoadSubjectsByKind(SubjectKind::Either, year);
  return required;
}
