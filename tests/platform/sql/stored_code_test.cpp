/*
 * Declares a scalar function, a table function and a procedure at file level and reaches them by
 * three routes: SQL sent straight to an in-memory SQLite engine, CallRoutine with a ParamList, and
 * statements run through Connection. Registration and lookup by name thus meet the same
 * declarations. Failures are compared as whole messages, so their wording counts as much as the
 * results. The counter tableCalls is shared and has to be reset before it is measured.
 */
#include "platform/sql/stored_code.h"

#include <doctest/doctest.h>

#include "platform/sql/engine_answers.h"

// The name is declared in mixed case but called as TEST.DOUBLED, so case must not matter. The last
// flag lets P_TIMES be left out; the body then sees a null and takes 2, so 4 gives 8, and 12 with
// '3'.
static const StoredFunction doubled("TEST.Doubled",
                                    { { "P_N", DataType::Number },
                                      { "P_TIMES", DataType::Number, ParamDirection::In, true } },
                                    DataType::Number, [](Connection&, const QVariantList& arguments) -> QVariant {
                                      if (arguments[0].isNull()) throw Error("nothing to double");
                                      return arguments[0].toInt() * (arguments[1].isNull() ? 2 : arguments[1].toInt());
                                    });

static int tableCalls = 0;
// P_COUNT sets the number of rows, so 0 gives an empty table. From 28.02.2024 with 2 come 28
// February with 0.5 and 29 February with 1.5.
static const StoredTable days(
    "TEST.PKG.DAYS",
    { { "P_FROM", DataType::Date },
      { "P_COUNT", DataType::Number },
      { "P_NOTE", DataType::Text, ParamDirection::In, true } },
    { { .Name = "DAY", .Type = DataType::Date }, { .Name = "NUM", .Type = DataType::Number }, { .Name = "NOTE" } },
    [](Connection&, const QVariantList& arguments, RowSet& rows) {
      ++tableCalls;
      for (int i = 0; i < arguments[1].toInt(); ++i) {
        rows.AddCell(arguments[0].toDateTime().addDays(i).toString("yyyy-MM-dd HH:mm:ss").toUtf8());
        rows.AddCell(QByteArray::number(i + 0.5));
        rows.AddCell(arguments[2].toString().toUtf8());
        rows.EndRow();
      }
    });

static const StoredProcedure split("TEST.SPLIT",
                                   { { "P_TEXT" },
                                     { "P_FIRST", DataType::Text, ParamDirection::Out },
                                     { "P_REST", DataType::Text, ParamDirection::InOut, true } },
                                   [](Connection&, ParamList& params) {
                                     const QString text = params["P_TEXT"].Value.toString();
                                     params["P_FIRST"].Value = text.left(1);
                                     // What the caller put into P_REST stays in front of the
                                     // remainder. Left out, it starts empty, so abc is split into
                                     // a and bc.
                                     params["P_REST"].Value = params["P_REST"].Value.toString() + text.mid(1);
                                   });

TEST_CASE("stored code: functions and table functions in statements") {
  const auto database = Connection::Open({});
  sqlite3* engine = nullptr;
  sqlite3_open(":memory:", &engine);
  RegisterStoredCode(engine, *database);
  EngineAnswer(engine, "CREATE TABLE S (ID, D, N)");
  // Row 3 asks for 0 days: it drops out of the inner join but survives the left join as 3!.
  EngineAnswer(engine,
               "INSERT INTO S VALUES (1, '2024-02-28 00:00:00', 2), (2, '2024-02-28 00:00:00', 2), (3, NULL, 0)");
  // Answers join the rows with |, and an error takes the place of the rows. The first case is 8
  // and 12 written together.
  const std::pair<const char*, const char*> cases[] = {
    { "SELECT \"TEST.DOUBLED\"(4) || \"TEST.DOUBLED\"(4, '3')", "812" },
    { "SELECT \"TEST.DOUBLED\"(NULL)", "ORA-20000: nothing to double" },
    { "SELECT \"TEST.DOUBLED\"()", "ORA-06553: PLS-306: wrong number or types of arguments in call to 'TEST.DOUBLED'" },
    { "SELECT DAY || NUM || NOTE FROM \"TEST.PKG.DAYS\"('28.02.2024', 2, 'x')",
      "2024-02-28 00:00:000.5x|2024-02-29 00:00:001.5x" },
    { "SELECT ID || '-' || NUM FROM \"TEST.PKG.DAYS\"(S.D, S.N) T, S ORDER BY 1", "1-0.5|1-1.5|2-0.5|2-1.5" },
    { "SELECT ID || COALESCE(NUM, '!') FROM S LEFT JOIN \"TEST.PKG.DAYS\"(S.D, S.N) T ON T.NUM > 1 ORDER BY 1",
      "11.5|21.5|3!" },
    { "SELECT ID FROM S WHERE EXISTS (SELECT 1 FROM \"TEST.PKG.DAYS\"(D, N) WHERE NUM > ID)", "1" },
    { "SELECT 1 FROM \"TEST.PKG.DAYS\"('28.02.2024')",
      "ORA-06553: PLS-306: wrong number or types of arguments in call to 'TEST.PKG.DAYS'" },
  };
  for (const auto& [sql, answer] : cases) {
    CAPTURE(std::string(sql));
    CHECK(EngineAnswer(engine, sql) == answer);
  }
  // Rows 1 and 2 hold the same date and count, so the join asks twice with equal arguments; ID < 3
  // keeps the differing row 3 out.
  tableCalls = 0;
  EngineAnswer(engine, "SELECT ID FROM S, \"TEST.PKG.DAYS\"(S.D, S.N) WHERE ID < 3");
  CHECK(tableCalls == 1);  // equal arguments are computed once in a statement
  sqlite3_close(engine);
}

TEST_CASE("stored code: calls by name") {
  const auto database = Connection::Open({});
  // Only the input is given. The call itself adds the two outputs to the list, under their
  // declared names.
  ParamList params = { { .Name = "p_text", .Value = "abc" } };
  CallRoutine(*database, "split", params);
  CHECK(params["P_FIRST"].Value == "a");
  CHECK(params["P_REST"].Value == "bc");

  // The owner in front is accepted, and a function's value comes back as RESULT.
  ParamList function = { { .Name = "P_N", .Value = 21 } };
  CallRoutine(*database, "OWNER.TEST.DOUBLED", function);
  CHECK(function["RESULT"].Value == 42);

  ParamList wrong = { { .Name = "P_TEXTS", .Value = "abc" } };
  CHECK_THROWS_WITH(CallRoutine(*database, "SPLIT", wrong),
                    "ORA-06553: PLS-306: wrong number or types of arguments in call to 'TEST.SPLIT'");
  CHECK_THROWS_WITH(CallRoutine(*database, "NOTHING", wrong),
                    "ORA-06550: PLS-00201: identifier 'NOTHING' must be declared");
}

TEST_CASE("stored code: statements of the programs find it") {
  const auto database = Connection::Open({});
  ParamList none;
  database->Run("create table S (ID number, D date)", none);
  database->Run("insert into S values (1, '28.02.2024')", none);
  const auto ask = [&](const QString& sql) {
    try {
      return database->Run(sql, none).Rows->Cell(0, 0).toByteArray().toStdString();
    } catch (const Error& error) {
      return error.Text.toStdString();
    }
  };
  // Named arguments are matched by name, not place: P_N is 1 + 1 and P_TIMES is 3.
  CHECK(ask("select test.doubled(p_times => 3, p_n => ID + 1) from S") == "6");
  // Three days from 28 February 2024 end on 1 March, 2 days later.
  CHECK(ask("select max(T.DAY) - S.D from S, table(test.pkg.days(S.D, 3)) T group by S.D") == "2");
  CHECK(ask("select count(*) from S left join table(pkg.days(D, ID)) T on T.NUM > 5") == "1");
  CHECK(ask("select test.doubled('x') from S") == "ORA-01722: invalid number");
  CHECK(ask("select test.doubled(null) from S") == "ORA-20000: nothing to double");
}
