// What the programs ask of the central registry of persons. None is connected: persons live in OSOBA alone, of which
// STOSOBA is a second name.
#include "database/routines/answers.h"

// The person to be edited: by id, by birth number, or a new one.
static QVariant Prepared(Connection& database, const QVariant& id, const QVariant& birthNumber) {
  if (id.toLongLong() == -2) ThrowOra(20000, -1, "registr osob není připojen");
  if (id.toLongLong() > 0) {
    if (OneValue(database, "SELECT COUNT(*) FROM OSOBA WHERE OIDENT = :ID", { { "ID", id } }).toInt() == 0)
      ThrowOra(20000, -1, "osoba " + id.toString() + " neexistuje");
    return id;
  }
  const QVariant known = birthNumber.isNull() ? QVariant()
                                              : OneValue(database, "SELECT MAX(OIDENT) FROM OSOBA WHERE ORODC = :RC",
                                                         { { "RC", birthNumber } });
  if (!known.isNull()) return known;
  ParamList row{ { "RC", birthNumber }, { "ID", {}, ParamDirection::Out, DataType::Number } };
  database.Run("INSERT INTO OSOBA (ORODC, ODATNAR) VALUES (:RC, RC2DN(:RC)) RETURNING OIDENT INTO :ID", row);
  return row["ID"].Value;
}

static void Prepare(Connection& database, ParamList& params) {
  params["RESULT"].Value = Prepared(database, params["ID"].Value, params["RC"].Value);
}

static QVariant IsPersonNumber(Connection&, const QVariantList& arguments) {
  return int(arguments[0].toString().size() == 8);
}

static const StoredProcedure prepare("STDOWNER.DOPLN_STOSOBA",
                                     { MaybeNumber("ID"), MaybeText("RC"), MaybeText("OID_OS"),
                                       ResultOf(DataType::Number) },
                                     Prepare);
static const StoredFunction page("STDOWNER.VESK_GET_NOMVAR_URL", { NumberIn("P_OIDOS") }, DataType::Text,
                                 [](Connection&, const QVariantList&) { return QVariant(); });
static const StoredFunction valid("STDOWNER.VESK_JE_PLATNE_CISLO_OSOBY", { NumberIn("CISLO_OSOBY") }, DataType::Number,
                                  IsPersonNumber);
