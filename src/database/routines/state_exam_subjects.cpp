// The subjects of the state examination that a study plan has in an academic year. In a plan of the planning program
// each subject is a part of its own: the first by its code is checked at the term SZA, the second at SZB, and so on.
#include "database/routines/answers.h"

static QStringList FirstColumn(Connection& database, const QString& sql, ParamList values) {
  const std::shared_ptr<RowSet> rows = Ask(database, sql, std::move(values));
  QStringList texts;
  for (int row = 0; row < rows->Count(); ++row) texts << rows->Text(row, 0);
  return texts;
}

static ParamList PlanAndYear(const QVariantList& arguments) {
  return { { "PLAN", arguments[0].toString() }, { "SKR", arguments[1].toString() } };
}

static QStringList SubjectsOfPlanningProgram(Connection& database, const QVariantList& arguments) {
  const QString sql = R"(
    select distinct p.POVINN
      from (select POVINN, MV_PLAN_ID, PLANY_KOD, FAKULTNI from MV_SZZ
            union all
            select SZZ_POVINN, MV_PLAN_ID, PLANY_KOD, null from MV_KREDITY where SZZ_POVINN is not null) z
      join POVINN p on p.POVINN = z.POVINN and :SKR between p.VPLATIOD and p.VPLATIDO
      join PLANY l on l.KOD = :PLAN and l.MORVIK is not null
     where (z.FAKULTNI is null or l.FAKULTA = p.PFAKULTA)
       and (z.PLANY_KOD = :PLAN
            or z.MV_PLAN_ID in (select m.ID
                                  from MV_PLAN2PLANY x join MV_PLAN m on m.ID = x.MV_PLAN_ID
                                 where x.PLANY_KOD = :PLAN
                                   and :SKR between nvl(m.PLATIOD, '1348') and nvl(m.PLATIDO, '9999')))
     order by 1)";
  return FirstColumn(database, sql, PlanAndYear(arguments));
}

static QString TermOfPart(qsizetype part) { return QString("SZ") + QChar('A' + int(part)); }

static void AddRow(RowSet& rows, const QStringList& cells) {
  for (const QString& cell : cells) rows.AddCell(cell.toUtf8());
  rows.EndRow();
}

static void Parts(Connection& database, const QVariantList& arguments, RowSet& rows) {
  for (const QString& subject : SubjectsOfPlanningProgram(database, arguments)) AddRow(rows, { subject });
}

static void SubjectsWithTerms(Connection& database, const QVariantList& arguments, RowSet& rows) {
  const QStringList subjects = SubjectsOfPlanningProgram(database, arguments);
  for (qsizetype part = 0; part < subjects.size(); ++part) AddRow(rows, { subjects[part], TermOfPart(part) });
}

// Of plans of both kinds with their sub-plans, small groups by their members, each subject once.
static void AllSubjects(Connection& database, const QVariantList& arguments, RowSet& rows) {
  const QString subPlans = R"(
    select PLANKOD from PLKONTR join KONTROLY on ID = KID where LKOD = :PLAN and PLANKOD is not null order by 1)";
  const QString own = R"(
    select nvl(g.PSPOVINN, z.POVINN)
      from POVINNSZ z left join PSKUP g on g.POVINN = z.POVINN and :SKR between g.PSOD and g.PSDO
     where z.PLANKOD = :PLAN
     order by decode(z.TERMKONTR, 'SZ', 1, 0), z.TERMKONTR, 1)";
  QStringList plans{ arguments[0].toString() }, subjects;
  for (qsizetype at = 0; at < plans.size(); ++at) {
    const QVariantList plan{ plans[at], arguments[1] };
    subjects << FirstColumn(database, own, PlanAndYear(plan)) << SubjectsOfPlanningProgram(database, plan);
    plans << FirstColumn(database, subPlans, PlanAndYear(plan));
    plans.removeDuplicates();
  }
  subjects.removeDuplicates();
  for (qsizetype at = 0; at < subjects.size(); ++at)
    AddRow(rows, { subjects[at], QString("%1").arg(at + 1, 4, 10, QChar('0')) });
}

static const std::vector<RoutineParam> params = { TextIn("P_PLAN"), TextIn("P_SKR") };
static const StoredTable parts("PCKG_STUD_PLAN.MV_KONTROLYSZ", params, { { .Name = "KONT", .Size = 10 } }, Parts);
static const StoredTable withTerms("PCKG_STUD_PLAN.MV_KONTROLYSZ_POV", params,
                                   { { .Name = "POVINN", .Size = 10 }, { .Name = "TERMIN", .Size = 10 } },
                                   SubjectsWithTerms);
static const StoredTable all("FUN_PREDMETY_SZ", params,
                             { { .Name = "P_POVINN", .Size = 10 }, { .Name = "P_CESTA", .Size = 4 } }, AllSubjects);
