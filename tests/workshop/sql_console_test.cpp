#include <doctest/doctest.h>

#include <QCoreApplication>
#include <QProcess>

// What ./dev sql prints for a script, then its exit code.
static std::string Console(const QByteArray& script) {
  QProcess process;
  process.start(QCoreApplication::applicationDirPath() + "/workshop", { "sql", "--new" });
  process.write(script);
  process.closeWriteChannel();
  process.waitForFinished(20'000);
  return process.readAllStandardOutput().toStdString() + std::to_string(process.exitCode());
}

TEST_CASE("sql console: answers are lines with tabs") {
  CHECK(Console("create table T (ID number, D date, X varchar2(20));\n"
                "insert into T (ID, D, X) values (0.5, to_date('01.02.2024 08:05:00', 'DD.MM.YYYY HH24:MI:SS'), '');\n"
                "insert into T (ID, D, X)\n  values (2, '01.02.2024', 'a;\n-- b'); -- a remark;\n\n"
                "select ID, D, X from T order by ID;\n"
                "select ID from T where ID > 5;\n"
                "-- the end") == "ID\tD\tX\n0.5\t01.02.2024 08:05:00\t\n2\t01.02.2024\ta;\n-- b\nID\n0");
}

TEST_CASE("sql console: an error is printed, the script goes on, transactions hold") {
  CHECK(Console("create table T (ID number);\n"
                "select X from T;\n"
                "set transaction read write;\ninsert into T values (1);\nrollback;\n"
                "insert into T values (2);\n"
                "declare n number; begin\n  select count(*) into n from T;\n  insert into T values (n + 10);\nend;\n/\n"
                "select ID from T order by 1;\n") == "ORA-00904: \"X\": invalid identifier\nID\n2\n11\n1");
}
