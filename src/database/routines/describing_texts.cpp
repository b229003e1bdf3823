// Words for people, studies and codes, as letters, mails and lists show them.
#include "database/routines/answers.h"

static QString FormatPerson(const QString& title, const QString& name, const QString& surname, const QString& titleBehind) {
  const QString whole = QStringList{ title.trimmed(), name.trimmed(), surname.trimmed() }.join(' ').simplified();
  return titleBehind.trimmed().isEmpty() ? whole : whole + ", " + titleBehind.trimmed();
}

static const StoredFunction person("FUN_FORMAT_OSOBA", { { "P_TITUL" }, { "P_JMENO" }, { "P_PRIJMENI" }, { "P_TITULZA", DataType::Text, InParam, true } }, DataType::Text, [](Connection&, const QVariantList& arguments) {
  return FormatPerson(arguments[0].toString(), arguments[1].toString(), arguments[2].toString(), arguments[3].toString());
});

static const StoredFunction personById("FUN_FORMAT_OSOBA_ID", { { "P_ID", DataType::Number }, { "P_CO", DataType::Text, InParam, true }, { "P_PORADI", DataType::Number, InParam, true } }, DataType::Text,
                                       [](Connection& database, const QVariantList& arguments) {
                                         const bool study = arguments[1].toString().compare("sident", Qt::CaseInsensitive) == 0;
                                         const QString from = study ? "OSOBA JOIN STUDIUM ON SOIDENT = OIDENT WHERE SIDENT = :ID" : "OSOBAWEB WHERE OIDENT = :ID";
                                         const QVariantList row = FirstRow(database, "SELECT OTITUL, OJMENO, OPRIJMENI, OTITULZA FROM " + from, { { "ID", arguments[0] } });
                                         return row.isEmpty() ? QString() : FormatPerson(row[0].toString(), row[1].toString(), row[2].toString(), row[3].toString());
                                       });

// Variant 1 is a phrase ("program Informatika, obor Obecná informatika, prezenční bakalářské studium"), any other a short note.
static const StoredFunction study("FUN_POPIS_STUDIA", { { "P_ID", DataType::Number }, { "P_CO" }, { "P_VARIANTA", DataType::Number }, { "P_FAKULTA", DataType::Text, InParam, true }, { "P_JAZYK", DataType::Text, InParam, true }, { "P_TEXT", DataType::Text, InParam, true } },
                                  DataType::Text, [](Connection& database, const QVariantList& arguments) {
                                    const bool english = arguments[4].toString() == "ENG";
                                    const QString s = arguments[1].toString() == "U" ? "U" : "S", name = english ? "ANAZEV" : "NAZEV";
                                    const auto of = [&](const char* table, const char* column) { return QString("(SELECT %1 FROM %2 WHERE KOD = %3%4)").arg(name, table, s, column); };
                                    const QVariantList row = FirstRow(database, "SELECT " + QStringList{ of("STUPR", "STUPR"), of("OBOR", "OBOR"), of("FST", "FST"), of("DRUH", "DRUH"), of("FAK", "FAK") }.join(", ") + " FROM " + (s == "U" ? "PRIHLASKA" : "STUDIUM") + " WHERE " + s + "IDENT = :ID",
                                                                      { { "ID", arguments[0] } });
                                    if (row.isEmpty()) return QString();
                                    const QString programme = row[0].toString(), field = row[1].toString(), kind = row[2].toString() + ' ' + row[3].toString();
                                    QStringList parts;
                                    if (arguments[2].toInt() == 1) {
                                      parts << (english ? "programme " : "program ") + programme;
                                      if (field != programme) parts << (english ? "field " : "obor ") + field;
                                      parts << kind + (english ? " study" : " studium");
                                    } else {
                                      parts << (field == programme ? programme : programme + " - " + field) + " (" + kind + ')';
                                    }
                                    if (arguments[3].toString() == "A") parts << row[4].toString();
                                    parts << arguments[5].toString();
                                    parts.removeAll(QString());
                                    return parts.join(", ");
                                  });

static const StoredFunction names("FUN_NAHRAD_DLE_CISELNIKU", { { "P_KODY" }, { "P_CISELNIK" }, { "P_ODDELOVAC", DataType::Text, InParam, true } }, DataType::Text, [](Connection& database, const QVariantList& arguments) {
  const QString table = arguments[1].toString().trimmed().toUpper();
  if (OneValue(database, "SELECT COUNT(*) FROM TABNUM WHERE TTABJMENO = :NAME", { { "NAME", table } }).toInt() == 0) ThrowOra(20000, -1, "neznámý číselník " + table);
  const auto nameOf = [&](const QString& code) { return OneValue(database, "SELECT NAZEV FROM " + table + " WHERE KOD = :KOD", { { "KOD", code } }).toString(); };
  QStringList found;
  QString text = arguments[0].toString();
  for (QChar& c : text) {
    if (!c.isLetterOrNumber()) c = ' ';
  }
  for (const QString& code : text.split(' ', Qt::SkipEmptyParts)) {
    if (const QString name = nameOf(code); !name.isEmpty()) {
      found << name;
      continue;
    }
    for (const QChar one : code) found << nameOf(one);  // codes of one character written together
  }
  found.removeAll(QString());
  return found.join(arguments[2].toString());
});
