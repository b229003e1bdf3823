// Numbers of diplomas: "2026/00123", counted anew in each year.
#include "database/routines/answers.h"

static void Number(Connection& database, ParamList& params) {
  const QString year = params["P_ROK"].Value.toString();
  // Two calls at once would read the same highest number. This lock lets one session in at a time
  // and lasts until the transaction ends, while others can still read the table.
  Ask(database, "LOCK TABLE STUDIUM IN SHARE ROW EXCLUSIVE MODE");
  // SUBSTR from 6 skips a year of four digits and the slash: "2026/00123" gives 123, so the next
  // is "2026/00124". In a year without numbers MAX is null, which reads as 0, and counting begins
  // with 00001.
  const int last =
      OneValue(
          database,
          "SELECT MAX(TO_NUMBER(SUBSTR(SDIPL, 6))) FROM STUDIUM WHERE REGEXP_LIKE(SDIPL, '^' || :YEAR || '/[0-9]+$')",
          { { "YEAR", year } })
          .toInt();
  // A study that has a number keeps it, because the condition on SDIPL then finds no row.
  Ask(database, "UPDATE STUDIUM SET SDIPL = :NUMBER, SKDO = :LOGIN, SDT = SYSDATE WHERE SIDENT = :ID AND SDIPL IS NULL",
      { { "NUMBER", year + "/" + QString::number(last + 1).rightJustified(5, '0') },
        { "LOGIN", params["P_KDO"].Value },
        { "ID", params["P_SIDENT"].Value } });
}

static const StoredProcedure number("STDOWNER.PROC_DOPLN_CISLO_DIPLOMU",
                                    { NumberIn("P_SIDENT"), TextIn("P_KDO"), TextIn("P_ROK"), MaybeText("P_TYP") },
                                    Number);

// The data of a graduate were checked, and his diploma may be printed. P_OUT is 0, or -1 for somebody who has not
// graduated.
static void ConfirmData(Connection& database, ParamList& params) {
  const ParamList study{ { "ID", params["P_SIDENT"].Value } };
  // A study that does not exist reads as null and gets -1 as well.
  const bool graduated = OneValue(database, "SELECT SSTAV FROM STUDIUM WHERE SIDENT = :ID", study) == "A";
  params["P_OUT"].Value = graduated ? 0 : -1;
  if (!graduated) return;
  Ask(database, "UPDATE STUDIUM SET SKDOKONTRTISKDIPL = :LOGIN, SDKONTRTISKDIPL = SYSDATE WHERE SIDENT = :ID",
      { { "LOGIN", params["P_LOGIN"].Value }, { "ID", params["P_SIDENT"].Value } });
}

static const StoredProcedure confirmation("FCE_NASTAV_TISK_DIPL",
                                          { NumberIn("P_SIDENT"), TextIn("P_LOGIN"), NumberOut("P_OUT") }, ConfirmData);
