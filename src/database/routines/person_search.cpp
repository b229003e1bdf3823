// Finds people whatever their accents, likens a person to a record that is being entered, and tests a person against a
// stored condition.
#include "database/routines/answers.h"

// There are few different names even among many people: the accents are taken off those only.
// It knows every column that the field catalogue marks TRANSLIT, and % and _ are wildcards as in the search with
// accents.
static void NamesLike(Connection& database, const QVariantList& arguments, RowSet& rows) {
  const char query[] = R"(
    select NAME
      from (select OPRIJMENI NAME from OSOBA union select OJMENO from OSOBA union select OROZEN from OSOBA
            union select OPRIJMENI from OSOBAUZIV union select OJMENO from OSOBAUZIV
            union select UPRIJMENI from WUCHA union select UJMENO from WUCHA
            union select UPRIJMENI from AUCHA union select UJMENO from AUCHA)
     where upper(convert(NAME, 'US7ASCII')) like upper(convert(:SOUGHT, 'US7ASCII')))";
  const auto unlessAnchored = [&](int i) { return arguments[i].toInt() == 1 ? "" : "%"; };
  const QString sought = unlessAnchored(1) + arguments[0].toString() + unlessAnchored(2);
  const std::shared_ptr<RowSet> names = Ask(database, query, { { "SOUGHT", sought } });
  for (int row = 0; row < names->Count(); ++row) {
    rows.AddCell(names->Cell(row, 0));
    rows.EndRow();
  }
}

// Asked of each person whose birth number begins as that of the record.
static QVariant Likeness(Connection& database, const QVariantList& arguments) {
  const QString entered = arguments[3].toInt() == 1 ? "WSTAZU" : "WUCHA";
  const auto personOf = [&](const QVariant& id) {
    return FirstRow(database, "SELECT ORODC, OPRIJMENI, OJMENO, ODATNAR, ORMISTO, OOBC FROM OSOBA WHERE OIDENT = :ID",
                    { { "ID", id } });
  };
  const QVariantList person = personOf(arguments[0]);
  QVariantList record = FirstRow(
      database, "SELECT URODC, UPRIJMENI, UJMENO, RC2DN(URODC), URMISTO, UOBC FROM " + entered + " WHERE UIDENT = :ID",
      { { "ID", arguments[2] } });
  if (record.isEmpty() && arguments[3].toInt() != 1)
    record = personOf(arguments[2]);  // no application, but another person
  if (person.isEmpty() || record.isEmpty()) return 0;
  const auto same = [&](int i) {
    return !person[i].isNull() && person[i].toString().compare(record[i].toString(), Qt::CaseInsensitive) == 0;
  };
  return same(0) ? 10 : 3 * same(1) + 2 * same(2) + 3 * same(3) + same(4) + same(5);
}

static QVariant Meets(Connection& database, const QVariantList& arguments) {
  struct Table {
    const char* Key;
    const char* Person;
    int Argument;  // where the key stands
  };
  static const QHash<QString, Table> tables = { { "STUD", { "SIDENT", "SOIDENT", 4 } },
                                                { "STUDIUM", { "SIDENT", "SOIDENT", 4 } },
                                                { "NUCHA", { "UIDENT", "UOIDENT", 5 } },
                                                { "PRIHLASKA", { "UIDENT", "UOIDENT", 5 } },
                                                { "OSOBA", { "OIDENT", "OIDENT", 2 } } };
  const QString name = arguments[0].toString().trimmed().toUpper(), condition = arguments[1].toString().trimmed();
  const auto table = tables.find(name);
  if (table == tables.end()) ThrowOra(20000, -1, "podmínku nad tabulkou " + name + " nelze použít");
  const QVariant key = arguments[table->Argument], id = key.isNull() ? arguments[2] : key;
  const QString where = QString(key.isNull() ? table->Person : table->Key) + " = :ID" +
                        (condition.isEmpty() ? QString() : " AND (" + condition + ")");
  return int(OneValue(database, "SELECT COUNT(*) FROM " + name + " WHERE " + where, { { "ID", id } }).toInt() > 0);
}

static const StoredTable translit("SEARCH_OSOBA_TRANSLIT",
                                  { TextIn("P_TEXT"), NumberIn("P_OD_ZACATKU"), NumberIn("P_DO_KONCE") },
                                  { { .Name = "COLUMN_VALUE", .Size = 100 } }, NamesLike);
static const StoredFunction compare("COMPAREOSOBA",
                                    { NumberIn("P_OIDENT"), MaybeNumber("P_OID_OSOBA"), NumberIn("P_ID"),
                                      MaybeNumber("P_STAZ") },
                                    DataType::Number, Likeness);
static const StoredFunction filter("FUN_FILTR_CLOVEK",
                                   { TextIn("P_TABULKA"), TextIn("P_PODMINKA"), MaybeNumber("P_OIDENT"),
                                     MaybeNumber("P_XID"), MaybeNumber("P_SIDENT"), MaybeNumber("P_UIDENT") },
                                   DataType::Number, Meets);
