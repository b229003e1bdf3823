#include "programs/student/theses/supervisor_rewards.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "shell/session_state.h"

bool SmazOdmenySkolitelum(int study) {
  const std::pair<const char*, const char*> steps[] = {
    { "delete from ODMENA where ID = :STUDY", "chyba mazani ODMENA" },
    { "delete from ODMENAPODIL where OPID = :STUDY", "chyba mazani ODMENAPODIL" },
    { "insert into ODMENAKOM (OKORG, OKID, OKDATUM, OKTEXT, OKOIDENT)"
      " values (:ORG, :STUDY, sysdate, 'odmeny smazany, studentovi bylo zruseno absolvovani', :KDO)",
      "chyba vkladani ODMENAKOM" },
  };
  DbTransaction together;
  for (const auto& [sql, caption] : steps) {
    Query step;
    step.SetSql(sql);
    step.Params["STUDY"].Value = study;
    if (step.Sql[0].contains(":KDO")) {
      step.Params["ORG"].Value = CurrentFaculty == InstallationCode ? "S" : "F";
      step.Params["KDO"].Value = CurrentUserId;
    }
    if (!ExecQuery(step, { .Execute = true, .Caption = caption })) return false;
  }
  together.Commit();
  return true;
}
