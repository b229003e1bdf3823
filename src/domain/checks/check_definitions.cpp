/*
 * Works out which items a plan asks for at a check term and turns database rows into
 * CheckDefinition values. LoadCheckDefinitions is the way in: with SiblingPlan set, the kind of
 * term picks statements on the planning program's tables; otherwise PLKONTR and KONTROLY are read.
 * The statements name their columns after those of KONTROLY, so that one reader serves them. Items
 * from the check tables may name a sub-plan, for which ExpandSubPlanDefinitions calls
 * LoadCheckDefinitions again.
 */
#include "domain/checks/check_definitions.h"

#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/codelists/code_list_metadata.h"
#include "shell/session_state.h"

// A summer semester without a code of its own falls back to the whole year: (3, 2) gives "3L" when
// KTERMIN has it, else "3". The winter code is not looked up.
QString CheckTermOf(int yearOfStudy, int semester) {
  const QString year = QString::number(yearOfStudy);
  if (semester == 1) return year + "Z";
  return semester == 2 && CodeExists({ .Table = "KTERMIN", .Code = year + "L" }) ? year + "L" : year;
}

static bool NamesSemester(const QString& term) { return term.endsWith('Z') || term.endsWith('L'); }

int YearOfTerm(const QString& term) {
  // "3Z" loses its last letter and gives 3. "SZ" leaves "S", which is no number, so toInt gives 0
  // and a state-exam term is not taken for a year.
  const int year = (NamesSemester(term) ? term.chopped(1) : term).toInt();
  return year >= 1 && year <= 20 ? year : 0;
}

double CheckDefinition::OptionalShare() const {
  bool ok = false;
  // The copy is needed because replace changes a string in place and this method is const. "12,5"
  // becomes 12.5, and an empty text gives -1, which stays apart from a real share of 0.
  const double share = QString(Values[3]).replace(',', '.').toDouble(&ok);
  return ok ? share : -1;
}

// The statement gives the columns of KONTROLY that its kind of items has.
static CheckDefinition ReadDefinition(Dataset& row) {
  const auto text = [&](const QString& column) {
    const Field* field = row.FindField(column);
    return field ? field->Text().trimmed() : QString();
  };
  return { .Kind = row["TYP"].AsLetter(),
           .Code = text("POVINN"),
           .SubPlan = text("PLANKOD"),
           .Values = { text("HODN1"), text("HODN2"), text("HODN3"), text("HODN4"), text("HODN5") },
           .Note = { text("POZN"), text("APOZN") } };
}

static void AddDefinitions(const QString& sql, const QVariantMap& values, CheckDefinitions& definitions) {
  for (Dataset& row : Rows(sql, values)) definitions.push_back(ReadDefinition(row));
}

// ---- plans of the planning program

constexpr char kTermSubjects[] = R"(
  (select POVINN from table(pckg_stud_plan.mv_kontrolysz_pov(:PLAN, :YEAR)) where TERMIN = :TERM))";

// The groups that the state-exam subjects z ask for: the one that a subject names, else all of its plan.
constexpr char kGroupsOfSubjects[] = R"(
  select distinct decode(s.OPAKOVANEJEDNOU, 'T', 'P', 'N') TYP, s.ID POVINN, pp.PORADI, s.CISLO
    from MV_SZZ z
    join MV_PLAN2PLANY pp on pp.PLANY_KOD = :PLAN and (pp.MV_PLAN_ID = z.MV_PLAN_ID or z.PLANY_KOD = :PLAN)
    join MV_SKUPINA s on s.MV_PLAN_ID = pp.MV_PLAN_ID and s.ID = nvl(z.MV_SKUPINA_ID, s.ID) and s.TYP in ('P', 'PV')
   where %1
   order by 3, 4, 2)";

constexpr char kRulesOfPlan[] = R"(
  (PLANY_KOD = :PLAN or MV_PLAN_ID in (select MV_PLAN_ID from MV_PLAN2PLANY where PLANY_KOD = :PLAN)))";

static CheckDefinitions ReadStateExamItems(const QVariantMap& values) {
  const QString prerequisites = R"(
    select distinct 'N' TYP, REQPOVINN POVINN
      from PREQ r
     where r.POVINN in %1 and REQTYP = 'P' and nvl(REQPROCO, 'P') = 'P'
       and :YEAR between REQOD and REQDO and REQPLAN in ('*', :PLAN)
     order by 2)";
  // max without "group by" returns a row even when no rule matches. The outer condition drops that
  // row, so a missing rule gives no credit item here, unlike in ReadYearItems.
  const QString credits = R"(
    select 'B' TYP, HODN1
      from (select max(KREDITYNORM) HODN1 from MV_KREDITY where %1 and SZZ_POVINN in %2)
     where HODN1 is not null)";
  CheckDefinitions items;
  AddDefinitions(QString(kGroupsOfSubjects).arg(QString("z.POVINN in ") + kTermSubjects), values, items);
  AddDefinitions(prerequisites.arg(kTermSubjects), values, items);
  AddDefinitions(credits.arg(kRulesOfPlan, kTermSubjects), values, items);
  return items;
}

static CheckDefinitions ReadLastStateExamItems(const QVariantMap& values) {
  const QString languages = R"(
    select 'J' TYP, '=' || ID POVINN, JAZYK_KOD HODN1, KREDITYNORM HODN2,
           'Kredity z předmětů v cizím jazyce' POZN, 'Credits for subjects in a foreign language' APOZN
      from MV_KREDITY
     where PLANY_KOD = :PLAN and JAZYK_KOD is not null
     order by ID)";
  CheckDefinitions items;
  AddDefinitions(QString(kGroupsOfSubjects).arg("z.POSLEDNI = 'T'"), values, items);
  AddDefinitions(languages, values, items);
  return items;
}

static void AddCreditsOfWholeStudy(int study, CheckDefinitions& items) {
  const QString sql = R"(
    select 'B' TYP, p.PAKREDITYZASEM * 2 * trunc(f.DELKA / 10) + mod(f.DELKA, 10) HODN1
      from STUDIUM s join FDOPARAM f on f.FID = s.SFID, PARAMS p
     where s.SIDENT = :STUDY and s.SDRUH in ('B', 'N', 'M') and p.PAKREDITYZASEM is not null and f.DELKA is not null)";
  AddDefinitions(sql + (IsMultiFaculty ? " and p.PATAG = s.SFAK" : ""), { { "STUDY", study } }, items);
}

static CheckDefinitions ReadGraduationItems(const QVariantMap& values) {
  const QString subjects = R"(
    select 'N' TYP, z.POVINN
      from MV_SZZ z
      join MV_PLAN2PLANY pp on pp.MV_PLAN_ID = z.MV_PLAN_ID and pp.PLANY_KOD = :PLAN
      join PLANY l on l.KOD = pp.PLANY_KOD
      join POVINN p on p.POVINN = z.POVINN and :YEAR between p.VPLATIOD and p.VPLATIDO
     where z.FAKULTNI is null or l.FAKULTA = p.PFAKULTA
    union
    select 'N', POVINN from MV_SZZ where PLANY_KOD = :PLAN
    union
    select 'N', SZZ_POVINN from MV_KREDITY where SZZ_POVINN is not null and %1
    order by 2)";
  // The groups are read first because they decide the source: if the plan has some, its subjects
  // come from SZPSKUP and the groups are put after them; if it has none, the planning tables give
  // the subjects.
  CheckDefinitions groups, items;
  AddDefinitions("select 'N' TYP, '-' || ID POVINN from SZSKUP where PLAN = :PLAN order by ID", values, groups);
  if (groups.empty()) {
    AddDefinitions(subjects.arg(kRulesOfPlan), values, items);
    return items;
  }
  AddDefinitions("select distinct 'N' TYP, POVINN from SZPSKUP where JEPOVINNA = 1 and PLAN = :PLAN order by 2", values,
                 items);
  std::ranges::move(groups, std::back_inserter(items));
  return items;
}

// A term without a rule gives a credit item without credits, about which the check complains.
static CheckDefinitions ReadYearItems(const QString& plan, const QString& term) {
  const QString sql = R"(
    select 'B' TYP, max(KREDITYNORM) HODN1, max(KREDITYMIN) HODN2, min(PROCENTOVOLITELNYCH) HODN4,
           min(KREDITYPODM) HODN5
      from MV_PLAN2PLANY pp join MV_KREDITY k on k.MV_PLAN_ID = pp.MV_PLAN_ID
     where pp.PLANY_KOD = :PLAN and ROCNIK = :YEAR and nvl(SEMESTR, '2') = :SEMESTER)";
  CheckDefinitions items;
  // YEAR is the year of study here, not the academic year that the other statements bind under
  // that name. "3Z" binds 3 and "1"; "3" and "3L" both bind 3 and "2", which also matches rules
  // without a SEMESTR.
  AddDefinitions(
      sql, { { "PLAN", plan }, { "YEAR", YearOfTerm(term) }, { "SEMESTER", term.endsWith('Z') ? "1" : "2" } }, items);
  return items;
}

static std::optional<CheckDefinitions> LoadSiblingDefinitions(const DefinitionsQuery& query) {
  CatalogueReader catalogue;
  const QString year = QString::number(query.Year);
  const QVariantMap values{ { "PLAN", query.Plan }, { "YEAR", year }, { "TERM", query.Term } };
  // The kind of items belongs to the key because the term SZ reads two kinds for the same plan,
  // year and term. The credits of the whole study are added outside of it, since the key does not
  // hold the study.
  const auto once = [&](const char* what, const auto& read) {
    return catalogue.Once({ what, query.Plan, year, query.Term }, read);
  };
  if (YearOfTerm(query.Term)) return once("year items", [&] { return ReadYearItems(query.Plan, query.Term); });
  if (query.Term == "ABS") return once("graduation items", [&] { return ReadGraduationItems(values); });
  // None is for a term that is not handled here; a state-exam term whose statements find no rows
  // gives an empty list instead.
  if (!query.Term.startsWith("SZ")) return {};
  CheckDefinitions items = once("state-exam items", [&] { return ReadStateExamItems(values); });
  if (query.Term != "SZ" || query.Study <= 0) return items;
  AddCreditsOfWholeStudy(query.Study, items);
  std::ranges::copy(once("last items", [&] { return ReadLastStateExamItems(values); }), std::back_inserter(items));
  return items;
}

// ---- plans in the check tables

static CheckDefinitions ReadOwnItems(const DefinitionsQuery& query, const QString& term) {
  QString sql = R"(
    select TYP, POVINN, PLANKOD, HODN1, HODN2, HODN3, HODN4, HODN5, POZN, APOZN
      from PLKONTR join KONTROLY on KID = ID
     where LKOD = :PLAN)";
  // "@PREDM" takes the plan's items of all terms. Otherwise rows with a PLANKOD pass whatever
  // their TERMIN is, even with CreditsOnly, because the term is applied when the sub-plan itself
  // is loaded.
  if (term != "@PREDM") {
    sql += query.CreditsOnly ? " and (TERMIN = :TERM and TYP = 'B' or PLANKOD is not null)"
                             : " and (TERMIN in (:TERM, 'VZDY') or PLANKOD is not null)";
    if (!query.Field.isEmpty()) sql += " and (DIPLOMNI = :SIDE or DIPLOMNI is null)";
  }
  // A student with the thesis field "A" gets D for a sub-plan of field "A" and N for one of field
  // "B". The statement's text is in the key below because its filters vary with the query.
  const QString side = query.DiplomaField.isEmpty() ? "" : query.DiplomaField == query.Field ? "D" : "N";
  return CatalogueReader().Once({ "items", sql, query.Plan, term, side }, [&] {
    CheckDefinitions items;
    AddDefinitions(sql + " order by TYP, POVINN, ID", { { "PLAN", query.Plan }, { "TERM", term }, { "SIDE", side } },
                   items);
    return items;
  });
}

static void NotifyOfPlanCycle(const QString& plan) { CatalogueReader().Notify("Plán " + plan + " obsahuje sám sebe."); }

std::optional<CheckDefinitions> LoadCheckDefinitions(const DefinitionsQuery& query) {
  if (query.SiblingPlan) return LoadSiblingDefinitions(query);
  QString term = query.Term;
  // "3Z" becomes "2Z" and "3" becomes "2", while a term without a year passes unchanged. Before
  // year 1 there is nothing to read, so one fixed B item with 1 in HODN1 stands in.
  if (const int year = YearOfTerm(term); query.PreviousYear && year > 0) {
    if (year == 1) return CheckDefinitions{ { .Kind = 'B', .Values = { "1" }, .Note = { "0. ročník" } } };
    term = QString::number(year - 1) + (NamesSemester(term) ? term.right(1) : QString());
  }
  CheckDefinitions items = ReadOwnItems(query, term);
  // Tested before the removal below, so a plan whose items all drop out there gives an empty list,
  // not none.
  if (items.empty()) return {};
  if (std::ranges::count(items, query.Plan, &CheckDefinition::SubPlan) > 0) NotifyOfPlanCycle(query.Plan);
  std::erase_if(items, [&](const CheckDefinition& item) {
    return item.SubPlan == query.Plan || query.SubPlansTaken.contains(item.SubPlan);
  });
  return items;
}

CheckDefinitions ExpandSubPlanDefinitions(const DefinitionsQuery& query, const CheckDefinitions& definitions) {
  CheckDefinitions expanded;
  // onTheWay is the path down to the sub-plan being read, taken is all that were met so far. If A
  // names B and C and both name D, D is expanded under B and skipped in silence under C. If D
  // names A, A is still on the way and the user is told of the cycle.
  QStringList onTheWay{ query.Plan }, taken{ query.Plan };
  const std::function<void(const CheckDefinitions&)> expand = [&](const CheckDefinitions& items) {
    for (const CheckDefinition& item : items) {
      if (item.SubPlan.isEmpty()) expanded.push_back(item);
      if (onTheWay.contains(item.SubPlan)) NotifyOfPlanCycle(item.SubPlan);
      if (item.SubPlan.isEmpty() || taken.contains(item.SubPlan)) continue;
      taken << item.SubPlan;
      onTheWay << item.SubPlan;
      // The term goes in as it was asked for, because LoadCheckDefinitions itself steps back for
      // PreviousYear; passing a shifted term would step back twice. Field, DiplomaField and
      // SubPlansTaken are not passed on, so they do not filter the items read here.
      const DefinitionsQuery inner{
        .Plan = item.SubPlan, .Term = query.Term, .CreditsOnly = query.CreditsOnly, .PreviousYear = query.PreviousYear
      };
      expand(LoadCheckDefinitions(inner).value_or(CheckDefinitions()));
      onTheWay.removeLast();
    }
  };
  expand(definitions);
  return expanded;
}
