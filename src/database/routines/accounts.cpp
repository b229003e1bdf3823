// Makes, changes and drops database accounts for those who may keep logins. The password stays out of every text.
#include "database/routines/answers.h"

static const StoredProcedure account("STDOWNER.PROC_USER_CAD", { { "P_DB_LOGIN" }, { "P_OU_LOGIN" }, { "P_AKCE" }, { "P_HESLO", DataType::Text, InParam, true } }, [](Connection& database, ParamList& params) {
  const QVariant right = OneValue(database,
                                  "SELECT COUNT(*) FROM OSOBAUZIV JOIN XX ON XOIDENT = OIDENT JOIN ROLEPRAVA ON PRID = XROLE "
                                  "WHERE OLOGIN = :LOGIN AND PRNAZEV IN ('AKULOGINY', 'AKSPRAVCEUZIV') AND PRHODNOTA = '1'",
                                  { { "LOGIN", database.User() } });
  if (right.toInt() == 0 && database.User() != "STDOWNER") ThrowOra(1031);
  const QString name = params["P_DB_LOGIN"].Value.toString().trimmed().toUpper(), password = params["P_HESLO"].Value.toString();
  const QChar action = params["P_AKCE"].Value.toString().trimmed().toUpper().leftJustified(1)[0];  // create, alter, drop
  if (name.isEmpty() || !QString("CAD").contains(action)) ThrowOra(20000, -1, "neznámá akce s účtem");
  if (action != 'D' && password.isEmpty()) ThrowOra(988);
  database.StoreAccount(name, action == 'D' ? QString() : password);
});
