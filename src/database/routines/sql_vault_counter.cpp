// Counts how often a saved query was run.
#include "database/routines/answers.h"

static void Count(Connection& database, ParamList& params) {
  Ask(database, "UPDATE SELECTY SET ABAKUS = NVL(ABAKUS, 0) + 1 WHERE SELID = :ID",
      { { "ID", params["P_SELID"].Value } });
}

static const StoredProcedure count("STDOWNER.PROC_SELECTY_ABAKUS", { NumberIn("P_SELID") }, Count);
