// Academic titles of persons: the rows of their titles, and the two texts before and behind the name made from them.
#include "database/routines/answers.h"

namespace {

// The registry of persons knows people by its own numbers, the database by OIDENT.
enum class People { OfRegistry, OfDatabase };

void Fail(ParamList& params, const QString& text) {
  params["F_RESULT"].Value = -1;
  params["F_POPIS_CHYBY"].Value = text;
}

void RewriteNames(Connection& database, const QVariant& person, People people) {
  const QString key = people == People::OfRegistry ? "OID_OSOBA" : "OIDENT";
  for (const auto& [column, kind] : { std::pair("OTITUL", "P"), { "OTITULZA", "Z" } }) {
    const std::shared_ptr<RowSet> titles =
        Ask(database,
            "SELECT HODNOTA FROM OSOBAUZIVTITUL WHERE ID_OSOBA = :ID AND DRUH = :KIND AND VEREJNY = 1"
            " ORDER BY PORADI, ID_OSOBA_TITUL",
            { { "ID", person }, { "KIND", kind } });
    QStringList texts;
    for (int row = 0; row < titles->Count(); ++row) texts << titles->Text(row, 0);
    Ask(database, QString("UPDATE OSOBA SET %1 = :TEXT WHERE %2 = :ID").arg(column, key),
        { { "TEXT", texts.join(*kind == 'Z' ? ", " : " ") }, { "ID", person } });
  }
}

StoredProcedure::Body Add(People people) {
  return [people](Connection& database, ParamList& params) {
    const QVariant person = params["F_ID_OSOBA"].Value, title = params["F_ID_TITUL"].Value;
    if (person.toLongLong() <= 0) return Fail(params, "osoba není v registru osob");
    if (OneValue(database, "SELECT COUNT(*) FROM TITUL WHERE KOD = :TITUL", { { "TITUL", title } }).toInt() == 0)
      return Fail(params, "titul neexistuje");
    Ask(database, "LOCK TABLE OSOBAUZIVTITUL IN SHARE ROW EXCLUSIVE MODE");
    if (OneValue(database, "SELECT COUNT(*) FROM OSOBAUZIVTITUL WHERE ID_OSOBA = :ID AND ID_TITUL = :TITUL",
                 { { "ID", person }, { "TITUL", title } })
            .toInt() > 0)
      return Fail(params, "osoba už titul má");
    Ask(database,
        "INSERT INTO OSOBAUZIVTITUL (ID_OSOBA, ID_TITUL, HODNOTA, DRUH, PORADI, VEREJNY) SELECT :ID, KOD,"
        " ZKRATKA, DRUH, "
        "(SELECT NVL(MAX(PORADI), 0) + 1 FROM OSOBAUZIVTITUL WHERE ID_OSOBA = :ID), 1 FROM TITUL WHERE KOD = :TITUL",
        { { "ID", person }, { "TITUL", title } });
    RewriteNames(database, person, people);
    params["F_RESULT"].Value = 1;
  };
}

StoredProcedure::Body Change(People people, const QString& statement) {  // of one title of a person
  return [people, statement](Connection& database, ParamList& params) {
    const QVariant title = params["F_ID_OSOBA_TITUL"].Value;
    const QVariant person =
        OneValue(database, "SELECT ID_OSOBA FROM OSOBAUZIVTITUL WHERE ID_OSOBA_TITUL = :ID", { { "ID", title } });
    if (person.isNull()) return Fail(params, "osoba titul nemá");
    ParamList values{ { "ID", title } };
    if (const Param* shown = params.Find("F_VEREJNY")) values["VEREJNY"].Value = shown->Value;
    Ask(database, statement, values);
    RewriteNames(database, person, people);
    params["F_RESULT"].Value = 1;
  };
}

std::vector<RoutineParam> With(std::vector<RoutineParam> own) {
  own.insert(own.end(), { MaybeText("F_ROZLIS"), TextOut("F_POPIS_CHYBY"), NumberOut("F_RESULT") });
  return own;
}

const std::vector<RoutineParam> adding = With({ NumberIn("F_ID_OSOBA"), NumberIn("F_ID_TITUL") });
const std::vector<RoutineParam> removing = With({ NumberIn("F_ID_OSOBA_TITUL") });
const std::vector<RoutineParam> showing = With({ NumberIn("F_ID_OSOBA_TITUL"), NumberIn("F_VEREJNY") });
const char removeRow[] = "DELETE FROM OSOBAUZIVTITUL WHERE ID_OSOBA_TITUL = :ID";
const char showRow[] = "UPDATE OSOBAUZIVTITUL SET VEREJNY = :VEREJNY WHERE ID_OSOBA_TITUL = :ID";

}  // namespace

static const StoredProcedure addTitle("TITUL_VLOZ", adding, Add(People::OfDatabase));
static const StoredProcedure dropTitle("TITUL_SMAZ", removing, Change(People::OfDatabase, removeRow));
static const StoredProcedure setShown("TITUL_VIDITELNOST", showing, Change(People::OfDatabase, showRow));
static const StoredProcedure registryAdd("NOMVAR_PUB_API.NOMVAR_TITUL_VLOZ", adding, Add(People::OfRegistry));
static const StoredProcedure registryErase("NOMVAR_PUB_API.NOMVAR_TITUL_SMAZ", removing,
                                           Change(People::OfRegistry, removeRow));
static const StoredProcedure registrySetShown("NOMVAR_PUB_API.NOMVAR_TITUL_VIDITELNOST", showing,
                                              Change(People::OfRegistry, showRow));
