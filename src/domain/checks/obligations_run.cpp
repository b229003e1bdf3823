#include "domain/checks/obligations_run.h"

#include "common/sql/sql_execution.h"

bool LoadPlanBlockSubjects(const PlanBlockQuery& block, QStringList& subjects) {
  Query query;
  query.Sql << "select P_POVINN from table(pckg_stud_plan.stud_plan(:PLAN, :YEAR)) where B_TYP_BLOKU = :BLOCK";
  if (!block.WithInterchangeable) query.Sql << "and P_ZAMENNOST is null";
  query.Sql << "order by P_POVINN";
  query.Params["PLAN"].Value = block.Plan;
  query.Params["YEAR"].Value = block.Year;
  query.Params["BLOCK"].Value = QString(block.Block);
  if (!OpenQuery(query)) return false;
  for (; !query.Eof(); query.Next()) {
    const QString subject = query["P_POVINN"].Text().trimmed();
    if (!subjects.contains(subject)) subjects << subject;
  }
  return true;
}
