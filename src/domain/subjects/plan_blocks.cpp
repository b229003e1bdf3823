#include "domain/subjects/plan_blocks.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"

// Each plan is read once, so plans that hold each other end, too.
static QStringList WithSubPlans(const QString& plan) {
  static const QString sql = R"(
    select distinct PLANKOD
      from KONTROLY, PLKONTR
     where PLANKOD is not null and KID = ID and LKOD = :PLAN
     order by PLANKOD)";
  QStringList plans{ plan };
  for (qsizetype i = 0; i < plans.size(); ++i) {
    for (Dataset& row : Rows(sql, { { "PLAN", plans[i] } })) {
      if (!plans.contains(row["PLANKOD"].Text())) plans << row["PLANKOD"].Text();
    }
  }
  return plans;
}

bool OpenPlanChecksQuery(Query& query, const QString& plan, const QStringList& selectList,
                         const QStringList& conditions) {
  QVariantMap plans;
  for (const QString& code : WithSubPlans(plan)) plans[QString("PLAN%1").arg(plans.size())] = code;
  QStringList sql{ "select distinct", selectList.isEmpty() ? "TERMIN" : selectList.join('\n'),
                   "from KONTROLY, PLKONTR" };
  sql << "where TERMIN is not null and KID = ID and LKOD in (:" + plans.keys().join(", :") + ')';
  if (!conditions.isEmpty()) sql << "and (" << conditions << ")";
  sql << (selectList.isEmpty() ? "order by TERMIN" : "order by TYP, TERMIN");
  query.Close();
  query.SetSql(sql.join('\n'), plans);
  return ExecQuery(query);
}
