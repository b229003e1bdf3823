// A file becomes a database on a server, and that follows the programs' schema.
#include "database/server/server_database.h"

#include <doctest/doctest.h>
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "../workshop/private_server.h"
#include "common/sql/sql_dialect.h"
#include "database/database_image.h"
#include "database/database_marks.h"
#include "database/demo/demo_database.h"
#include "platform/sql/server/server_link.h"
#include "test_database.h"
#include "test_files.h"
#include "test_house.h"

namespace {

// A file to begin with, and the name of a database that the server does not have yet.
struct Move {
  // File is built from Folder, so the folder has to stay declared first.
  QTemporaryDir Folder;
  QString File = Folder.filePath("office.db");
  ServerSetup Setup{ TestServer().Address("office"), PrivateServer::Extension() };

  // Connects to another database, because a server does not drop the one a session is connected
  // to. IF EXISTS covers a copy that was refused, and FORCE ends sessions that are still open.
  ~Move() { ServerLink(TestServer().Address("postgres")).Script("DROP DATABASE IF EXISTS office WITH (FORCE)"); }

  // Goes straight to SQLite and so past the program's own connection, which lets a test store
  // values and changes that the programs would not make.
  void InFile(const char* script) const {
    sqlite3* engine = nullptr;
    sqlite3_open(File.toUtf8(), &engine);
    CHECK(sqlite3_exec(engine, script, nullptr, nullptr, nullptr) == SQLITE_OK);
    sqlite3_close(engine);
  }
};

// The error's number, or the rows in an order of their own.
QString Outcome(Connection& database, const QString& sql) {
  static const QRegularExpression bind(R"(:(\w+))");
  ParamList params;
  // Every bind gets the same value, so both databases are asked the same question. A name that
  // occurs twice is one parameter.
  for (const QRegularExpressionMatch& match : bind.globalMatch(sql)) params[match.captured(1)].Value = "1";
  try {
    const SqlResult result = database.Run(sql, params);
    // A statement without rows is compared by the number of rows it changed.
    if (!result.Rows) return "changed " + QString::number(result.Changed);
    QStringList lines;
    for (int row = 0; row < result.Rows->Count(); ++row) {
      QString& line = lines.emplace_back();
      for (int i = 0; i < int(result.Rows->Columns.size()); ++i) line += result.Rows->Text(row, i) + '|';
    }
    // Without an ORDER BY the two engines may return rows in different orders, which is no
    // difference in content.
    lines.sort();
    return lines.join('\n');
  } catch (const DbError& error) {
    // The number alone is compared, as the texts of the two engines need not agree.
    return "ORA-" + QString::number(error.Ora);
  }
}

// An empty text means that the action went through, so a search for a word in it then fails.
std::string Refusal(const std::function<void()>& action) {
  try {
    action();
    return {};
  } catch (const Error& error) {
    return error.what();
  }
}

}  // namespace

// Without a server the tests up to the end of the suite are skipped.
TEST_SUITE_BEGIN("server" * doctest::skip(!OnServer()));

TEST_CASE("server: the statements of the programs do on a copy of the demonstration data what they do on the file") {
  const TestHouse house;  // for the clock and the macros
  const Move move;
  MakeDemoDatabase(move.File);
  CopyToServer(move.File, move.Setup);
  const auto file = Connection::Open(move.File, { .Durable = false }), server = Connection::Open(move.Setup.Address);
  QFile corpus(TestFile("platform/sql/program_statements.txt"));
  REQUIRE(corpus.open(QIODevice::ReadOnly));
  for (const QByteArray& line : corpus.readAll().split('\n')) {
    if (line.isEmpty() || line.startsWith("--")) continue;
    const QString sql = PrepareSql(QString::fromUtf8(line));
    // Each statement runs in a transaction that is rolled back even when an error passes through.
    // The next one thus finds the same data on both sides.
    const auto outcome = [&](Connection& database) {
      database.SetUser("REFERENT");
      database.Begin();
      const auto back = qScopeGuard([&] { database.Rollback(); });
      return Outcome(database, sql);
    };
    INFO(line.toStdString());
    CHECK(outcome(*server) == outcome(*file));
  }
}

TEST_CASE("server: a copy is whole or not there, and names the values that do not fit") {
  const Move move;
  MakeDatabase(move.File);
  const auto copy = [&] { CopyToServer(move.File, move.Setup); };
  // SQLite keeps a text of 999 characters and a word in a date column, whatever the declared types
  // say. Both must be named in one refusal.
  move.InFile("update FAK set NAZEV = printf('%.999c', 'x'); insert into HAR (OD) values ('včera')");
  const std::string misfits = Refusal(copy);
  CHECK(misfits.find("FAK.NAZEV: text je delší než") != std::string::npos);
  CHECK(misfits.find("HAR.OD: není datum") != std::string::npos);

  // The values are put right first, so that the trigger is the one thing left to refuse.
  move.InFile(
      "update FAK set NAZEV = 'x'; delete from HAR; create trigger OWN after delete on HAR begin select 1; end");
  CHECK(Refusal(copy).find("OWN") != std::string::npos);
  // Asked after both refusals: neither may leave a database behind.
  CHECK(ServerLink(TestServer().Address("postgres")).Run("SELECT FROM pg_database WHERE datname = 'office'").Count() ==
        0);
}

TEST_CASE("server: an upgrade adds what the schema has gained, and keeps rows and numbers") {
  const Move move;
  MakeDatabase(move.File);
  // Makes the file look like one of an older schema: tables, a view, an index, columns and rows
  // are missing, and KFAK is narrower. The text with a backslash, a tab and a line break has to
  // pass through the copy unchanged.
  move.InFile(R"(
    drop table ZKOUS_TMP; delete from TABLE_TRAITS where TABLE_NAME in ('ZKOUS_TMP', 'MOTD'); drop table MOTD;
    drop table KUPONY; create table KUPONY (KID INTEGER not null primary key autoincrement, KFAK VARCHAR2(2));
    insert into KUPONY (KFAK) values ('90');
    drop view ODVOSTUD; drop index OSOBA_OMAIL; delete from SEQUENCES where NAME = 'UCIT_GEN';
    pragma legacy_alter_table = on; alter table WLOG drop column LGHASH; update DATABASE_MARKS set SCHEMA_MARK = 1;
    update FF set SQL = 'UVPRPREZKUM = "D"' where BCISLO = 206;
    update RYCHLYVYBER set USTYP = 'K' where CISLO in ('1', '9');
    delete from FF where BCISLO = 2034; alter table DATABASE_MARKS drop column ADDED_CODES; delete from VZDZAHRDOKLAD where KOD = '60'; delete from PSTAV;
    update FAK set NAZEV = 'zpětné \ lomítko' || char(9, 10) || 'a řádek' where KOD = '90010')");
  CopyToServer(move.File, move.Setup);
  // Uses up 1001 before the upgrade, so that a sequence started afresh would show.
  CHECK(Outcome(*Connection::Open(move.Setup.Address), "select SELKLIC_GEN.nextval from dual") == "1001|");
  ServerLink owner(move.Setup.Address);
  // Marks the schema as older and spoils the owner and the rights of a journal function, which the
  // upgrade has to restore.
  owner.Script(R"(
    UPDATE "~SCHEMA" SET "TEXT" = 'older' WHERE "KIND" = 'version';
    GRANT EXECUTE ON FUNCTION "ZZZL_STUDIUM"() TO PUBLIC;
    ALTER FUNCTION "ZZZL_STUDIUM"() OWNER TO postgres)");
  CHECK(Refusal([&] { Connection::Open(move.Setup.Address); }).find("nejsou stejné verze") != std::string::npos);

  // A new file serves as the pattern of the schema that the server is brought to.
  const QString wanted = move.Folder.filePath("wanted.db");
  MakeDatabase(wanted);
  UpgradeServer(wanted, move.Setup);
  const auto database = Connection::Open(move.Setup.Address);
  CHECK(ReadMarks(*database).Schema == SchemaMark());
  // The order matters. SELKLIC_GEN goes on with 1002, while UCIT_GEN was missing and starts at
  // 1001. KFAK takes '90' with '010', five characters, and refuses a sixth. The deleted code 60
  // comes back, but the emptied PSTAV stays empty.
  const std::pair<const char*, const char*> cases[] = {
    { "select SELKLIC_GEN.nextval, UCIT_GEN.nextval from dual", "1002|1001|" },
    { "select SQL from FF where BCISLO = 206", "UVPRPREZKUM in (\"D\",\"P\")|" },
    { "select NAZEV from FAK where KOD = '90010'", "zpětné \\ lomítko\t\na řádek|" },
    { "select SQL, GRUPA, DTYP from FF where BCISLO = 2034", "UPORADI|0|I|" },
    { "insert into MOTD (MID) values (null)", "changed 1" },
    { "insert into WLOG (LGHASH) values ('x')", "changed 1" },
    { "update KUPONY set KFAK = KFAK || '010'", "changed 1" },
    { "update KUPONY set KFAK = KFAK || '0'", "ORA-12899" },
    { "select count(*) from ODVOSTUD, ZKOUS_TMP", "0|" },
    { "select count(*) from RYCHLYVYBER where USTYP = 'T'", "4|" },
    { "select KOD, JEPOPLATEK, (select count(*) from PSTAV) from VZDZAHRDOKLAD where KOD = '60'", "60|A|0|" },
  };
  for (const auto& [sql, outcome] : cases) CHECK(Outcome(*database, sql) == outcome);
  // The query gives a row only if ordinary users cannot execute the function, which includes a
  // right granted to PUBLIC. One comparison thus covers both the right and the owner.
  CHECK(owner
            .Run(R"(SELECT proowner::regrole FROM pg_proc WHERE proname = 'ZZZL_STUDIUM'
                        AND NOT has_function_privilege('vantero_users', oid, 'EXECUTE'))")
            .Text(0, 0) == "vantero_journals");
}

TEST_SUITE_END();
