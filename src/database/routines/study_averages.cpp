// The average of a study's grades times 100, with their sum and number.
#include "database/routines/answers.h"

static void Average(Connection& database, ParamList& params) {
  const QString year = params["P_ROCNIK"].Value.toString(), condition = params["P_SQL"].Value.toString().trimmed();
  ParamList values{ { "ID", params["P_SIDENT"].Value } };
  QString examinations = "ZIDENT = :ID AND SUBSTR(ZTYP, TO_NUMBER(ZNSEM), 1) IN ('K', 'S', 'B', '*', 'X', '#', 'F')";
  if (!year.isEmpty() && year != "0") {
    examinations += " AND ZROC = :ROCNIK";
    values.push_back({ "ROCNIK", year });
  }
  if (!condition.isEmpty()) examinations += " AND (" + condition + ")";
  const QString grade = "DECODE(ZVYSL, '1', 1, '2', 2, '3', 3, '4', 4, 'A', 1, 'B', 1.5, 'C', 2, 'D', 2.5, 'E', 3, 'F', 4)";
  const QVariantList row = FirstRow(database, "SELECT SUM(GRADE), COUNT(GRADE) FROM (SELECT " + grade + " GRADE FROM ZKOUS WHERE " + examinations + ")", values);
  const double sum = row[0].toDouble();
  const int count = row[1].toInt();
  params["P_SOUCET"].Value = sum;
  params["P_POCET"].Value = count;
  params["P_RESULT"].Value = count ? int(std::lround(sum * 100 / count)) : 0;
}

static const StoredProcedure average("STDOWNER.FCE_PRUMERY",
                                     { MaybeText("P_PATAG"), MaybeText("P_TYP"), NumberIn("P_SIDENT"), MaybeText("P_ROCNIK"), MaybeText("P_SQL"),
                                       NumberOut("P_SOUCET"), NumberOut("P_POCET"), NumberOut("P_RESULT") },
                                     Average);
