// The conditions that a user has entered in filters, offered to him again.
#include "database/routines/answers.h"

static const std::vector<RoutineParam> item = { NumberIn("P_FOIDENT"), TextIn("P_TABULKA"), TextIn("P_TYP"),
                                                TextIn("P_CISLO") };
static const std::vector<RoutineParam> condition = {
  NumberIn("P_FOIDENT"),        TextIn("P_TABULKA"),     TextIn("P_TYP"),        TextIn("P_CISLO"),
  MaybeText("P_IDENTIFIKATOR"), MaybeText("P_PROMENNA"), MaybeText("P_RELACE"),  MaybeText("P_HODNOTA1"),
  MaybeText("P_HODNOTA2"),      MaybeText("P_TYPPODM"),  MaybeText("P_PODMTEXT")
};

static void Remember(Connection& database, ParamList& params) {
  QStringList same;
  for (const RoutineParam& param : condition) {
    if (param.Name == "P_PODMTEXT") continue;
    const QString column = param.Name.mid(2);
    same << (params[param.Name].Value.toString().isEmpty() ? column + " IS NULL" : column + " = :" + param.Name);
  }
  if (database.Run("UPDATE FILTRYZADANIHIST SET POCET = POCET + 1, KDY = SYSDATE WHERE " + same.join(" AND "), params)
          .Changed > 0)
    return;
  database.Run(
      R"(
        insert into FILTRYZADANIHIST (FOIDENT, TABULKA, TYP, CISLO, IDENTIFIKATOR, PROMENNA, RELACE, HODNOTA1,
                                      HODNOTA2, TYPPODM, PODMTEXT, POCET, KDY)
        values (:P_FOIDENT, :P_TABULKA, :P_TYP, :P_CISLO, :P_IDENTIFIKATOR, :P_PROMENNA, :P_RELACE, :P_HODNOTA1,
                :P_HODNOTA2, :P_TYPPODM, :P_PODMTEXT, 1, sysdate))",
      params);
}

static void KeepTheUsual(Connection& database, ParamList& params) {
  const QString mine = "FOIDENT = :P_FOIDENT AND TABULKA = :P_TABULKA AND TYP = :P_TYP AND CISLO = :P_CISLO";
  const QString usual = "SELECT RID FROM (SELECT ROWID RID FROM FILTRYZADANIHIST WHERE " + mine +
                        " ORDER BY POCET DESC, KDY DESC) WHERE ROWNUM <= 20";
  database.Run("DELETE FROM FILTRYZADANIHIST WHERE " + mine + " AND ROWID NOT IN (" + usual + ")", params);
}

static const StoredProcedure remember("ZAPISPODMDOHIST", condition, Remember);
static const StoredProcedure tidy("VYCISTIPODMHIST", item, KeepTheUsual);
