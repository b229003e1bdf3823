/*
 * Takes one study or application off its rows in STUDIUM2SMLOUVA, where a row can link both
 * through UIDENT and SIDENT. It stops at the first statement that fails.
 */
#include "domain/persons/foreign_contracts.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"

bool DeleteForeignContracts(int record, int contract, bool byItself) {
  // With mine = SIDENT, a row whose UIDENT is set has its SIDENT emptied and stays for the
  // application. A row whose UIDENT is null is deleted, as it would link nothing.
  const QString mine = QString(AgendaLetter()) + "IDENT", other = mine == "UIDENT" ? "SIDENT" : "UIDENT";
  Query contracts;
  contracts.SetSql("select ID, UIDENT, SIDENT from STUDIUM2SMLOUVA where " + (contract ? QString("ID") : mine) +
                   " = :ID order by ID");
  contracts.Params["ID"].Value = contract ? contract : record;
  if (!ExecQuery(contracts, { .Caption = "Nepodařilo se zjistit existenci smluv se zahr. fakultami" })) return false;
  for (; !contracts.Eof(); contracts.Next()) {
    Query change;
    change.SetSql(contracts[other].IsNull() ? "delete from STUDIUM2SMLOUVA where ID = :ID"
                                            : "update STUDIUM2SMLOUVA set " + mine + " = null where ID = :ID");
    change.Params["ID"].Value = contracts["ID"].Value();
    if (!ExecQuery(change, { .Execute = true,
                             .Caption = byItself ? "Nepodařilo se smazat smlouvu/-y se zahr. univerzitami"
                                                 : "Nepodařil se výmaz z databáze - STUDIUM2SMLOUVA" }))
      return false;
  }
  return true;
}
