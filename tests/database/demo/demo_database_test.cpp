/*
 * Builds one demonstration database in a temporary folder, with the clock held at 6 March 2028,
 * and then questions it in two ways. Row checks go through a raw SQLite handle, while signing in
 * and the prepared conditions go through the program's own Connection. The first test that asks
 * for the database has it made, and later ones share it, so a test must leave its rows as they
 * are. The test of a failing build works in a folder of its own.
 */
#include <doctest/doctest.h>

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "common/sql/sql_dialect.h"
#include "database/demo/demo_database.h"
#include "database/demo/tools.h"
#include "database/embedded_texts.h"
#include "platform/data/session.h"
#include "platform/house.h"

static const QDate today(2028, 3, 6);  // in the academic year 2027

namespace {
struct Demo {  // one for all tests of this file
  Demo() {
    // The data are made as if it were nine o'clock on that day, because the checks below compare
    // them with it. The earlier clock is put back at once, since Clock is shared with other code
    // of the program.
    const auto clock = std::exchange(Clock, [] { return QDateTime(today, QTime(9, 0)); });
    MakeDemoDatabase(File);
    Clock = clock;
    sqlite3_open(File.toUtf8(), &Database);
  }
  ~Demo() { sqlite3_close(Database); }
  // Gives the first column of the first row, so the query must return at least one row. The
  // aggregates used below do so even when nothing matches.
  QString Value(const QString& query) { return TableWriter(Database).Rows(query.toUtf8()).at(0).at(0); }

  // File is initialised from Folder, so Folder has to stay declared before it. The folder is also
  // destroyed after the destructor has closed the handle on the file in it.
  QTemporaryDir Folder;
  const QString File = Folder.filePath("data/orast.db");
  sqlite3* Database = nullptr;
};
}  // namespace

// A local static is made at the first call and kept until the program ends, so the cost of
// building is paid once.
static Demo& TheDemo() {
  static Demo demo;
  return demo;
}

TEST_CASE("demonstration data refer to nothing that is missing") {
  // The schema names the column that a column points to, at the end of its comment.
  const QRegularExpression tableLine("^CREATE TABLE (\\w+)"),
      reference("^  \"?(\\w+)\"? +(?:VARCHAR2|NUMBER)\\S*.*?--.*\\b([A-Z][A-Z0-9_]+)\\.([A-Z]+)(;.*)?$");
  int references = 0;
  for (const EmbeddedText& text : EmbeddedTexts()) {
    QString table;
    // Only the schema texts carry the column comments that are parsed here.
    if (!QByteArrayView(text.Name).startsWith("schema/")) continue;
    for (const QString& line : QString::fromUtf8(text.Text).split('\n')) {
      // The table stays in force for the lines after it, until the next CREATE TABLE line replaces
      // it.
      if (const auto found = tableLine.match(line); found.hasMatch()) table = found.captured(1);
      const auto found = reference.match(line);
      // A line with alternatives or views has no single target column that could be looked up.
      if (!found.hasMatch() || line.contains(" or ") || line.contains("views")) continue;
      // A line such as "  SFAK VARCHAR2(5), -- faculty, FAK.KOD" gives SFAK, FAK and KOD.
      const QString column = found.captured(1), target = found.captured(2), key = found.captured(3);
      // The inner IS NOT NULL is needed, because NOT IN against a list with a NULL is never true
      // and would hide what is missing. A NULL in the column itself is passed over for the same
      // reason, and the listed placeholders count as no reference. With nothing missing
      // GROUP_CONCAT gives NULL, which is read as an empty text.
      const QString missing =
          TheDemo().Value(QString("SELECT GROUP_CONCAT(DISTINCT \"%2\") FROM %1 WHERE \"%2\" NOT IN ('-', '---', 0)"
                                  " AND \"%2\" NOT IN (SELECT %4 FROM %3 WHERE %4 IS NOT NULL)")
                              .arg(table, column, target, key));
      CHECK_MESSAGE(missing.isEmpty(), table.toStdString()
                                           << '.' << column.toStdString() << " = " << missing.toStdString());
      ++references;
    }
  }
  // Without a lower bound the test would also pass if the pattern stopped matching the schema.
  CHECK(references > 400);
}

TEST_CASE("demonstration data hold together") {
  struct Check {
    const char* What;
    const char* Rows;  // finds what is wrong
  };
  // Each query returns rows only for a fault. Those that need a minimum turn it round: "SELECT 1
  // WHERE count < 3" gives a row when there are too few. In the check of date and sex, somebody
  // born 1990-04-12 with OPOHL '2' needs a number beginning 905412, since 50 is added to the
  // month.
  const Check checks[] = {
    { "somebody signs in", "SELECT 1 WHERE (SELECT COUNT(*) FROM DBUCET WHERE HASH IS NOT NULL) < 3" },
    { "birth number and check digit", "SELECT 1 FROM OSOBA WHERE LENGTH(ORODC) <> 10 OR ORODC % 11 <> 0" },
    { "birth number, date and sex",
      "SELECT 1 FROM OSOBA WHERE SUBSTR(ORODC, 1, 6) <> SUBSTR(ODATNAR, 3, 2) || PRINTF('%02d', SUBSTR(ODATNAR,"
      " 6, 2) + IIF(OPOHL = '2', 50, 0)) || SUBSTR(ODATNAR, 9, 2)" },
    { "citizens have a birth number, no two the same",
      "SELECT 1 FROM OSOBA WHERE OOBC = '203' AND ORODC IS NULL UNION ALL SELECT 1 FROM OSOBA"
      " WHERE ORODC IS NOT NULL GROUP BY ORODC HAVING COUNT(*) > 1" },
    { "every state of a study occurs", "SELECT 1 WHERE (SELECT COUNT(DISTINCT SSTAV) FROM STUDIUM) < 10" },
    { "running studies stand in this year",
      "SELECT 1 FROM STUDIUM WHERE SSTAV IN ('S', 'O', 'R', 'D', 'P', 'V', 'U', 'X') AND SSKR <> 'YEAR'" },
    { "nothing done lies in the future",
      "SELECT 1 FROM STUDIUM WHERE SDSTAV > 'TODAY 23' UNION ALL SELECT 1 FROM ZKOUS WHERE ZDATUM > 'TODAY 23'"
      " UNION ALL SELECT 1 FROM POPLATKY WHERE DUHRAZENO > 'TODAY 23'" },
    { "states follow each other",
      "SELECT 1 FROM HIST h JOIN STUDIUM ON SIDENT = HIDENT WHERE HTAB = 'S' AND HTYP = 'S' AND HDATUM >= SDSTAV" },
    { "graduates passed everything",
      "SELECT 1 FROM STUDIUM s WHERE SSTAV = 'A' AND SDRUH <> 'D' AND (SELECT COUNT(*) FROM ZKOUS"
      " WHERE ZIDENT = SIDENT AND ZTYP IN ('1', 'D') AND ZSPLCELK = 'S') <> 2" },
    { "passed means a passing result",
      "SELECT 1 FROM ZKOUS WHERE ZSPLSEM = 'S' AND ZVYSL NOT IN ('1', '2', '3', 'Z') OR ZVYSL = '4'"
      " AND ZSPLSEM <> 'N'" },
    { "paired payments pay the fee",
      "SELECT 1 FROM POPLATKY p WHERE EXISTS (SELECT 1 FROM FISMEZI WHERE ID_DLUH = ID)"
      " AND UHRAZENO <> (SELECT SUM(POUZITO) FROM FISMEZI WHERE ID_DLUH = ID)" },
    { "the calendar knows this year",
      "SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM HAR WHERE ENUM = 'AKADSEM' AND SKR = 'YEAR' AND OD < 'TODAY 23'"
      " AND \"DO\" > 'TODAY' AND SEM = '2')" },
    { "journals begin with every row", "SELECT 1 FROM STUDIUM WHERE SIDENT NOT IN (SELECT SIDENT FROM ZZZL_STUDIUM)" },
    { "the batches of the year may run and find somebody",
      "SELECT 1 FROM PARAMS WHERE PASMIPOSTUP IS NULL UNION ALL"
      " SELECT 1 WHERE (SELECT COUNT(DISTINCT SDRUH) FROM STUDIUM WHERE SSTAV = 'S' AND SDRUH IN ('C', 'V')) < 2" },
    { "appeals wait for the rectorate", "SELECT 1 WHERE (SELECT COUNT(*) FROM ODVONUCHA) < 8" },
  };
  for (const Check& check : checks) {
    // TODAY becomes 2028-03-06 and YEAR becomes 2027, the year nine months earlier. "TODAY 23" is
    // compared as text, so 2028-03-06 09:00:00 still sorts before it and is not in the future.
    const QString query = QString(check.Rows)
                              .replace("TODAY", today.toString(Qt::ISODate))
                              .replace("YEAR", QString::number(today.addMonths(-9).year()));
    CHECK_MESSAGE(TheDemo().Value("SELECT COUNT(*) FROM (" + query + ")") == "0", std::string(check.What));
  }
}

TEST_CASE("the demonstration database lets its users in and is made once") {
  const auto connection = Connection::Open(TheDemo().File);
  CHECK_NOTHROW(connection->SignIn("referent", "referent"));
  CHECK_THROWS(connection->SignIn("referent", "Referent"));
  CHECK_THROWS(connection->SignIn("guest", ""));
  // A second call for an existing file reports false instead of making it again.
  CHECK_FALSE(MakeDemoDatabase(TheDemo().File));
  CHECK(QDir(TheDemo().Folder.filePath("data")).entryList({ "*.new", "*.lock" }).isEmpty());
}

TEST_CASE("making a demonstration database that fails leaves nothing") {
  QTemporaryDir folder;
  // The callback for the database password throws in the middle of the work, and not even a
  // partial file may remain.
  CHECK_THROWS(MakeDemoDatabase(folder.filePath("a.db"),
                                { .DatabasePassword = [](const QString&) -> QString { throw Error("no"); } }));
  CHECK(QDir(folder.path()).isEmpty());
  // A plain file now stands where the path needs a folder, so the database cannot be created
  // there.
  QFile(folder.filePath("file")).open(QIODevice::WriteOnly);
  CHECK_THROWS_AS(MakeDemoDatabase(folder.filePath("file/a.db")), Error);
}

TEST_CASE("every check and prepared condition of the programs finds somebody in the demonstration data") {
  const auto clock = std::exchange(Clock, [] { return QDateTime(today, QTime(9, 0)); });
  const auto connection = Connection::Open(TheDemo().File);
  connection->SetUser("REFERENT");
  ParamList none;
  // Both sources give the same three columns: the table, the condition on it, and the name shown
  // when nobody is found.
  const SqlResult conditions = connection->Run(
      "select VSELE, SQL, NAZEV from FF where TYP = 'F' and FUSED = 'T' and SQL <> '-'"
      " union all select TABULKA, SQL, NAZEV from VARIANTY",
      none);
  for (int row = 0; row < conditions.Rows->Count(); ++row) {
    const QString table = conditions.Rows->Text(row, 0), condition = conditions.Rows->Text(row, 1);
    const SqlResult found = connection->Run(PrepareSql("select count(*) from " + table + " where " + condition), none);
    CHECK_MESSAGE(found.Rows->Text(0, 0) != "0", conditions.Rows->Text(row, 2).toStdString());
  }
  Clock = clock;
}
