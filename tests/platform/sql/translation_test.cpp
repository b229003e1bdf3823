/*
 * Feeds SQL from a statement file, from the schema's views and from expressions stored in tables
 * to a fresh test database, to show what the translation or the engine rejects. Statements and
 * stored expressions pass through PrepareSql first, and their failures are excused only when
 * IsMissingCode finds a call at the reported position. Other cases build very long expressions and
 * check their values.
 */
#include <doctest/doctest.h>
#include <QFile>
#include <QRegularExpression>

#include "common/sql/sql_dialect.h"
#include "platform/sql/connection.h"
#include "test_database.h"
#include "test_files.h"

// Stored code comes with its callers: a call of what is not there yet proves nothing about the statement.
static bool IsMissingCode(const DbError& error, const QString& sql) {
  // The \G pins the match to the error's offset, so the rejected name itself must be followed by a
  // bracket. Without it, a call further on would excuse a misspelt column.
  static const QRegularExpression call(R"(\G[\w.]+\s*\()");
  return error.Ora == 904 && error.Offset >= 0 && call.match(sql, error.Offset).hasMatch();
}

TEST_CASE("sql: the engine takes every statement of the programs") {
  const TestDatabase place;
  const auto database = Connection::Open(place.Place());
  QFile file(TestFile("platform/sql/program_statements.txt"));
  REQUIRE(file.open(QIODevice::ReadOnly));
  for (const QByteArray& line : file.readAll().split('\n')) {
    if (line.isEmpty() || line.startsWith("--")) continue;
    const QString sql = PrepareSql(QString::fromUtf8(line));
    try {
      database->Describe(sql);
    } catch (const DbError& error) {
      // doctest prints this only if a check fails while it is in scope, so excused statements stay
      // silent.
      INFO(line.toStdString(), "\n", std::string(error.what()));
      CHECK(IsMissingCode(error, sql));
    }
  }
}

TEST_CASE("sql: the engine takes every view of the schema") {
  const TestDatabase place;
  const auto database = Connection::Open(place.Place());
  ParamList none;
  // A name that has columns but is no table is taken for a view.
  const SqlResult views = database->Run(
      "select distinct TABLE_NAME from USER_TAB_COLS c where not exists (select 1 from USER_TABLES t"
      " where t.TABLE_NAME = c.TABLE_NAME)",
      none);
  // An empty list would let the loop pass without testing anything.
  CHECK(views.Rows->Count() > 30);
  for (int i = 0; i < views.Rows->Count(); ++i) {
    const QString view = QString::fromUtf8(views.Rows->Cell(i, 0));
    INFO(view.toStdString());
    CHECK_NOTHROW(database->Run("select * from \"" + view + "\"", none));
  }
}

TEST_CASE("sql: long sums, texts and conditions stay within the engine's limits") {
  const TestDatabase place;
  const auto database = Connection::Open(place.Place());
  ParamList none;
  const auto value = [&](const QString& sql) { return QString::fromUtf8(database->Run(sql, none).Rows->Cell(0, 0)); };
  // Each repeat adds 1.0, so 200 of them on top of 0.5 make 200.5. The 3000 conditions below go
  // well past SQLite's default expression depth of 1000.
  CHECK(value("select 0.5" + QString(" + 1.1 - 0.1").repeated(200) + " from dual") == "200.5");
  CHECK(value("select length('a'" + QString(" || 'b'").repeated(300) + ") from dual") == "301");
  CHECK(value("select count(*) from dual where 1 = 0" + QString(" or 1 = 1").repeated(3000)) == "1");
}

TEST_CASE("sql: the engine takes every stored expression and condition") {
  const TestDatabase place;
  const auto database = Connection::Open(place.Place());
  ParamList none;
  // The three columns are table, select expression and condition. A row of type F puts its SQL
  // into the condition and selects 1; the others select their SQL under 1=1.
  const SqlResult stored = database->Run(
      "select VSELE, decode(TYP, 'F', '1', SQL), decode(TYP, 'F', SQL, '1=1') from FF"
      " where SQL not in ('-', 'SPOC') and SQL not like '%@%' "
      "union all select TABULKA, '1', SQL from VARIANTY where SQL is not null "
      "union all select 'STUD', '1', 'SIDENT in (' || SQLDOTAZ || ')' from KOA_DEFINICE where SQLDOTAZ is not null",
      none);
  CHECK(stored.Rows->Count() > 150);
  for (int i = 0; i < stored.Rows->Count(); ++i) {
    const auto cell = [&](int column) { return QString::fromUtf8(stored.Rows->Cell(i, column)); };
    const QString sql = PrepareSql("select " + cell(1) + " from " + cell(0) + " where " + cell(2));
    try {
      database->Run(sql, none);
    } catch (const DbError& error) {
      INFO(sql.toStdString(), "\n", std::string(error.what()));
      CHECK(IsMissingCode(error, sql));
    }
  }
}
