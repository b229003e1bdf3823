/*
 * Works out from a study plan which terms the state examination has, which subjects belong to a
 * term, and which of those the plan names a given student may leave out. The first two answers go
 * through the catalogue reader under a key that has to carry each input the result depends on. The
 * third splits what the plan and its graduation check name into what the student has to take and
 * the rest, then walks the groups that offer a choice until neither list grows.
 */
#include "domain/checks/state_exam_terms.h"

#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/plan_contents.h"
#include "domain/checks/small_groups.h"
#include "domain/rules/study_codes.h"

static QStringList LoadPlanStateExamTerms(const QString& plan, int year) {
  // The letters come from the number of parts, not from their names in the table: 3 gives SZA, SZB
  // and SZC. A count of 0 gives an empty list, which sends CollectStateExamTerms to the older
  // tables.
  const QString sql = "select count(distinct KONT) from table(pckg_stud_plan.mv_kontrolysz(:PLAN, :YEAR))";
  const int parts = Value(sql, { { "PLAN", plan }, { "YEAR", QString::number(year) } }).toInt();
  QStringList terms;
  for (int part = 0; part < parts; ++part) terms << QString("SZ") + QChar('A' + part);
  return terms;
}

static QStringList LoadOldPlanStateExamTerms(const QString& plan, const QStringList& leftOut) {
  const QString sql = R"(
    select distinct TERMIN, PLANKOD
      from PLKONTR join KONTROLY on KID = ID
     where LKOD = :PLAN and (TERMIN like 'SZ%' or PLANKOD is not null))";
  QStringList plans{ plan }, terms;
  // An index is used because the loop appends to the list it walks; iterators would not survive
  // that.
  for (qsizetype at = 0; at < plans.size(); ++at) {  // each plan once, also when they include each other
    for (Dataset& row : Rows(sql, { { "PLAN", plans[at] } })) {
      const QString inner = row["PLANKOD"].Text();
      if (inner.isEmpty()) {
        // A row names either an included plan or a term. LeftOut is respected just for what the
        // starting plan includes directly (at is 0); a plan that is reached through another one is
        // still walked.
        terms << row["TERMIN"].Text();
      } else if (!plans.contains(inner) && (at > 0 || !leftOut.contains(inner))) {
        plans << inner;
      }
    }
  }
  // Terms set at the subjects are read for the starting plan alone, not for the plans it includes.
  for (Dataset& row :
       Rows("select TERMKONTR from POVINNSZ where PLANKOD = :PLAN and TERMKONTR is not null", { { "PLAN", plan } }))
    terms << row["TERMKONTR"].Text();
  terms.removeDuplicates();
  // False sorts before true, so "SZ" moves behind the parts although its text is the smallest: SZ,
  // SZB, SZA becomes SZA, SZB, SZ.
  std::ranges::sort(terms, {}, [](const QString& term) { return std::pair(term == "SZ", term); });
  return terms;
}

QStringList CollectStateExamTerms(const StateExamTermsQuery& query) {
  CatalogueReader catalogue;
  const QStringList parts =
      catalogue.Once({ "parts of the state examination", query.Plan, QString::number(query.Year) },
                     [&] { return LoadPlanStateExamTerms(query.Plan, query.Year); });
  if (!parts.isEmpty()) return IsBachelorOrMaster(query.StudyKind) ? parts + QStringList{ "SZ" } : parts;
  // LeftOut belongs to the key, since the same plan gives other terms when other sub-plans are
  // left out.
  return catalogue.Once(QStringList{ "state-exam terms", query.Plan } + query.LeftOut,
                        [&] { return LoadOldPlanStateExamTerms(query.Plan, query.LeftOut); });
}

static StateExamTermSubjects ReadTermSubjects(const QString& plan, const QString& term, int year) {
  // A subject listed under several terms in POVINNSZ gets the smallest, so one with both SZ and
  // SZA counts as a subject of the whole. Sorting by term first is what the loop below relies on.
  const QString sql = R"(
    select POVINN, min(TERMKONTR) TERMIN
      from POVINNSZ
     where PLANKOD = :PLAN and TERMKONTR like :TERM
     group by POVINN
    union
    select POVINN, TERMIN from table(pckg_stud_plan.mv_kontrolysz_pov(:PLAN, :YEAR))
    order by 2, 1)";
  const QVariantMap values{ { "PLAN", plan },
                            { "TERM", term == kAllStateExamTerms ? "SZ%" : term },
                            { "YEAR", QString::number(year) } };
  StateExamTermSubjects listed;
  std::vector<StateExamSubject> ofWhole;
  for (Dataset& row : Rows(sql, values)) {
    // One code goes in, and the expansion of small groups may turn it into several; each of them
    // takes over the term of the row.
    QStringList codes{ row["POVINN"].Text() };
    listed.NotFound +=
        ExpandAndValidateSubjects(codes, { .Year = year, .ExpandSmallGroups = true, .ForAnyRole = true });
    const QString ofRow = row["TERMIN"].Text();
    for (const QString& code : codes) {  // "SZ" sorts first, and a subject of the whole stands only there
      // The comparison is with the subjects of the whole only, so a subject that stands under two
      // parts is kept for both.
      if (std::ranges::count(ofWhole, code, &StateExamSubject::Code) == 0)
        (ofRow == "SZ" ? ofWhole : listed.Subjects).push_back({ code, ofRow });
    }
  }
  // The rows of the whole come first but belong at the end of the result, hence the separate list.
  std::ranges::move(ofWhole, std::back_inserter(listed.Subjects));
  return listed;
}

StateExamTermSubjects ListStateExamTermSubjects(const QString& plan, const QString& term, int year) {
  return CatalogueReader().Once({ "state-exam subjects", plan, term, QString::number(year) },
                                [&] { return ReadTermSubjects(plan, term, year); });
}

// Without the field of the thesis: what the graduation asks for in either field.
static QStringList PartsOfGraduation(const QString& plan, const QString& diplomaField, int year) {
  CatalogueReader catalogue;
  const QStringList plans = SubPlanCodes(plan);
  QStringList parts;
  for (const auto& [code, field, _] : LoadSubPlans(plan)) {
    // Each sub-plan is asked with its own field only when a field of the thesis is given;
    // otherwise Field stays empty. A sub-plan for which no definitions can be loaded adds nothing.
    const DefinitionsQuery graduation{ .Plan = code,
                                       .Term = "ABS",
                                       .Field = diplomaField.isEmpty() ? QString() : field,
                                       .DiplomaField = diplomaField,
                                       .SubPlansTaken = plans,
                                       .SiblingPlan = catalogue.Plan(code).Sibling,
                                       .Year = year };
    for (const CheckDefinition& item :
         ExpandSubPlanDefinitions(graduation, LoadCheckDefinitions(graduation).value_or(CheckDefinitions())))
      parts << item.Code;
  }
  parts.removeAll(QString());
  return parts;
}

namespace {

// The groups among the parts of the state examination, and what one student has chosen from them. A group may have
// changed or ended since: for him it also holds as it was in the academic years of his parts.
class Choices {
 public:
  QStringList Passed;  // parts

  // The given year stays first and the years of the student's end exams follow without duplicates:
  // 2023 with exams in 2021, 2022 and 2021 gives 2023, 2021, 2022. AddSubjects relies on this
  // order when it takes the first year only.
  Choices(int study, int year, bool enrolledCounts)
      : study_(study),
        enrolledCounts_(enrolledCounts),
        exams_(LoadExamRecordLines({ .Study = study, .Mode = '*' })),
        years_{ year } {
    for (const ExamLine& exam : exams_) {
      if (!IsStudyEndExam(exam.Type)) continue;
      if (exam.Fulfilment == 'S') Passed << exam.Subject;
      if (!years_.contains(exam.Year)) years_ << exam.Year;
    }
  }

  // One year in which the group was fulfilled is enough. A code that is no group in that year, or
  // a group that leaves no choice, does not count as made.
  bool IsMade(const QString& part) {
    return std::ranges::any_of(years_, [&](int year) {
      const SubjectGroup* group = catalogue_.Group(part, year);
      const ObligationQuery enough{ .Code = part,
                                    .Year = year,
                                    .Study = study_,
                                    .UseInterchangeable = true,
                                    .EnrolledCounts = enrolledCounts_,
                                    .AnyYear = true };
      return group && group->LeavesChoice() && IsObligationMet(enough, exams_);
    });
  }

  // The callers walk the same list that is extended here. Skipping codes that are already in it is
  // what ends their loops, also when groups contain each other.
  void AddSubjects(const QString& group, bool ofAllYears, QStringList& parts) {
    for (const int year : ofAllYears ? years_ : years_.first(1)) {
      for (const GroupMember& member : catalogue_.Members(group, year, 0)) {
        if (!parts.contains(member.Code)) parts << member.Code;
      }
    }
  }

  // Those that the plan lists itself. It may also list the subjects of a choice one by one, each with conditions of its
  // own.
  QStringList GroupsOf(const QString& plan) {
    QStringList groups;
    for (const QString& code : SubPlanCodes(plan)) {
      for (Dataset& row : Rows("select POVINN from POVINNSZ where PLANKOD = :PLAN", { { "PLAN", code } })) {
        const QString part = row["POVINN"].Text();
        if (std::ranges::any_of(years_, [&](int year) { return catalogue_.Group(part, year); })) groups << part;
      }
    }
    return groups;
  }

 private:
  const int study_;
  const bool enrolledCounts_;
  CatalogueReader catalogue_;
  ExamLines exams_;
  QList<int> years_;  // the present one first
};

}  // namespace

QStringList StateExamSubjectsNotChosen(int study, int year, bool enrolledCounts) {
  QStringList faults;  // of the plan; its checks show them
  const CatalogueReader catalogue(&faults);
  Choices choices(study, year, enrolledCounts);
  const CheckedStudy taker = LoadCheckedStudy(study);
  // The first list is for the student's own field, the second for either field, so their
  // difference is what only the other field asks for.
  QStringList toTake = PartsOfGraduation(taker.Plan, taker.DiplomaField, year),
              others = PartsOfGraduation(taker.Plan, {}, year);
  // A group that the plan lists but no graduation check names is treated as one to take.
  for (const QString& group : choices.GroupsOf(taker.Plan)) {
    if (!others.contains(group)) toTake << group;
  }
  const auto isToTake = [&](const QString& part) { return toTake.contains(part); };
  others.removeIf(isToTake);  // now those of his other field
  // With G offering A and B, an open G adds A and B to what is to be taken. A made G goes to the
  // others instead, where the next loop adds A and B.
  for (qsizetype at = 0; at < toTake.size(); ++at) {
    const QString part = toTake[at];
    if (choices.IsMade(part)) {
      others << part;
    } else {
      choices.AddSubjects(part, false, toTake);
    }
  }
  // The code is copied because AddSubjects appends to this very list, and a reference into it
  // could dangle once the list reallocates.
  for (qsizetype at = 0; at < others.size(); ++at) choices.AddSubjects(QString(others[at]), true, others);
  // A part that got a new code may still be open under the former one, which the plan no longer names.
  for (const QString& part : others + choices.Passed)
    others += LoadRequisites({ .Subject = part, .Year = year, .Study = study, .Kind = 'Z', .WithEnded = true });
  // Needed a second time: the steps above may have brought back subjects that still have to be
  // taken. The lambda sees toTake as it has grown since, and it also removes G itself, which was
  // never taken off that list.
  others.removeIf(isToTake);
  return others;
}
