// The average of a study's grades times 100, with their sum and number.
#include "database/routines/answers.h"

static const StoredProcedure average("STDOWNER.FCE_PRUMERY",
                                     { { "P_PATAG", DataType::Text, InParam, true }, { "P_TYP", DataType::Text, InParam, true }, { "P_SIDENT", DataType::Number }, { "P_ROCNIK", DataType::Text, InParam, true }, { "P_SQL", DataType::Text, InParam, true }, { "P_SOUCET", DataType::Number, OutParam, true }, { "P_POCET", DataType::Number, OutParam, true }, { "P_RESULT", DataType::Number, ParamDirection::Result } },
                                     [](Connection& database, ParamList& params) {
                                       const QString year = params["P_ROCNIK"].Value.toString(), condition = params["P_SQL"].Value.toString().trimmed();
                                       ParamList values{ { "ID", params["P_SIDENT"].Value } };
                                       QString sql =
                                           "SELECT SUM(GRADE), COUNT(GRADE) FROM (SELECT DECODE(ZVYSL, '1', 1, '2', 2, '3', 3, '4', 4, 'A', 1, 'B', 1.5, 'C', 2, 'D', 2.5, 'E', 3, 'F', 4) GRADE FROM ZKOUS "
                                           "WHERE ZIDENT = :ID AND SUBSTR(ZTYP, TO_NUMBER(ZNSEM), 1) IN ('K', 'S', 'B', '*', 'X', '#', 'F')";
                                       if (!year.isEmpty() && year != "0") {
                                         sql += " AND ZROC = :ROCNIK";
                                         values.push_back({ "ROCNIK", year });
                                       }
                                       if (!condition.isEmpty()) sql += " AND (" + condition + ")";
                                       const QVariantList row = FirstRow(database, sql + ")", values);
                                       const double sum = row[0].toDouble();
                                       const int count = row[1].toInt();
                                       params["P_SOUCET"].Value = sum;
                                       params["P_POCET"].Value = count;
                                       params["P_RESULT"].Value = count ? int(std::lround(sum * 100 / count)) : 0;
                                     });
