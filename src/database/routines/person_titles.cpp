// Academic titles of persons: the rows of their titles, and the two texts before and behind the name made from them.
#include "database/routines/answers.h"

namespace {

// The registry of persons knows people by its own numbers, the database by OIDENT.
enum class People { OfRegistry, OfDatabase };

// Refusals are reported in the output parameters, not thrown: -1 with a text here, 1 on success.
// Callers must return at once, as nothing here stops them.
void Fail(ParamList& params, const QString& text) {
  params["F_RESULT"].Value = -1;
  params["F_POPIS_CHYBY"].Value = text;
}

// The result is put into the statement as a column name, so it may come only from these fixed
// texts; the person's number itself is bound.
QString KeyOf(People people) { return people == People::OfRegistry ? "OID_OSOBA" : "OIDENT"; }

// Column is the one in OSOBA that holds the joined text, Kind the DRUH of its titles, Between what
// separates them.
struct Place {  // of titles: before the name or behind it
  QString Column, Kind, Between;
};
const Place places[] = { { "OTITUL", "P", " " }, { "OTITULZA", "Z", ", " } };

// Leaves out titles whose VEREJNY is not 1. The order must be the same at each call, because
// TakeTypedTitles compares the joined result with the stored text.
QStringList ShownTitles(Connection& database, const QVariant& person, const Place& place) {
  const std::shared_ptr<RowSet> titles =
      Ask(database,
          "SELECT HODNOTA FROM OSOBAUZIVTITUL WHERE ID_OSOBA = :ID AND DRUH = :KIND AND VEREJNY = 1"
          " ORDER BY PORADI, ID_OSOBA_TITUL",
          { { "ID", person }, { "KIND", place.Kind } });
  QStringList texts;
  for (int row = 0; row < titles->Count(); ++row) texts << titles->Text(row, 0);
  return texts;
}

// Before the name nothing but a space stands between titles, and there are titles of two words, such as "Ing. arch.".
QStringList TitlesIn(Connection& database, const QString& typed, const Place& place, QStringList names) {
  // Behind the name the comma separates reliably. The parts keep their spaces, which the caller
  // trims.
  if (!place.Between.trimmed().isEmpty()) return typed.split(',', Qt::SkipEmptyParts);
  // Only names with a space need looking up, since a single word is found without a list. They
  // join the person's known titles, which the caller passed in.
  const std::shared_ptr<RowSet> titles =
      Ask(database, "SELECT ZKRATKA FROM TITUL WHERE DRUH = :KIND AND ZKRATKA LIKE '% %'", { { "KIND", place.Kind } });
  for (int row = 0; row < titles->Count(); ++row) names << titles->Text(row, 0);
  // Longest first, so that "Ing. arch." is tried before "Ing." and is not torn in two.
  std::ranges::sort(names, std::greater(), &QString::size);
  QStringList found;
  // The space added at the end lets the last title match like the others. "Ing. arch. Mgr." gives
  // "Ing. arch.", then "Mgr.", and then nothing is left; an empty text never enters the loop.
  for (QString rest = typed.simplified() + ' '; rest.size() > 1; rest = rest.mid(found.last().size() + 1)) {
    const auto name = std::ranges::find_if(names, [&](const QString& one) { return rest.startsWith(one + ' '); });
    // An unknown title is taken as one word, so each round uses up some of the text.
    found << (name == names.end() ? rest.section(' ', 0, 0) : *name);
  }
  return found;
}

// Offices also type titles straight into the name. Those become rows, too; else the next change would erase them.
void TakeTypedTitles(Connection& database, const QVariant& person, People people) {
  for (const Place& place : places) {
    QStringList known = ShownTitles(database, person, place);
    const QString typed =
        OneValue(database, QString("SELECT %1 FROM OSOBA WHERE %2 = :ID").arg(place.Column, KeyOf(people)),
                 { { "ID", person } })
            .toString();
    // The text is just what the rows give, so nobody has typed anything since the last rewriting.
    if (typed == known.join(place.Between)) continue;
    for (const QString& part : TitlesIn(database, typed, place, known)) {
      const QString title = part.trimmed();
      // Each part uses up one known title: with one row "Bc.", the text "Bc. Bc." adds one more.
      // Known titles missing from the text keep their rows, and RewriteNames puts them back into
      // the name.
      if (title.isEmpty() || known.removeOne(title)) continue;
      // A title that the code list lacks gets a null ID_TITUL and lives by its text alone. PORADI
      // goes on from the person's highest number, counted over both kinds.
      Ask(database,
          "INSERT INTO OSOBAUZIVTITUL (ID_OSOBA, ID_TITUL, HODNOTA, DRUH, PORADI, VEREJNY) SELECT :ID,"
          " (SELECT MIN(KOD) FROM TITUL WHERE ZKRATKA = :TITUL AND DRUH = :KIND), :TITUL, :KIND,"
          " (SELECT NVL(MAX(PORADI), 0) + 1 FROM OSOBAUZIVTITUL WHERE ID_OSOBA = :ID), 1 FROM DUAL",
          { { "ID", person }, { "TITUL", title }, { "KIND", place.Kind } });
    }
  }
}

// Builds both texts anew from the visible rows, so whatever was typed and not yet taken over is
// lost; TakeTypedTitles must come first.
void RewriteNames(Connection& database, const QVariant& person, People people) {
  for (const Place& place : places) {
    Ask(database, QString("UPDATE OSOBA SET %1 = :TEXT WHERE %2 = :ID").arg(place.Column, KeyOf(people)),
        { { "TEXT", ShownTitles(database, person, place).join(place.Between) }, { "ID", person } });
  }
}

bool HasTitle(Connection& database, const QVariant& person, const QVariant& title) {
  return OneValue(database, "SELECT COUNT(*) FROM OSOBAUZIVTITUL WHERE ID_OSOBA = :ID AND ID_TITUL = :TITUL",
                  { { "ID", person }, { "TITUL", title } })
             .toInt() > 0;
}

StoredProcedure::Body Add(People people) {
  return [people](Connection& database, ParamList& params) {
    const QVariant person = params["F_ID_OSOBA"].Value, title = params["F_ID_TITUL"].Value;
    if (person.toLongLong() <= 0) return Fail(params, "osoba není v registru osob");
    if (OneValue(database, "SELECT COUNT(*) FROM TITUL WHERE KOD = :TITUL", { { "TITUL", title } }).toInt() == 0)
      return Fail(params, "titul neexistuje");
    // Two additions at once could both find the title missing or compute the same PORADI. The lock
    // makes the second wait until the first transaction ends, so it must come before the check.
    Ask(database, "LOCK TABLE OSOBAUZIVTITUL IN SHARE ROW EXCLUSIVE MODE");
    if (HasTitle(database, person, title)) return Fail(params, "osoba už titul má");
    TakeTypedTitles(database, person, people);
    // Asked again because the title may have stood in the name without a row, and the step before
    // has just made one; inserting it would double it.
    if (!HasTitle(database, person, title)) {
      Ask(database,
          "INSERT INTO OSOBAUZIVTITUL (ID_OSOBA, ID_TITUL, HODNOTA, DRUH, PORADI, VEREJNY) SELECT :ID, KOD,"
          " ZKRATKA, DRUH, "
          "(SELECT NVL(MAX(PORADI), 0) + 1 FROM OSOBAUZIVTITUL WHERE ID_OSOBA = :ID), 1 FROM TITUL WHERE KOD = :TITUL",
          { { "ID", person }, { "TITUL", title } });
    }
    RewriteNames(database, person, people);
    params["F_RESULT"].Value = 1;
  };
}

// The statement must bind :ID, and :VEREJNY exactly when the procedure has F_VEREJNY.
StoredProcedure::Body Change(People people, const QString& statement) {  // of one title of a person
  return [people, statement](Connection& database, ParamList& params) {
    const QVariant title = params["F_ID_OSOBA_TITUL"].Value;
    // Read before the statement runs, since a deletion removes the only row that tells whose title
    // it was.
    const QVariant person =
        OneValue(database, "SELECT ID_OSOBA FROM OSOBAUZIVTITUL WHERE ID_OSOBA_TITUL = :ID", { { "ID", title } });
    if (person.isNull()) return Fail(params, "osoba titul nemá");
    // Must precede the statement: after a deletion the title would still stand in the name, pass
    // for a typed one and come back as a new row.
    TakeTypedTitles(database, person, people);
    ParamList values{ { "ID", title } };
    // The procedures that remove a title have no such parameter, and their statement has no place
    // for it.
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
// Hiding keeps the row; the title leaves the name because the rewriting reads only rows with
// VEREJNY 1.
const char showRow[] = "UPDATE OSOBAUZIVTITUL SET VEREJNY = :VEREJNY WHERE ID_OSOBA_TITUL = :ID";

}  // namespace

static const StoredProcedure addTitle("TITUL_VLOZ", adding, Add(People::OfDatabase));
static const StoredProcedure dropTitle("TITUL_SMAZ", removing, Change(People::OfDatabase, removeRow));
static const StoredProcedure setShown("TITUL_VIDITELNOST", showing, Change(People::OfDatabase, showRow));
// The same bodies serve both sets of names; what differs is the column of OSOBA in which the
// person's number is sought.
static const StoredProcedure registryAdd("NOMVAR_PUB_API.NOMVAR_TITUL_VLOZ", adding, Add(People::OfRegistry));
static const StoredProcedure registryErase("NOMVAR_PUB_API.NOMVAR_TITUL_SMAZ", removing,
                                           Change(People::OfRegistry, removeRow));
static const StoredProcedure registrySetShown("NOMVAR_PUB_API.NOMVAR_TITUL_VIDITELNOST", showing,
                                              Change(People::OfRegistry, showRow));
