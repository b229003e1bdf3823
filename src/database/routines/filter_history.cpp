// The conditions that a user has entered in filters, offered to him again.
#include "database/routines/answers.h"

static const std::vector<RoutineParam> item = { { "P_FOIDENT", DataType::Number }, { "P_TABULKA" }, { "P_TYP" }, { "P_CISLO" } };

static std::vector<RoutineParam> Condition() {
  std::vector<RoutineParam> all = item;
  for (const char* name : { "P_IDENTIFIKATOR", "P_PROMENNA", "P_RELACE", "P_HODNOTA1", "P_HODNOTA2", "P_TYPPODM", "P_PODMTEXT" }) all.push_back({ name, DataType::Text, InParam, true });
  return all;
}

static const StoredProcedure remember("ZAPISPODMDOHIST", Condition(), [](Connection& database, ParamList& params) {
  QString same;
  for (const RoutineParam& param : Condition()) {
    if (param.Name == "P_PODMTEXT") continue;
    const QString column = param.Name.mid(2);
    same += (same.isEmpty() ? "" : " AND ") + (params[param.Name].Value.toString().isEmpty() ? column + " IS NULL" : column + " = :" + param.Name);
  }
  const SqlResult counted = database.Run("UPDATE FILTRYZADANIHIST SET POCET = POCET + 1, KDY = SYSDATE WHERE " + same, params);
  if (counted.Changed > 0) return;
  database.Run(
      "INSERT INTO FILTRYZADANIHIST (FOIDENT, TABULKA, TYP, CISLO, IDENTIFIKATOR, PROMENNA, RELACE, HODNOTA1, HODNOTA2, TYPPODM, PODMTEXT, POCET, KDY) "
      "VALUES (:P_FOIDENT, :P_TABULKA, :P_TYP, :P_CISLO, :P_IDENTIFIKATOR, :P_PROMENNA, :P_RELACE, :P_HODNOTA1, :P_HODNOTA2, :P_TYPPODM, :P_PODMTEXT, 1, SYSDATE)",
      params);
});

static const StoredProcedure tidy("VYCISTIPODMHIST", item, [](Connection& database, ParamList& params) {
  const QString mine = "FOIDENT = :P_FOIDENT AND TABULKA = :P_TABULKA AND TYP = :P_TYP AND CISLO = :P_CISLO";
  database.Run("DELETE FROM FILTRYZADANIHIST WHERE " + mine + " AND ROWID NOT IN (SELECT RID FROM (SELECT ROWID RID FROM FILTRYZADANIHIST WHERE " + mine + " ORDER BY POCET DESC, KDY DESC) WHERE ROWNUM <= 20)", params);
});
