/*
 * Checks the helpers that read values, write rows and run statements, mostly on the table STAZ of
 * a test database. Values travel as parameters beside the text of a condition, so quotes in them
 * remain data. The later cases look at what a failure leaves behind: a script file, a shortened
 * message, or the verdict that the connection is lost.
 */
#include "common/sql/row_helpers.h"

#include <doctest/doctest.h>

#include <QFile>
#include <QTemporaryDir>

#include "common/sql/sql_execution.h"
#include "shell/session_state.h"
#include "test_house.h"

TEST_CASE("row helpers: values of rows, first and joined") {
  TestHouse house(
      "insert into STAZ (KOD, NAZEV) values ('1', 'Řím');\n"
      "insert into STAZ (KOD, NAZEV) values ('2', 'Řím');\n"
      "insert into STAZ (KOD, NAZEV) values ('3', 'Brno');");
  const Where all("KOD in ('1', '2', '3') order by KOD");
  CHECK(SelectValues("STAZ", "NAZEV", { "KOD = :K", { { "K", "3" } } }) == "Brno");
  CHECK(SelectValues("STAZ", "NAZEV", { "KOD = :K", { { "K", "' or 1=1" } } }) == "");
  CHECK(SelectValues("STAZ", "NAZEV", all, { .AllRows = true }) == "Řím, Řím, Brno");
  // Repeated values are dropped, and a blank follows the separator that was given.
  CHECK(SelectValues("STAZ", "NAZEV", all, { .AllRows = true, .Distinct = true, .Separator = ";" }) == "Řím; Brno");
  // Decode yields null for the codes 1 and 2; nulls are skipped and leave no stray separators.
  CHECK(SelectValues("STAZ", "Decode(KOD, '3', NAZEV)", all, { .AllRows = true }) == "Brno");
  // With several fields each value is followed by a tilde, and without AllRows the first row is
  // enough.
  CHECK(SelectValues("STAZ", "KOD, NAZEV", all, { .FieldCount = 2 }) == "1~Řím~");
  CHECK(SelectValues("STAZ", "NAZEV", all, { .AllRows = true, .InsertAfterLast = "!" }) == "Řím, Řím, Brno!");
  CHECK_THROWS_AS(SelectValues("NEMATABULKU", "X"), Error);
  // Unlike SelectValues, which throws, the count answers 0 when the statement fails.
  CHECK(CountQueryRows("select KOD from NEMATABULKU") == 0);
}

TEST_CASE("row helpers: typed text arrives as typed; a transaction covers all its writes") {
  TestHouse house;
  // Holds what the SQL dialect would otherwise rewrite: quotes, tildes, a macro and the word
  // ZAVINAC.
  const QString typed = "O'Brien \"~\" #JA ZAVINAC; drop table STAZ";
  CHECK(InsertRow({ .Table = "STAZ", .Values = { { "KOD", "77" }, { "NAZEV", typed } } }) == 1);
  CHECK(SelectValues("STAZ", "NAZEV", { "KOD = :K", { { "K", "77" } } }) == typed);
  {
    // The block ends without a commit, so the update and the delete are both taken back and the
    // typed text is there again.
    DbTransaction transaction;
    CHECK(UpdateRows("STAZ", "NAZEV = :N", { "KOD = :K", { { "N", "x" }, { "K", "77" } } }));
    CHECK(DeleteRows("STAZ", "KOD <> '77'"));
  }
  CHECK(SelectValues("STAZ", "NAZEV", { "KOD = :K", { { "K", "77" } } }) == typed);
}

TEST_CASE("statement execution: a failing statement leaves a script without secrets") {
  TestHouse house;
  QTemporaryDir folder;
  const QString before = std::exchange(WorkDir, folder.path() + "/");
  Query query;
  // The password stands both in the statement and in a parameter; neither may reach the script.
  query.Sql = { "alter user REFERENT identified by \"tajne\" nonsense" };
  query.Params["ID"].Value = 5;
  query.Params["HESLO"].Value = "tajne";
  CHECK_FALSE(ExecQuery(query, { .Execute = true, .ShowError = false }));
  QFile file(ErrorFileName());
  REQUIRE(file.open(QIODevice::ReadOnly));
  const QString script = file.readAll();
  CHECK(script.startsWith("VARIABLE ID NUMBER\r\n"));
  // The number is declared and assigned at the top, so that the script can be run on its own.
  CHECK(script.contains("BEGIN\r\n  :ID := 5;\r\n"));
  CHECK(script.endsWith(";\r\n"));
  CHECK_FALSE(script.contains("tajne"));
  WorkDir = before;
}

TEST_CASE("statement execution: texts of database errors") {
  // The ORA number goes, and the quoted name is moved into brackets at the end.
  CHECK(FormatOraErrorText("ORA-00904: neplatný identifikátor\n\"ABC\": x") == "neplatný identifikátor [ABC]");
  CHECK(FormatOraErrorText("ORA-00904: \"NENI\": invalid identifier") == "\"NENI\": invalid identifier [NENI]");
  CHECK(IsConnectionLostError("Ora-03135: connection lost contact"));
  CHECK(IsConnectionLostError("ORA-03114: not connected to ORACLE"));
  // Cleared first, so that the answer for ORA-00001 rests on its text alone.
  IsConnectionLost = false;
  CHECK_FALSE(IsConnectionLostError("ORA-00001: x"));
}

TEST_CASE("row helpers: the key of a new row is its own, not the highest") {
  TestHouse house("insert into HIST (HID, HIDENT, HTAB) values (5000, 1, 'S')");
  Query insert;
  insert.SetSql("insert into HIST (HID, HIDENT, HTAB) values (400, 1, 'S')");
  // The highest HID in the table is 5000, so a plain maximum would answer the wrong row.
  CHECK(ExecAndGetMaxId(insert, "HIST", "HID") == 400);
}
