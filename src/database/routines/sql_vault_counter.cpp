// Counts how often a saved query was run.
#include "database/routines/answers.h"

static const StoredProcedure count("STDOWNER.PROC_SELECTY_ABAKUS", { { "P_SELID", DataType::Number } }, [](Connection& database, ParamList& params) {
  Ask(database, "UPDATE SELECTY SET ABAKUS = NVL(ABAKUS, 0) + 1 WHERE SELID = :ID", { { "ID", params["P_SELID"].Value } });
});
