// Makes, changes and drops database accounts for those who may keep logins. The password stays out of every text.
#include "database/routines/answers.h"

static bool MayKeepLogins(Connection& database) {
  const char right[] =
      R"(
      select count(*)
        from OSOBAUZIV
        join XX on XOIDENT = OIDENT
        join ROLEPRAVA on PRID = XROLE
       where OLOGIN = :LOGIN and PRNAZEV in ('AKULOGINY', 'AKSPRAVCEUZIV') and PRHODNOTA = '1')";
  // STDOWNER passes without a look into the tables. Any other login needs at least one of the two
  // rights, with the value 1, through a role that it holds; no such row counts as 0 and the answer
  // is no.
  return database.User() == "STDOWNER" || OneValue(database, right, { { "LOGIN", database.User() } }).toInt() > 0;
}

static void ChangeAccount(Connection& database, ParamList& params) {
  if (!MayKeepLogins(database)) ThrowOra(1031);
  const QString name = params["P_DB_LOGIN"].Value.toString().trimmed().toUpper(),
                password = params["P_HESLO"].Value.toString();
  // The first letter decides, in either case: "drop" and " D" both come out as "D". An empty
  // action stays empty and is refused below, before an account is touched.
  const QString action = params["P_AKCE"].Value.toString().trimmed().toUpper().left(1);  // create, alter, drop
  if (name.isEmpty() || !QStringList{ "C", "A", "D" }.contains(action)) ThrowOra(20000, -1, "neznámá akce s účtem");
  if (action != "D" && password.isEmpty()) ThrowOra(988);
  database.StoreAccount(name, action == "D" ? QString() : password);
}

static const StoredProcedure account("STDOWNER.PROC_USER_CAD",
                                     { TextIn("P_DB_LOGIN"), TextIn("P_OU_LOGIN"), TextIn("P_AKCE"),
                                       MaybeText("P_HESLO") },
                                     ChangeAccount);
