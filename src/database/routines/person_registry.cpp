// What the programs ask of the central registry of persons. None is connected: persons live in OSOBA alone, of which
// STOSOBA is a second name.
#include "database/routines/answers.h"

static const StoredProcedure prepare("STDOWNER.DOPLN_STOSOBA", { { "ID", DataType::Number, InParam, true }, { "RC", DataType::Text, InParam, true }, { "OID_OS", DataType::Text, InParam, true }, { "RESULT", DataType::Number, ParamDirection::Result } }, [](Connection& database, ParamList& params) {
  const qint64 id = params["ID"].Value.isNull() ? -1 : params["ID"].Value.toLongLong();
  if (id == -2) ThrowOra(20000, -1, "registr osob není připojen");
  if (id > 0) {
    if (OneValue(database, "SELECT COUNT(*) FROM OSOBA WHERE OIDENT = :ID", { { "ID", id } }).toInt() == 0) ThrowOra(20000, -1, "osoba " + QString::number(id) + " neexistuje");
    params["RESULT"].Value = id;
    return;
  }
  const QVariant number = params["RC"].Value;
  const QVariant known = number.isNull() ? QVariant() : OneValue(database, "SELECT MAX(OIDENT) FROM OSOBA WHERE ORODC = :RC", { { "RC", number } });
  if (!known.isNull()) {
    params["RESULT"].Value = known;
    return;
  }
  ParamList row{ { "RC", number }, { "ID", {}, OutParam, DataType::Number } };
  database.Run("INSERT INTO OSOBA (ORODC, ODATNAR) VALUES (:RC, RC2DN(:RC)) RETURNING OIDENT INTO :ID", row);
  params["RESULT"].Value = row["ID"].Value;
});

static const StoredFunction page("STDOWNER.VESK_GET_NOMVAR_URL", { { "P_OIDOS", DataType::Number } }, DataType::Text, [](Connection&, const QVariantList&) { return QVariant(); });

static const StoredFunction valid("STDOWNER.VESK_JE_PLATNE_CISLO_OSOBY", { { "CISLO_OSOBY", DataType::Number } }, DataType::Number, [](Connection&, const QVariantList& arguments) {
  return int(arguments[0].toLongLong() >= 10'000'000 && arguments[0].toLongLong() <= 99'999'999);
});
