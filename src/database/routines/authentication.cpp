// Checks of a login outside the database: the directory and the central login service. This installation has
// neither, so both know nobody, and the programs go on with the logins of the database.
#include "database/routines/answers.h"

static void Authenticate(Connection&, ParamList& params) { params["P_RESULT"].Value = 0; }

static void GetError(Connection&, ParamList& params) {
  params["P_ERR_CODE"].Value = "1";
  params["P_ERR_MESSAGE"].Value = "Služba centrálního přihlašování není nastavena.";
}

static void GetLogin(Connection&, ParamList& params) { params["ERR_STAV"].Value = "OK"; }

static const StoredProcedure authenticate("STDOWNER.PKG_AUTH.AUTHENTICATE",
                                          { TextIn("P_LOGIN"), TextIn("P_PASSWORD"), MaybeText("P_CALLER"),
                                            NumberOut("P_RESULT"), NumberOut("P_TARVPERSONALID"), TextOut("P_DB_LOGIN"),
                                            TextOut("P_DB_PASSWORD") },
                                          Authenticate);
static const StoredProcedure getError("STDOWNER.PKG_AUTH.GET_ERROR",
                                      { TextIn("P_LANG"), TextOut("P_ERR_CODE"), TextOut("P_ERR_MESSAGE") }, GetError);
static const StoredFunction passwordStatus("STDOWNER.PKG_AUTH.GET_PASSWORD_STATUS", { NumberIn("P_OSOBA") },
                                           DataType::Text, [](Connection&, const QVariantList&) { return "NOT_SET"; });
static const StoredProcedure getLogin("PCKG_CAS.GET_LOGIN",
                                      { NumberIn("CISLO_OSOBY"), ResultOf(DataType::Text), NumberOut("ERR_KOD"),
                                        TextOut("ERR_STAV"), TextOut("ERR_TXT") },
                                      GetLogin);
