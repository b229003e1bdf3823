// Words for people, studies and codes, as letters, mails and lists show them.
#include "database/routines/answers.h"

// Titles before the name, the name, titles behind it.
static QVariant FormatPerson(Connection&, const QVariantList& person) {
  // Empty parts would leave leading or double spaces, which simplified() takes out: "Ing.", "" and
  // "Nová" become "Ing. Nová", and with "Ph.D." behind them "Ing. Nová, Ph.D.".
  const QString whole =
      QStringList{ person[0].toString(), person[1].toString(), person[2].toString() }.join(' ').simplified();
  const QString behind = person[3].toString().trimmed();
  return behind.isEmpty() ? whole : whole + ", " + behind;
}

static QVariant FormatPersonOf(Connection& database, const QVariantList& arguments) {
  const bool study = arguments[1].toString().compare("sident", Qt::CaseInsensitive) == 0;
  const QString from =
      study ? "OSOBA JOIN STUDIUM ON SOIDENT = OIDENT WHERE SIDENT = :ID" : "OSOBAWEB WHERE OIDENT = :ID";
  // The four columns stand in the order in which FormatPerson reads them. An unknown ID gives
  // null, not an empty text.
  const QVariantList person =
      FirstRow(database, "SELECT OTITUL, OJMENO, OPRIJMENI, OTITULZA FROM " + from, { { "ID", arguments[0] } });
  return person.isEmpty() ? QVariant() : FormatPerson(database, person);
}

// "bakalářského studijního programu", as it follows "ke studiu" in letters.
static QString KindOfProgramme(const QString& kind) {
  // "navazující magisterské" becomes "navazujícího magisterského studijního programu": the word in
  // front changes its ending, too, and "ho" completes the last one.
  if (kind.endsWith("ské")) return QString(kind).replace("ící ", "ícího ") + "ho studijního programu";
  return kind.contains("celoživotní") ? "programu celoživotního vzdělávání" : "studijního programu";
}

// Many courses of lifelong learning may share one field, which names none of them. One code may run in several years
// and faculties: the record's own counts first, then the newest.
static QString NameOfCourse(Connection& database, const QString& name, const QVariantList& codeFacultyYear) {
  if (codeFacultyYear[0].isNull()) return {};
  // `name` is an SQL expression from DescribeStudy, not a value, so it is put into the statement
  // itself. A DECODE gives 0 for a match and 1 otherwise, and OneValue takes the first row: when
  // the record's faculty has no such course, one of the record's year still goes before a newer
  // one.
  return OneValue(database,
                  "SELECT " + name +
                      " FROM CZV WHERE KOD = :KOD"
                      " ORDER BY DECODE(FAKULTA, :FAK, 0, 1), DECODE(SKR, :SKR, 0, 1), SKR DESC",
                  { { "KOD", codeFacultyYear[0] }, { "FAK", codeFacultyYear[1] }, { "SKR", codeFacultyYear[2] } })
      .toString();
}

// Variant 1 is a phrase of letters ("bakalářského studijního programu Informatika, studijního oboru Obecná informatika,
// v prezenční formě studia"), any other a short note ("Informatika - Obecná informatika (prezenční bakalářské)").
static QVariant DescribeStudy(Connection& database, const QVariantList& arguments) {
  const bool application = arguments[1].toString() == "U", english = arguments[4].toString() == "ENG";
  const QString letter = application ? "U" : "S", name = english ? "NVL(ANAZEV, NAZEV)" : "NAZEV";
  // The cells 0 to 4 are the names of programme, field, form, kind and faculty, from subqueries
  // such as (SELECT NAZEV FROM OBOR WHERE KOD = SOBOR). The cells 5 to 7 are the course code,
  // faculty and year that NameOfCourse gets through sliced(5). The code below reads them by
  // position, so a new column belongs at neither of these places.
  QStringList names;
  for (const char* codes : { "STUPR", "OBOR", "FST", "DRUH", "FAK" })
    names << QString("(SELECT %1 FROM %2 WHERE KOD = %3%2)").arg(name, codes, letter);
  names << letter + "CZV" << letter + "FAK" << (application ? "USKR" : "SROKP");
  const auto read = [&](const QString& table) {
    return FirstRow(database, "SELECT " + names.join(", ") + " FROM " + table + " WHERE " + letter + "IDENT = :ID",
                    { { "ID", arguments[0] } });
  };
  QVariantList row = read(application ? "PRIHLASKA" : "STUDIUM");
  // An application that PRIHLASKA does not have is looked for in AUCHA, which must have the same
  // column names.
  if (row.isEmpty() && application) row = read("AUCHA");
  if (row.isEmpty()) return {};
  QString programme = row[0].toString(), field = row[1].toString(), form = row[2].toString();
  if (form.endsWith("á")) form.back() = QChar(u'é');  // "kombinované bakalářské", "v kombinované formě"
  // The name of a course takes the place of the programme. With neither course nor programme the
  // field moves up. Either way the field is emptied, so that it is not named a second time.
  if (const QString course = NameOfCourse(database, name, row.sliced(5)); !course.isEmpty() || programme.isEmpty()) {
    programme = course.isEmpty() ? field : course;
    field.clear();
  }
  QStringList parts;
  if (arguments[2].toInt() == 1) {
    parts << (english ? row[3].toString() + " study programme" : KindOfProgramme(row[3].toString())) + " " + programme;
    if (field != programme && !field.isEmpty()) parts << (english ? "field of study " : "studijního oboru ") + field;
    parts << (english ? "in the " + form + " form of study" : "v " + form + " formě studia");
  } else {
    parts << (field == programme || field.isEmpty() ? programme : programme + " - " + field) + " (" +
                 (form + ' ' + row[3].toString()).trimmed() + ')';
  }
  if (arguments[3].toString() == "A") parts << row[4].toString();
  parts << arguments[5].toString();
  // Parts without a text, such as an omitted P_TEXT, would leave a comma with nothing beside it.
  parts.removeAll(QString());
  return parts.join(", ");
}

static QVariant NamesOfCodes(Connection& database, const QVariantList& arguments) {
  const QString list = arguments[1].toString().trimmed().toUpper();
  // The name of a table cannot be a bound value, so it goes into the text of the query in nameOf.
  // This test has to come first: a name that TABNUM does not list ends here with an error.
  if (OneValue(database, "SELECT COUNT(*) FROM TABNUM WHERE TTABJMENO = :NAME", { { "NAME", list } }).toInt() == 0)
    ThrowOra(20000, -1, "neznámý číselník " + list);
  const auto nameOf = [&](const QString& code) {
    return OneValue(database, "SELECT NAZEV FROM " + list + " WHERE KOD = :KOD", { { "KOD", code } }).toString();
  };
  QString codes = arguments[0].toString();
  for (QChar& c : codes) {
    if (!c.isLetterOrNumber()) c = ' ';
  }
  QStringList names;
  for (const QString& code : codes.split(' ', Qt::SkipEmptyParts)) {
    names << nameOf(code);
    // A code is tried whole first. If "AB" has no name, A and B are looked up one by one; what is
    // still unknown adds empty texts, which removeAll drops below. A code given twice is named
    // twice.
    if (!names.last().isEmpty()) continue;
    for (const QChar one : code) names << nameOf(one);  // codes of one character written together
  }
  names.removeAll(QString());
  return names.join(arguments[2].toString());
}

static const StoredFunction person("FUN_FORMAT_OSOBA",
                                   { TextIn("P_TITUL"), TextIn("P_JMENO"), TextIn("P_PRIJMENI"),
                                     MaybeText("P_TITULZA") },
                                   DataType::Text, FormatPerson);
static const StoredFunction personOf("FUN_FORMAT_OSOBA_ID",
                                     { NumberIn("P_ID"), MaybeText("P_CO"), MaybeNumber("P_PORADI") }, DataType::Text,
                                     FormatPersonOf);
static const StoredFunction study("FUN_POPIS_STUDIA",
                                  { NumberIn("P_ID"), TextIn("P_CO"), NumberIn("P_VARIANTA"), MaybeText("P_FAKULTA"),
                                    MaybeText("P_JAZYK"), MaybeText("P_TEXT") },
                                  DataType::Text, DescribeStudy);
static const StoredFunction codes("FUN_NAHRAD_DLE_CISELNIKU",
                                  { TextIn("P_KODY"), TextIn("P_CISELNIK"), MaybeText("P_ODDELOVAC") }, DataType::Text,
                                  NamesOfCodes);
