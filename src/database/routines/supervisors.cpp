// Brings a study in line with the staff record of its supervisor. The save of doctoral studies calls it.
#include "database/routines/answers.h"

static void TakeDepartment(Connection& database, ParamList& params) {
  Ask(database,
      "UPDATE STUDIUM SET SUSTAV = NVL((SELECT MAX(UPPER(USTAV)) FROM ZAM WHERE KOD = SUCIT), SUSTAV)"
      " WHERE SIDENT = :ID AND SUCIT IS NOT NULL",
      { { "ID", params["P_SIDENT"].Value } });
}

static const StoredProcedure takeDepartment("PROC_AKTUALIZUJ_SKOLITELE1", { NumberIn("P_SIDENT") }, TakeDepartment);
