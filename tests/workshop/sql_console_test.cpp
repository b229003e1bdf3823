/*
 * Runs the workshop as a process, feeds it through standard input and compares what comes of it.
 * For the console tests Console joins the output and the exit code into one string, so a single
 * comparison covers both. The last two tests start their processes themselves, because they need a
 * database file that outlives one run, and read it afterwards through a Connection.
 */
#include <doctest/doctest.h>

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

#include "database/database_image.h"
#include "platform/sql/connection.h"
#include "programs/start/login_window.h"

// What ./dev sql prints for a script, then its exit code.
static std::string Console(const QByteArray& script) {
  QProcess process;
  process.start(QCoreApplication::applicationDirPath() + "/workshop", { "sql", "--new" });
  process.write(script);
  process.closeWriteChannel();
  process.waitForFinished(120'000);
  // No separator is added: the 0 or 1 after the last line break of an expected text is the exit
  // code.
  return process.readAllStandardOutput().toStdString() + std::to_string(process.exitCode());
}

TEST_CASE("sql console: answers are lines with tabs") {
  // The semicolon, slash and dashes inside the quoted text must not end the statement or start a
  // remark. A date without a time is printed without one, and the query that finds nothing prints
  // its heading alone.
  CHECK(Console("create table T (ID number, D date, X varchar2(20));\n"
                "insert into T (ID, D, X) values (0.5, to_date('01.02.2024 08:05:00', 'DD.MM.YYYY HH24:MI:SS'), '');\n"
                "insert into T (ID, D, X)\n  values (2, '01.02.2024', 'a;\n/\n-- b'); -- a remark;\n\n"
                "select ID, D, X from T order by ID;\n"
                "select ID from T where ID > 5;\n"
                "-- the end") == "ID\tD\tX\n0.5\t01.02.2024 08:05:00\t\n2\t01.02.2024\ta;\n/\n-- b\nID\n0");
}

TEST_CASE("sql console: a single whole row is told column by column, with what each is for") {
  // One row from select * gives a line for each column with a value, so TERMKONTR is left out;
  // with a second row the same query gives the usual table.
  CHECK(Console("create table COPIED (POVINN varchar2(10), PLANKOD varchar2(15), TERMKONTR varchar2(10));\n"
                "insert into COPIED (POVINN, PLANKOD) values ('SZINF', 'BINF2020');\n"
                "select * from COPIED;\n"
                "insert into COPIED (POVINN) values ('SZMAT');\n"
                "select * from COPIED order by POVINN;\n") ==
        "POVINN\tSZINF\t\nPLANKOD\tBINF2020\tPLANY.KOD\n"
        "POVINN\tPLANKOD\tTERMKONTR\nSZINF\tBINF2020\t\nSZMAT\t\t\n0");
  CHECK(Console("select 1 SIDENT from DUAL;\n") == "SIDENT\n1\n0");  // though a table has only this column
}

TEST_CASE("sql console: an error is printed, the script goes on, transactions hold") {
  // The failed query makes the exit code 1 although the later statements run. The rollback removes
  // the 1, so the block counts one row, the 2, and inserts 1 + 10 = 11.
  CHECK(Console("create table T (ID number);\n"
                "select X from T;\n"
                "set transaction read write;\ninsert into T values (1);\nrollback;\n"
                "insert into T values (2);\n"
                "declare n number; begin\n  select count(*) into n from T;\n  insert into T values (n + 10);\nend;\n/\n"
                "select ID from T order by 1;\n") == "ORA-00904: \"X\": invalid identifier\nID\n2\n11\n1");
}

TEST_CASE("sql console: sequences give a new number each time") {
  // The query takes 5, the first insert 6, and the insert from the single row of T takes 7. After
  // the drop the name is unknown, which gives the error and exit code 1.
  CHECK(Console("create sequence A start with 5;\n"
                "create table T (ID number);\n"
                "select A.nextval N from dual;\n"
                "insert into T values (A.nextval);\n"
                "insert into T (ID) select A.nextval from T;\n"
                "select ID from T order by ID;\n"
                "drop sequence A;\n"
                "select A.nextval from dual;\n") == "N\n5\nID\n6\n7\nORA-02289: sequence does not exist\n1");
}

TEST_CASE("sql console: several programs at once never get the same number") {
  QTemporaryDir folder;
  const QString file = folder.filePath("shared.db");
  MakeDatabase(file);
  std::vector<std::unique_ptr<QProcess>> programs;
  // All are started before the first is waited for, so that their inserts can overlap.
  for (int i = 0; i < 3; ++i) {
    programs.push_back(std::make_unique<QProcess>());
    programs.back()->start(QCoreApplication::applicationDirPath() + "/workshop", { "sql", "--db", file });
    programs.back()->write(QByteArray("insert into MOTD (MID, MTEXT) values (0, SELKLIC_GEN.nextval);\n").repeated(30));
    programs.back()->closeWriteChannel();
  }
  for (const auto& program : programs) {
    program->waitForFinished(30'000);
    CHECK(program->readAllStandardOutput() == "");
  }
  const auto database = Connection::Open(file);
  ParamList none;
  // Three programs with 30 inserts make 90 rows. MID is passed as 0 in each, yet it must come out
  // different as well.
  const SqlResult found = database->Run(
      "select count(distinct MID) || ' ' || count(distinct MTEXT) from MOTD where length(MTEXT) = 4", none);
  CHECK(found.Rows->Cell(0, 0) == "90 90");
}

TEST_CASE("an office on one computer gets a file without demonstration data, and accounts in it") {
  QTemporaryDir folder;
  const QString file = folder.filePath("office.db");
  const auto run = [&](const QStringList& arguments) {
    QProcess process;
    process.start(QCoreApplication::applicationDirPath() + "/workshop", QStringList("server") + arguments);
    process.write("heslo\n");
    process.closeWriteChannel();
    process.waitForFinished(30'000);
    return process.exitCode();
  };
  CHECK(run({ "new", file }) == 0);
  CHECK(run({ "account", "novak", file }) == 0);
  CHECK(run({ "new", file }) != 0);  // it holds an office's work by then
  const auto office = Connection::Open(file);
  office->SignIn("NOVAK", DeriveDbPassword("heslo"));
  ParamList none;
  CHECK(office->Run("select nvl(DEMO_MARK, 0) from DATABASE_MARKS", none).Rows->Cell(0, 0) == "0");
}
