#include "programs/student/dialogs/control_agent_dialog.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/filters/control_agent_runs.h"
#include "shell/not_built_yet.h"
#include "shell/rights.h"

static const char* const kOpenFindings =
    " from KOA_ZAZNAMY Z join KOA_SPUSTENI S on S.ID = Z.SPID join KOA_DEFINICE_VW D on D.ID = S.DID"
    " where D.STAV = 'A' and S.STAV = 'P' and Z.STAV = 'P' ";

StartupFindings CountStartupFindings() {
  const QString rights = CurrentRights.UFiltr[tbSTUD].trimmed();
  CheckRunsCache.clear();
  const QString runs = GetMatchingCheckRuns(rights);
  QString condition =
      "and Z.IDENTIFIKATOR in (select SIDENT from STUD" + (rights.isEmpty() ? "" : " where " + rights) + ")";
  if (!runs.isEmpty()) condition += " and S.ID in (" + runs + ")";
  Query count;
  count.Sql = {
    "select count(case when D.PRISTARTU = 'A' then 1 end) PENDING, count(case when D.TYP = 'E' then 1 end) ERRORS",
    kOpenFindings, condition
  };
  PrepareSql(count.Sql, 0, 0, true);
  if (!ExecQuery(count, { .ShowError = false })) return {};
  return { count["PENDING"].AsInt() > 0, count["ERRORS"].AsInt() };
}

QStringList GetStudentFindingsSummary(const QString& study) {
  Query findings;
  findings.Sql = { "select D.ID, D.TYP, D.NAZEV", kOpenFindings,
                   "and D.TYP = 'E' and Z.IDENTIFIKATOR = :STUDY order by Z.ID desc" };
  findings.Params["STUDY"].Value = study;
  QStringList lines;
  if (!ExecQuery(findings, { .ShowError = false })) return lines;
  for (; !findings.Eof() && lines.size() < 3; findings.Next())
    lines << '[' + findings["ID"].Text() + '-' + findings["TYP"].Text() + "] " + findings["NAZEV"].Text();
  if (!findings.Eof()) lines << "...";
  return lines;
}

ControlAgentAnswer ShowControlAgent(const QString&) {
  TellNotBuiltYet("Kontrolní agent");
  return {};
}
