// What happens around the session: the log of errors as its readers take it apart, and a database that went away.
#include "programs/start/database_session.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/stored_code.h"
#include "shell/client_info.h"
#include "shell/error_log_record.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "statement_tap.h"
#include "test_house.h"

TEST_CASE("an error of the database is logged in the form that the web application reads") {
  TestHouse house("insert into KVIRREAL (KVIR_ID, KROK, STAV) values (37419, 0, 'A')");
  Conn = std::make_unique<TConn>();
  // Conn is global, so the guard drops it even if an assertion leaves the test early. Being
  // declared after the house, it runs before the house is gone.
  const auto end = qScopeGuard([] { Conn.reset(); });
  InstallationCode = "90000";
  ExeVersion = "25.02.0.1";
  LoadFeatureList();
  ParamList none;
  // Code 90000 is already in FAK, so the insert breaks FAK_PK. The line break in the statement is
  // there to show that the logged SQL comes without it.
  CHECK_THROWS_AS(MainSession().Run("insert into FAK (KOD, NAZEV) values\r\n('90000', 'Česká')", none, "QFak"),
                  DbError);

  CHECK(house.Value("select LGTYP || LGMODUL || LGLEVEL || LGVER || LGLOGIN || LGXID || LGERRVERSION from WLOG") ==
        "SQLstudent52502L4::REFERENT23");
  const QString message = house.Value("select LGTXT1 from WLOG"), client = GetClientInfo().mid(2);
  CHECK(message == "ORA-00001: unique constraint (STDOWNER.FAK_PK) violated@QFak");
  const QString program = house.Value("select LGFILE from WLOG");
  // The lengths are those of PHP's serialize and count bytes, not letters: "Česká" has 5 letters
  // but 7 bytes in UTF-8, which is why the statement below counts 55 and not 53.
  const auto text = [](const QString& value) { return QString("s:%1:\"%2\";").arg(value.toUtf8().size()).arg(value); };
  const QString record =
      "a:9:{s:6:\"module\";s:7:\"student\";s:7:\"version\";s:9:\"25.02.0.1\";s:13:\"error_message\";" + text(message) +
      "s:5:\"login\";s:12:\"L4::REFERENT\";s:7:\"dblogin\";s:8:\"REFERENT\";s:3:\"xid\";i:2;s:9:\"last_line\";i:0;s:9:\"last_file\";" +
      text(program) + "s:6:\"custom\";a:2:{s:10:\"OS_version\";" + text(client) +
      "s:3:\"SQL\";s:55:\"insert into FAK (KOD, NAZEV) values('90000', 'Česká')\";}}";
  CHECK(house.Value("select LGTXT3 from WLOG").toStdString() == record.toStdString());
  InstallationCode = "93000";  // its readers count bytes of windows-1250
  CHECK(SerializeValue(ItemKind::Text, "Česká") == "s:5:\"Česká\"");
  // A lone "#" keeps its text but is given the length 0.
  CHECK(SerializeValue(ItemKind::Text, "#") == "s:0:\"#\"");
  InstallationCode.clear();
}

TEST_CASE("a program that stays open over the last day of an academic year charges by the prices of the next one") {
  TestHouse house;
  Conn = std::make_unique<TConn>();
  const auto end = qScopeGuard([] { Conn.reset(); });
  // Fifteen minutes apart, on both sides of midnight before 1 October. The handler of the timer is
  // called by hand, so nothing has to wait.
  for (const auto& [now, year] : { std::pair("2027-09-30 23:50:00", 2026), std::pair("2027-10-01 00:05:00", 2027) }) {
    house.SetNow(now);
    Conn->tmRefresh.OnTimer(nullptr);
    CHECK(FeesAcademicYear == year);
  }
  // From here on each statement that reads from har fails. The refresh must then show no message
  // and keep the year 2027.
  const StatementTap unread([](const QString& sql) {
    if (sql.contains("from har", Qt::CaseInsensitive)) throw DbError("ORA-00942: table or view does not exist");
  });
  ShownMessages said;
  Conn->tmRefresh.OnTimer(nullptr);  // nobody has asked for anything
  CHECK(said.Take() == "");
  CHECK(FeesAcademicYear == 2027);
}

TEST_CASE("a lost database is told, and a running program does not connect anew") {
  TestHouse house;
  Conn = std::make_unique<TConn>();
  const auto end = qScopeGuard([] {
    Conn.reset();
    ConnectAllowed = true;
    IsConnectionLost = false;
  });
  ShownMessages said;
  // Copied, so that the guard can register the real routine again after the replacement below.
  const Routine real = *FindRoutine({ "PKG_AUTH", "GET_ERROR" }, Routine::Procedure);
  const auto back = qScopeGuard([&] { StoredProcedure(real.Name, real.Params, real.Run); });
  // ORA-03113 is Oracle's end of file on the communication channel, the usual sign of a lost
  // connection.
  StoredProcedure(real.Name, real.Params, [](Connection&, ParamList&) { throw OraError(3113); });
  ParamList params{ { "P_LANG", "CS" } };
  CHECK_THROWS_AS(MainSession().Call(real.Name, params), DbError);
  // The loss was met in a procedure call, yet plain statements are refused as well. The comparison
  // below holds only if the user was told once and not for each failure.
  CHECK_THROWS_AS(MainSession().Run("select KOD from FAK"), DbError);
  CHECK(said.Take() == "ZTRATA SPOJENI S DB! (restartujte program)");
  CHECK(IsConnectionLost);
  // With the loss noted and connecting no longer allowed, Connect() must refuse by itself. The
  // guard above sets both flags back for the tests that follow.
  ConnectAllowed = false;
  CHECK_THROWS_WITH_AS(MainSession().Connect(), "Pokus o znovupripojeni k databazi (ztrata spojeni).", Error);
}
