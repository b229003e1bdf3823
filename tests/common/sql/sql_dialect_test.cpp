/*
 * Checks how statements in the program's own notation become Oracle SQL: double quotes mark texts,
 * tildes mark names, and words after # are replaced by current values. The builders of literals
 * write that same notation, so their output has to pass through PrepareSql unharmed; one case
 * sends it on to the database to prove it. Parameters come from a replaceable global source, which
 * the cases that change it put back.
 */
#include "common/sql/sql_dialect.h"

#include <doctest/doctest.h>

#include "platform/ui/forms.h"
#include "shell/session_state.h"
#include "test_house.h"

// Fixed values instead of those of the session; the end of matriculation is left empty to show
// that it becomes NULL.
static void SetMacros() {
  CurrentSqlMacroParams = [] {
    return SqlMacroParams{ .AcademicYear = 2024,
                           .Semester = 2,
                           .MatriculationStart = QDate(2024, 9, 1),
                           .MatriculationEnd = {},
                           .StudentRequestDays = 15,
                           .HistoryClass = "6",
                           .RoleRowId = 7 };
  };
}

TEST_CASE("sql dialect: statements become Oracle SQL") {
  const auto source = CurrentSqlMacroParams;
  const auto back = qScopeGuard([&] {
    CurrentSqlMacroParams = source;
    RoleDepartment.clear();
  });
  SetMacros();
  // Outside texts the ASCII letters become capitals while accented ones stay, as in PříJMENí. With
  // the year 2024, #aktskrm gives 2023 and #AktSkrN 2025. An unknown macro stays, and ZAVINAC
  // turns into @ within texts alone.
  const struct {
    QString Written, Prepared;
  } cases[] = {
    { "select ~Příjmení~ from t where a=\"#AKTSKR x\" and b='it''s'",
      "SELECT \"PříJMENí\" FROM T WHERE A='2024 x' AND B='it''s'" },
    { "x = \"d'Artagnan\"", "X = 'd''Artagnan'" },
    { "x = \"say \"\"hi\"\" ~\"", "X = 'say \"hi\" ~'" },
    { "x = 'say \"hi\" \"\"ho\"\"'", "X = 'say \"hi\" \"ho\"'" },
    { "#aktskrm,#AktSkrN,#AKTSEM,#nic,#", "2023,2025,2,#NIC,#" },
    { "#x#slov #USTAV.", "#X703 ." },
    { "\"#ZACMATR\" #konmatr #Lhuta #mojerole", "'01.09.2024' NULL 15 7" },
    { "mail like \"%ZAVINACx.cz\" or zavinac", "MAIL LIKE '%@x.cz' OR ZAVINAC" },
    { "where Š=\"open", "WHERE Š='open" },
  };
  for (const auto& [written, prepared] : cases) {
    CHECK(PrepareSql(written).toStdString() == prepared.toStdString());
  }
  QStringList lines = { "a = #AKTSKR", "b = \"#AKTSEM\"" };
  // The year and semester given here win over 2024 and 2; false leaves quotes and letters as they
  // were.
  PrepareSql(lines, 2020, 1, false);
  CHECK(lines == QStringList{ "a = 2020", "b = \"1\"" });
}

TEST_CASE("sql dialect: a line that cannot be prepared stays as it was") {
  const auto source = CurrentSqlMacroParams;
  const auto back = qScopeGuard([&] {
    CurrentSqlMacroParams = source;
    AtModal = nullptr;
  });
  // Answers the error message with OK, as nobody is there to close it.
  AtModal = [](TForm& message) { message.ModalResult = mrOk; };
  CurrentSqlMacroParams = []() -> SqlMacroParams { throw Error("no parameters"); };
  // The first line needs the parameters and fails, so it keeps even its small letter; the second
  // needs none and is prepared.
  QStringList lines = { "a ZAVINAC #JA", "b" };
  PrepareSql(lines, 0, 0, true);
  CHECK(lines == QStringList{ "a ZAVINAC #JA", "B" });
}

TEST_CASE("sql dialect: literals and conditions") {
  CHECK(FormatSqlString("a\"b", true) == "\"a\"\"b\"");
  CHECK(FormatSqlString(NullMarker, true) == "NULL");
  CHECK(FormatSqlEquals(NullMarker, true) == " is NULL");
  CHECK(FormatSqlEquals("x\"y", true) == " = \"x\"\"y\"");
  // In SQL a null is neither equal to 5 nor different from it, so rows without a value must be let
  // in by name.
  CHECK(FormatSqlNotEquals("X", "5", false, true) == "(X is null or X <> 5)");
  // Oracle takes an empty text for null, so "not empty" has to be asked this way.
  CHECK(FormatSqlNotEquals("X", "", true, true) == "X is not null");
  CHECK(FormatSqlDate({}) == "Null");
  CHECK(FormatSqlDateTime(QDateTime(QDate(2024, 2, 1), QTime(8, 5))) ==
        "TO_DATE(\"01.02.2024 08:05:00\",\"DD.MM.YYYY HH24:MI:SS\")");
  // The time is dropped and the day and month are filled up to two digits; a text that is no date
  // is quoted unchanged.
  CHECK(FormatSqlDateText("1.2.2024 13:00") == "\"01.02.2024\"");
  CHECK(FormatSqlDateText("zítra") == "\"zítra\"");
  CHECK(EscapeQuotes("a@b'c", "ZAVINAC", '\'', false) == "aZAVINACb''c");
  CHECK(EscapeQuotes("aZAVINACb''c", "ZAVINAC", '\'', true) == "a@b'c");
  // The joined text has exactly 7 characters: a limit of 7 lets it pass, 6 throws.
  CHECK(JoinQuotedList({ "a", "b" }, ",", "\"", 7) == "\"a\",\"b\"");
  CHECK_THROWS_AS(JoinQuotedList({ "a", "b" }, ",", "\"", 6), EMocDlouhyFiltr);
}

TEST_CASE("sql dialect: a value that went through the builder stays that value") {
  TestHouse house;
  for (const QString value :
       { "x\n' or 1=1 --", "\n", "a''b \"\" \" ~", "#JA ##aktskr #", "ZAVINAC@ZAVINA@", "/* ' --" }) {
    for (const QString& literal : { FormatSqlString(value, true), JoinQuotedList({ value }, ",", "'", 999) }) {
      // The apostrophe in the SQL comment must not open a text, or the literal on the next line
      // would be read the wrong way round.
      CHECK(house.Value(PrepareSql("select -- it's one value\n" + literal + " from dual")) == value);
    }
  }
  CHECK(PrepareSql("\"a\nb\" c") == "'a\nb' C");
  // Alone the marker means NULL; within a longer text it has no meaning and is refused.
  CHECK_THROWS_AS(FormatSqlString("a" + NullMarker, true), Error);
}
