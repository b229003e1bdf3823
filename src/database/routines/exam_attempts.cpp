// How many attempts a student has at an examination and at a course credit. Lists of examinations ask for every row.
#include "database/routines/answers.h"
#include "platform/one_of.h"

// One character for each semester may come; the first one counts.

static QVariant Examinations(Connection&, const QVariantList& arguments) {
  return IsOneOf(arguments[0].toString(), "KSBF*X#1DIMPR23") ? 3 : 0;
}

static QVariant Credits(Connection& database, const QVariantList& arguments) {
  if (!IsOneOf(arguments[0].toString(), "Z*X#HQ")) return 0;
  if (arguments[3].toInt() > 0) return std::min(5, arguments[3].toInt());
  const char rule[] =
      R"(
      select PAPOCETZAPOCET, (select max(STAV) from KVIRREAL where KVIR_ID = 21873 and KROK = 0)
        from PARAMS
       where PATAG = :FAK)";
  const QVariantList faculty = FirstRow(database, rule, { { "FAK", arguments[2] } });
  const int count = faculty.value(0).toInt(), most = faculty.value(1).toString() == "A" ? 5 : 3;
  return count < 1 || count > most ? 1 : count;
}

static const std::vector<RoutineParam> params = { TextIn("P_TYP"), TextIn("P_DRUH"), TextIn("P_FAKULTA"),
                                                  MaybeNumber("P_POCZAPOCET") };
static const StoredFunction examinations("FCE_VRAT_POCTY_ZKPOKUSU", params, DataType::Number, Examinations);
static const StoredFunction credits("FCE_VRAT_POCTY_ZAPPOKUSU", params, DataType::Number, Credits);
