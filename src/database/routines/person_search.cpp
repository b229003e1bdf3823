// Finds people whatever their accents, likens a person to a record that is being entered, and tests a person against a
// stored condition.
#include "database/routines/answers.h"

// There are few different names even among many people: the accents are taken off those only.
static void NamesLike(Connection& database, const QVariantList& arguments, RowSet& rows) {
  const char query[] =
      "SELECT NAME, UPPER(CONVERT(NAME, 'US7ASCII')), UPPER(CONVERT(:SOUGHT, 'US7ASCII')) "
      "FROM (SELECT OPRIJMENI NAME FROM OSOBA UNION SELECT OJMENO FROM OSOBA UNION SELECT OROZEN FROM OSOBA "
      "UNION SELECT OPRIJMENI FROM OSOBAUZIV UNION SELECT OJMENO FROM OSOBAUZIV)";
  const bool fromStart = arguments[1].toInt() == 1, toEnd = arguments[2].toInt() == 1;
  const std::shared_ptr<RowSet> names = Ask(database, query, { { "SOUGHT", arguments[0] } });
  for (int row = 0; row < names->Count(); ++row) {
    const QByteArrayView name = names->Cell(row, 1), sought = names->Cell(row, 2);
    const bool fits = fromStart ? name.startsWith(sought) && (!toEnd || name.size() == sought.size())
                      : toEnd   ? name.endsWith(sought)
                                : name.contains(sought);
    if (name.isEmpty() || !fits) continue;
    rows.AddCell(names->Cell(row, 0));
    rows.EndRow();
  }
}

// Asked of each person whose birth number begins as that of the record.
static QVariant Likeness(Connection& database, const QVariantList& arguments) {
  const QString entered = arguments[3].toInt() == 1 ? "WSTAZU" : "WUCHA";
  const QVariantList person =
      FirstRow(database, "SELECT ORODC, OPRIJMENI, OJMENO, ODATNAR, ORMISTO, OOBC FROM OSOBA WHERE OIDENT = :ID",
               { { "ID", arguments[0] } });
  const QVariantList record = FirstRow(
      database, "SELECT URODC, UPRIJMENI, UJMENO, RC2DN(URODC), URMISTO, UOBC FROM " + entered + " WHERE UIDENT = :ID",
      { { "ID", arguments[2] } });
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
