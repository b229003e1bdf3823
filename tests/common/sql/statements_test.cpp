/*
 * Runs single SQL statements with named parameters through Change, Rows and Value against the
 * database of a TestHouse. The first case checks counts, row order and null results. The second
 * makes a statement fail and checks what remains of the failure: the exception, the error file and
 * no message on screen.
 */
#include "common/sql/statements.h"

#include <doctest/doctest.h>

#include <QFile>

#include "common/sql/sql_execution.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("statements: rows, a value and changes, also for lists of values and for none") {
  TestHouse house;
  const QString insert = "insert into STAV (KOD, NAZEV) values (:KOD, :NAZEV)";
  // Lists run the statement once per position: codes 1 and 2, each paired with x, give 2 changes.
  CHECK(Change(insert, { { "KOD", QVariantList{ "1", "2" } }, { "NAZEV", QVariantList{ "x", "x" } } }) == 2);
  CHECK(Change(insert, { { "KOD", QVariantList() }, { "NAZEV", QVariantList() } }) == 0);
  QString codes;
  for (Dataset& row : Rows("select KOD from STAV where NAZEV = :N order by KOD", { { "N", "x" } })) {
    codes += row["KOD"].AsLetter();
  }
  for (Dataset& row : Rows("select KOD from STAV where 1 = 2")) codes += row["KOD"].Text();
  CHECK(codes == "12");
  CHECK(Value("select max(KOD) from STAV where NAZEV = 'x'").toString() == "2");
  CHECK(Value("select KOD from STAV where 1 = 2").isNull());
}

TEST_CASE("statements: a failure is thrown under its caption, keeps its kind, leaves the error file, shows nothing") {
  TestHouse house;
  ShownMessages said;
  // A file left by an earlier failure would satisfy the check below.
  QFile::remove(ErrorFileName());
  try {
    Change("insert into STAV (KOD) values (:KOD)", { { "KOD", "S" } }, "Nový stav");
    FAIL("the key is taken");
  } catch (const DbError& error) {
    CHECK(error.Text.startsWith("Nový stav"));
    CHECK(error.Kind == DbErrorKind::KeyViolation);
  }
  CHECK(QFile::exists(ErrorFileName()));
  CHECK_THROWS_AS(Value("select NENI from STAV"), DbError);
  CHECK(said.Take() == "");
}
