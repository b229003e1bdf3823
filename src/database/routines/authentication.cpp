// Checks of a login outside the database: the directory and the central login service. This installation has
// neither, so the first knows nobody (the programs go on with the password login) and the second says so.
#include "database/routines/answers.h"

static const char noService[] = "Služba centrálního přihlašování není nastavena.";

static const StoredProcedure authenticate("STDOWNER.PKG_AUTH.AUTHENTICATE",
                                          { { "P_LOGIN" }, { "P_PASSWORD" }, { "P_CALLER", DataType::Text, InParam, true }, { "P_RESULT", DataType::Number, OutParam }, { "P_TARVPERSONALID", DataType::Number, OutParam }, { "P_DB_LOGIN", DataType::Text, OutParam }, { "P_DB_PASSWORD", DataType::Text, OutParam } },
                                          [](Connection&, ParamList& params) { params["P_RESULT"].Value = 0; });

static const StoredProcedure getError("STDOWNER.PKG_AUTH.GET_ERROR", { { "P_LANG" }, { "P_ERR_CODE", DataType::Text, OutParam }, { "P_ERR_MESSAGE", DataType::Text, OutParam } }, [](Connection&, ParamList& params) {
  params["P_ERR_CODE"].Value = "1";
  params["P_ERR_MESSAGE"].Value = noService;
});

static const StoredFunction passwordStatus("STDOWNER.PKG_AUTH.GET_PASSWORD_STATUS", { { "P_OSOBA", DataType::Number } }, DataType::Text,
                                           [](Connection&, const QVariantList&) { return "NOT_SET"; });

static const StoredProcedure getLogin("PCKG_CAS.GET_LOGIN", { { "CISLO_OSOBY", DataType::Number }, { "RESULT", DataType::Text, ParamDirection::Result }, { "ERR_KOD", DataType::Number, OutParam }, { "ERR_STAV", DataType::Text, OutParam }, { "ERR_TXT", DataType::Text, OutParam } }, [](Connection&, ParamList& params) {
  params["ERR_KOD"].Value = 1;
  params["ERR_STAV"].Value = "ERROR";
  params["ERR_TXT"].Value = noService;
});
