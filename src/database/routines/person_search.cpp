// Finds people whatever their accents, likens a person to a record that is being entered, and tests a person against a
// stored condition.
#include "database/routines/answers.h"

static const StoredTable translit("SEARCH_OSOBA_TRANSLIT", { { "P_TEXT" }, { "P_OD_ZACATKU", DataType::Number }, { "P_DO_KONCE", DataType::Number } }, { { .Name = "COLUMN_VALUE", .Size = 100 } },
                                  [](Connection& database, const QVariantList& arguments, RowSet& rows) {
                                    QString pattern = arguments[0].toString();
                                    for (const char* special : { "!", "%", "_" }) pattern.replace(special, QString("!") + special);
                                    if (arguments[1].toInt() != 1) pattern.prepend('%');
                                    if (arguments[2].toInt() != 1) pattern.append('%');
                                    const SqlResult found = Ask(database,
                                                                "SELECT NAME FROM (SELECT OPRIJMENI NAME FROM OSOBA UNION SELECT OJMENO FROM OSOBA UNION SELECT OROZEN FROM OSOBA UNION SELECT OPRIJMENI FROM OSOBAUZIV UNION SELECT OJMENO FROM OSOBAUZIV) "
                                                                "WHERE UPPER(CONVERT(NAME, 'US7ASCII')) LIKE UPPER(CONVERT(:PATTERN, 'US7ASCII')) ESCAPE '!'",
                                                                { { "PATTERN", pattern } });
                                    for (int row = 0; row < found.Rows->Count(); ++row) {
                                      rows.AddCell(found.Rows->Cell(row, 0));
                                      rows.EndRow();
                                    }
                                  });

// Asked of each person whose birth number begins as that of the record.
static const StoredFunction compare("COMPAREOSOBA", { { "P_OIDENT", DataType::Number }, { "P_OID_OSOBA", DataType::Number, InParam, true }, { "P_ID", DataType::Number }, { "P_STAZ", DataType::Number, InParam, true } }, DataType::Number,
                                    [](Connection& database, const QVariantList& arguments) {
                                      const QVariantList person = FirstRow(database, "SELECT ORODC, OPRIJMENI, OJMENO, ODATNAR, ORMISTO, OOBC FROM OSOBA WHERE OIDENT = :ID", { { "ID", arguments[0] } });
                                      const QString entered = arguments[3].toInt() == 1 ? "WSTAZU" : "WUCHA";
                                      const QVariantList record = FirstRow(database, "SELECT URODC, UPRIJMENI, UJMENO, RC2DN(URODC), URMISTO, UOBC FROM " + entered + " WHERE UIDENT = :ID", { { "ID", arguments[2] } });
                                      if (person.isEmpty() || record.isEmpty()) return 0;
                                      const auto same = [&](int i) { return !person[i].isNull() && person[i].toString().compare(record[i].toString(), Qt::CaseInsensitive) == 0; };
                                      if (same(0)) return 10;
                                      return 3 * same(1) + 2 * same(2) + 3 * same(3) + same(4) + same(5);
                                    });

static const StoredFunction filter("FUN_FILTR_CLOVEK", { { "P_TABULKA" }, { "P_PODMINKA" }, { "P_OIDENT", DataType::Number, InParam, true }, { "P_XID", DataType::Number, InParam, true }, { "P_SIDENT", DataType::Number, InParam, true }, { "P_UIDENT", DataType::Number, InParam, true } },
                                   DataType::Number, [](Connection& database, const QVariantList& arguments) {
                                     const QString table = arguments[0].toString().trimmed().toUpper(), condition = arguments[1].toString();
                                     const bool studies = table == "STUD" || table == "STUDIUM", applications = table == "NUCHA" || table == "PRIHLASKA";
                                     if (!studies && !applications && table != "OSOBA") ThrowOra(20000, -1, "podmínku nad tabulkou " + table + " nelze použít");
                                     const QVariant key = studies ? arguments[4] : applications ? arguments[5]
                                                                                                : QVariant();
                                     const QString column = key.isNull() ? (studies ? "SOIDENT" : applications ? "UOIDENT"
                                                                                                               : "OIDENT")
                                                                         : (studies ? "SIDENT" : "UIDENT");
                                     const QVariant id = key.isNull() ? arguments[2] : key;
                                     if (id.isNull()) return 0;
                                     const QString where = condition.trimmed().isEmpty() ? QString() : " AND (" + condition + ")";
                                     return int(OneValue(database, "SELECT COUNT(*) FROM " + table + " WHERE " + column + " = :ID" + where, { { "ID", id } }).toInt() > 0);
                                   });
