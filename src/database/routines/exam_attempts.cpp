// How many attempts a student has at an examination and at a course credit. Lists of examinations ask for every row.
#include "database/routines/answers.h"

static const std::vector<RoutineParam> params = { { "P_TYP" }, { "P_DRUH" }, { "P_FAKULTA" }, { "P_POCZAPOCET", DataType::Number, InParam, true } };

// One character for each semester may come; the first one counts.
static bool Is(const QVariant& kind, const char* kinds) { return !kind.toString().isEmpty() && QString(kinds).contains(kind.toString()[0]); }

static const StoredFunction examinations("FCE_VRAT_POCTY_ZKPOKUSU", params, DataType::Number, [](Connection&, const QVariantList& arguments) {
  return Is(arguments[0], "KSBF*X#1DIMPR23") ? 3 : 0;
});

static const StoredFunction credits("FCE_VRAT_POCTY_ZAPPOKUSU", params, DataType::Number, [](Connection& database, const QVariantList& arguments) {
  if (!Is(arguments[0], "Z*X#")) return 0;
  if (arguments[3].toInt() > 0) return std::min(5, arguments[3].toInt());
  const QVariantList faculty = FirstRow(database, "SELECT p.PAPOCETZAPOCET, (SELECT MAX(k.STAV) FROM KVIRREAL k WHERE k.KVIR_ID = 21873 AND k.KROK = 0) FROM PARAMS p WHERE p.PATAG = :FAK", { { "FAK", arguments[2] } });
  const int count = faculty.value(0).toInt();
  return count < 1 || count > (faculty.value(1).toString() == "A" ? 5 : 3) ? 1 : count;
});
