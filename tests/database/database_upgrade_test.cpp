// A database that earlier programs made: what an upgrade adds, what it keeps and what it refuses.
#include "database/database_upgrade.h"

#include <doctest/doctest.h>

#include <QDir>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "database/database_image.h"
#include "database/database_marks.h"
#include "database/demo/demo_database.h"
#include "test_house.h"

namespace {

// A new database that the engine's own statements have turned into an older one.
struct OlderFile {
  QTemporaryDir Folder;
  // Built from Folder, so Folder has to stay declared above it; its destruction removes the file
  // and what lies beside it.
  const QString Path = Folder.filePath("old.db");

  explicit OlderFile(const QByteArray& script) {
    MakeDatabase(Path);
    sqlite3* engine = nullptr;
    sqlite3_open(Path.toUtf8(), &engine);
    // Mark 2 makes the file count as one of an earlier program. The script comes after it and may
    // therefore drop DATABASE_MARKS altogether, as the first case does.
    const QByteArray whole = "PRAGMA synchronous = OFF; UPDATE DATABASE_MARKS SET SCHEMA_MARK = 2;" + script;
    // A statement that fails ends the script, which would leave a file less old than the case
    // assumes.
    CHECK(sqlite3_exec(engine, whole, nullptr, nullptr, nullptr) == SQLITE_OK);
    sqlite3_close(engine);
  }
};

// Opens the file anew for each statement, so it sees what is stored and holds no connection during
// an upgrade. Gives the first field of the first row, or empty text for statements without a
// result.
QString Ask(const QString& path, const QString& sql) {
  ParamList none;
  const SqlResult result = Connection::Open(path, { .Durable = false })->Run(sql, none);
  return result.Rows ? result.Rows->Text(0, 0) : QString();
}

}  // namespace

TEST_CASE("upgrade: what is missing is added, rows and foreign objects stay") {
  // Takes away tables, indexes, a trigger and seed rows, and changes others as an office might
  // have: KUPONY gets a column OWN and a KFAK of two characters, and STUD becomes a view with a
  // single column X.
  const OlderFile file(R"(
    DROP TABLE DATABASE_MARKS; DROP TABLE TRIDENI; DELETE FROM TABLE_TRAITS WHERE TABLE_NAME = 'TRIDENI';
    DROP TABLE KUPONY; CREATE TABLE KUPONY (KID INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, OWN NUMBER, KFAK VARCHAR2(2), KSKR VARCHAR2(4));
    INSERT INTO KUPONY VALUES (7, 8, '90', NULL);
    DROP INDEX FF_UNIQUE; DROP INDEX OSOBA_UPPER_OMAIL; DROP TRIGGER ZZZL_OSOBA_UPDATE; DROP VIEW STUD;
    CREATE VIEW STUD AS SELECT 1 X FROM OSOBA;
    DELETE FROM SEQUENCES WHERE NAME = 'UCIT_GEN'; UPDATE SEQUENCES SET LAST_NUMBER = 5000;
    UPDATE FF SET SQL = 'UVPRPREZKUM = "D"' WHERE BCISLO IN (206, 207);
    UPDATE RYCHLYVYBER SET USTYP = 'K' WHERE CISLO IN ('1', '9');
    UPDATE WTEMPLATE_MAIL SET SUBJECT = 'Vaše žádost' WHERE MAIL = 'stud_prezkumy' AND FAKULTA <> '90010';
    DELETE FROM ZSTAV WHERE KOD IN ('1', 'M'); UPDATE ZSTAV SET NAZEV = 'náš' WHERE KOD = 'P'; DELETE FROM PSTAV;
    DELETE FROM VZDZAHRDOKLAD WHERE KOD = '60';
    DELETE FROM FF WHERE BCISLO IN (122, 328, 1161, 1162, 2033, 2034, 160595); INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, SQL)
    VALUES (900001, 'P', 'STUD', '77777', 'naše', 'SSTIP1'))");
  // The result is the path of a copy of the old state, in which STUD still is the view of the
  // script. The second call finds nothing to do and gives empty text.
  const QString copy = RenewDatabase(file.Path);
  CHECK(Ask(copy, "select X from STUD") == "1");
  CHECK(RenewDatabase(file.Path) == "");

  Ask(file.Path, "insert into TRIDENI (TRIDID, NAZEV) values (0, 'x')");
  Ask(file.Path, "update KUPONY set KFAK = KFAK || '010'");  // the column has become wider
  Ask(file.Path, "update OSOBA set OJMENO = 'Nové' where OIDENT = 1000001");
  // 78-90010 is KID 7 and OWN 8 as they were, a dash for the added and still null KKUPON, and the
  // widened KFAK. TRIDID was inserted as 0 and comes back as 100, numbered by the database. The
  // lost UCIT_GEN starts at 1001, while SELKLIC_GEN goes on from 5000 to 5001.
  for (const auto& [query, answer] :
       { std::pair("select KID || OWN || nvl(KKUPON, '-') || KFAK from KUPONY", "78-90010"),
         { "select TRIDID from TRIDENI", "100" },
         { "select SJMENO from STUD where SIDENT = 1", "Nové" },
         { "select count(*) from ZZZL_OSOBA where OJMENO = 'Nové'", "1" },
         // A mended text of the seed is renewed, and one that the office has changed stays.
         { "select SQL from FF where BCISLO = 206", "UVPRPREZKUM in (\"D\",\"P\")" },
         { "select SQL from FF where BCISLO = 207", "UVPRPREZKUM = \"D\"" },
         { "select count(*) from RYCHLYVYBER where USTYP = 'T'", "4" },
         { "select count(*) from WTEMPLATE_MAIL where SUBJECT = 'Vaše žádost byla přijata'", "4" },
         // Of the codes that the lists have gained, those that the office lacks are added, but not to an empty list.
         { "select listagg(KOD || NAZEV, ',') within group (order by KOD) from ZSTAV where KOD in ('1', 'M', 'P')",
           "Muplynutí maximální doby studia,Pnáš" },
         { "select STUPENVZD || JEPOPLATEK from VZDZAHRDOKLAD where KOD = '60'", "VA" },
         { "select count(*) from PSTAV", "0" },
         // So are the fields of the catalogue, but not beside the office's own.
         { "select listagg(CISLO || T || HUSED, ' ') within group (order by BCISLO) from FF"
           " where SQL in ('SSTIP', 'SSTIP1', 'UPORADI') and VSELE in ('STUD', 'NUCHA')",
           "11161LT 12034it 77777" },
         { "select KODY from FF where BCISLO = 328", "13;12034;2;381" },
         { "select listagg(SQL || FUNKCE, ' ') within group (order by BCISLO) from FF where BCISLO in (122, 160595)",
           "SIDENT in (select IDSTUD from POPCHYBY) OSKR10,OCISPR1028" },
         { "select UCIT_GEN.nextval || ' ' || SELKLIC_GEN.nextval from dual", "1001 5001" } }) {
    CHECK(Ask(file.Path, query) == answer);
  }
  // One number for all fields is refused, which shows that uniqueness is enforced again after the
  // script dropped FF_UNIQUE.
  CHECK_THROWS_AS(Ask(file.Path, "update FF set CISLO = '1'"), DbError);

  Ask(file.Path, "delete from ZSTAV where KOD = 'M'");  // by the office, which does not get it again
  Ask(file.Path, "update DATABASE_MARKS set SCHEMA_MARK = 2");
  // A path shows that the upgrade did run again; otherwise the count of 0 would prove nothing.
  CHECK(RenewDatabase(file.Path) != "");
  CHECK(Ask(file.Path, "select count(*) from ZSTAV where KOD = 'M'") == "0");
}

TEST_CASE("upgrade: what cannot be done is named, and the file stays as it was") {
  // Each script leaves something that the upgrade cannot reconcile: another type, a longer column,
  // a missing key, or equal numbers that forbid the unique index. The last also drops TRIDENI, so
  // a table that could be added must not stay when the index fails.
  const std::pair<const char*, const char*> cases[] = {
    { "DROP TABLE KUPONY; CREATE TABLE KUPONY (KID INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, KFAK DATE)",
      "KUPONY.KFAK" },
    { "DROP TABLE KUPONY; CREATE TABLE KUPONY (KID INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT, KFAK VARCHAR2(9))",
      "KUPONY.KFAK" },
    { "DROP TABLE KUPONY; CREATE TABLE KUPONY (KFAK VARCHAR2(5))", "KUPONY.KID" },
    { "DROP TABLE TRIDENI; DROP INDEX FF_UNIQUE; DROP INDEX FF_UNIQUE_EMPTY; UPDATE FF SET CISLO = '1'", "FF_UNIQUE" },
  };
  for (const auto& [script, named] : cases) {
    const OlderFile file(script);
    const QString tables =
        Ask(file.Path, "select count(*) from ALL_TAB_COLUMNS where TABLE_NAME in ('TRIDENI', 'KUPONY')");
    CHECK_THROWS_WITH_AS(RenewDatabase(file.Path), doctest::Contains(named), Error);
    CHECK(Ask(file.Path, "select count(*) from ALL_TAB_COLUMNS where TABLE_NAME in ('TRIDENI', 'KUPONY')") == tables);
    CHECK(ReadMarks(*Connection::Open(file.Path)).Schema == 2);
    // No copy may be left beside the file either.
    CHECK(QDir(file.Folder.path()).entryList({ "old.db.*" }).isEmpty());
  }
}

TEST_CASE("upgrade: outdated demonstration data make room for new ones") {
  const OlderFile file("UPDATE DATABASE_MARKS SET DEMO_MARK = 2");
  CHECK(Ask(RenewDatabase(file.Path), "select DEMO_MARK from DATABASE_MARKS") == "2");
  // The old data are now at the returned path, which leaves the original path free.
  CHECK_FALSE(QFile::exists(file.Path));
}
