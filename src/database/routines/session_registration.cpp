// Registers the sessions of the programs: the web application asks for them, and journals tell by them who made a
// change.
#include "database/routines/answers.h"

static std::unordered_map<const Connection*, qint64>& Registered() {
  static std::unordered_map<const Connection*, qint64> sessions;
  return sessions;
}

static void Close(Connection& database) {
  const auto session = Registered().find(&database);
  if (session == Registered().end()) return;
  Ask(database, "UPDATE ALT_PERS_SESSION SET STAV = '2END' WHERE PERS_SESSION_ID = :ID", { { "ID", session->second } });
  Registered().erase(session);
}

static void Register(Connection& database, ParamList& params) {
  Close(database);
  const QVariant user = params["P_UZIV"].Value;  // a login or a person number
  const QVariant login =
      OneValue(database, "SELECT MAX(OLOGIN) FROM OSOBAUZIV WHERE OIDOS = :NUMBER", { { "NUMBER", user } });
  ParamList row{ { "DBLOGIN", database.User() },
                 { "PROGRAM", params["P_APLIKACE"].Value.toString() + " v" + params["P_VERZE"].Value.toString() },
                 { "LOGIN", login.isNull() ? user : login },
                 { "ID", {}, ParamDirection::Out, DataType::Number } };
  database.Run(
      R"(
        insert into ALT_PERS_SESSION (STAV, DATABASE_LOGIN, DBKLIENT_APLIKACE, ZACATEK, AUT_LOGIN)
        values ('1ACT', :DBLOGIN, substr(:PROGRAM, 1, 250), sysdate, :LOGIN)
        returning PERS_SESSION_ID into :ID)",
      row);
  Registered()[&database] = row["ID"].Value.toLongLong();
}

static const StoredProcedure login("ASERP_SESSION_LOGIN_UZIV",
                                   { TextIn("P_UZIV"), TextIn("P_APLIKACE"), TextIn("P_VERZE") }, Register);
static const StoredProcedure logout("ASP_SESSION_LOGOUT_DB", {},
                                    [](Connection& database, ParamList&) { Close(database); });

// The office matters only to calls of the registry of persons, and there are none. Every login runs this procedure.
static const StoredProcedure office("ASERP_POUZIJ_REF_URAD", { NumberIn("P_IDORG") }, [](Connection&, ParamList&) {});
