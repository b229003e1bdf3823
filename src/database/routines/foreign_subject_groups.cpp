// Lets a subject from another school count in study plans: in place of one of ours, in a small group, or in a group of
// a plan. The taking over of courses from a granted request calls it.
#include "database/routines/answers.h"

static void PutIntoGroups(Connection& database, ParamList& params) {
  const auto run = [&](const char* target, const QString& sql) {
    ParamList values{ { "TARGET", params[target].Value },
                      { "SUBJECT", params["P_POVINN"].Value },
                      { "SKR", params["P_SKR"].Value },
                      { "BODY", params["P_BODY"].Value } };
    return params[target].Value.toString().isEmpty() ? 0 : int(database.Run(sql, values).Changed);
  };
  params["P_ZAM_POCET"].Value = run("P_ZAMENNOST", R"(
    insert into PREQ (POVINN, REQPOVINN, REQTYP, REQOD, REQDO, REQPLAN)
    values (:TARGET, :SUBJECT, 'Z', :SKR, '9999', '*'))");
  if (!params["P_MS"].Value.toString().isEmpty()) Ask(database, "lock table PSKUP in share row exclusive mode");
  params["P_MS_POCET"].Value = run("P_MS", R"(
    insert into PSKUP (POVINN, PSPOVINN, PSOD, PSDO, PSMARX, PSBODY)
    select :TARGET, :SUBJECT, :SKR, '9999', nvl(max(PSMARX), 0) + 1, :BODY from PSKUP where POVINN = :TARGET)");
  // A group of a plan takes the subject from the student's own row, so that it counts for nobody else.
  params["P_FS_POCET"].Value =
      run("P_FS", "update XPOVINN set SKBODY = nvl(SKBODY, :BODY) where XPOVINN = :SUBJECT and FS = :TARGET");
}

static const StoredProcedure groups("PCKG_STUD_PLAN.VLOZ_POVINN_DO",
                                    { TextIn("P_POVINN"), TextIn("P_SKR"), MaybeText("P_ZAMENNOST"), MaybeText("P_MS"),
                                      MaybeText("P_FS"), MaybeNumber("P_BODY"), MaybeText("P_KDO"),
                                      NumberOut("P_ZAM_POCET"), NumberOut("P_MS_POCET"), NumberOut("P_FS_POCET") },
                                    PutIntoGroups);
