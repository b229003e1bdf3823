// The connection to a database file: what it refuses, what a failure leaves behind, and what happens when two
// programs write at once or one dies in the middle of a save.
#include <doctest/doctest.h>

#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include <csignal>

#include <sqlite3.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/sql/connection.h"
#include "platform/sql/statement_watch.h"

// Takes the parameters by value, so that a statement without any can leave them out. What a
// statement writes into them is lost with the copy; a test that needs it calls the connection
// itself.
static SqlResult Run(Connection& database, const QString& sql, ParamList params = {}) {
  return database.Run(sql, params);
}
// The query must give at least one row, since its first cell is read without a check.
static QString Value(Connection& database, const QString& sql) { return Run(database, sql).Rows->Text(0, 0); }

// Hands the DbError back as a value, so that a test can look at its number, kind and text. An
// action that succeeds gives the text "no failure", which then shows up in the caller's checks;
// other exceptions pass through.
template <class Action>
static DbError Failure(const Action& action) {
  try {
    action();
  } catch (const DbError& error) {
    return error;
  }
  return DbError("no failure");
}

namespace {
// Gives a test case a database of its own in a folder that goes away with the object. The
// constructor creates the file and closes it again, so Open can do without Create. The wait of 300
// ms keeps the tests short in which a lock is meant to be refused.
struct DatabaseFolder {
  QTemporaryDir Folder;
  const ConnectionOptions Options = { .Durable = false, .WaitMilliseconds = 300 };
  QString File() const { return Folder.filePath("test.db"); }
  std::unique_ptr<Connection> Open() const { return Connection::Open(File(), Options); }

  DatabaseFolder() {
    const auto database = Connection::Open(File(), { .Create = true, .Durable = false });
    Run(*database, "CREATE TABLE FEE (ID NUMBER NOT NULL PRIMARY KEY, AMOUNT NUMBER, NOTE VARCHAR2(200) NOT NULL)");
    Run(*database, "CREATE TABLE PART (FEE NUMBER, AMOUNT NUMBER)");
  }
};
}  // namespace

// Runs in a process of its own, which ends with the number that `action` gives.
template <class Action>
static pid_t Fork(const Action& action) {
  const pid_t child = fork();
  if (child != 0) return child;
  // Stays 99 when the action throws, so an exception in the child reaches the parent as a failure.
  int code = 99;
  try {
    code = action();
  } catch (...) {
  }
  // Ends the child at once. A return would carry on with the copied test case and destroy its
  // DatabaseFolder, whose files the parent still uses.
  _exit(code);
}

// Waits until the child has ended and gives its code, or -1 if a signal killed it.
static int ExitCode(pid_t child) {
  int status = 0;
  waitpid(child, &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

TEST_CASE("a file that cannot be used is refused in plain words and stays as it is") {
  const DatabaseFolder house;
  const auto write = [&](const QString& name, const QByteArray& bytes) {
    QFile file(house.Folder.filePath(name));
    REQUIRE(file.open(QIODevice::WriteOnly));
    file.write(bytes);
  };
  QFile good(house.File());
  REQUIRE(good.open(QIODevice::ReadOnly));
  const QByteArray image = good.readAll();
  QByteArray damaged = image;
  // Leaves the first 100 bytes, the header of an SQLite file, and the length as they were. The
  // file still looks like a database, and the damage shows only in its pages.
  damaged.replace(100, 3000, QByteArray(3000, '\x7f'));
  write("text.db", "Toto je dopis, ne databáze.");
  write("empty.db", "");
  write("cut.db", image.left(image.size() / 2));
  write("damaged.db", damaged);
  // A sound SQLite database, but with a table that this program did not make.
  sqlite3* foreign = nullptr;
  sqlite3_open(house.Folder.filePath("foreign.db").toUtf8(), &foreign);
  sqlite3_exec(foreign, "CREATE TABLE A (B)", nullptr, nullptr, nullptr);
  sqlite3_close(foreign);

  struct Case {
    QString Path, Fragment;
    bool Create = false;
  };
  // Create does not help where the folder is missing too, hence the same path twice. In /proc the
  // folder exists, but no file can be made in it.
  const Case cases[] = {
    { house.Folder.filePath("missing/test.db"), "neexistuje" },
    { house.Folder.filePath("missing/test.db"), "neexistuje", true },
    { house.Folder.filePath("missing.db"), "neexistuje" },
    { house.Folder.path(), "není soubor" },
    { house.Folder.filePath("text.db"), "není databáze" },
    { house.Folder.filePath("empty.db"), "není databáze" },
    { house.Folder.filePath("cut.db"), "neúplná" },
    { house.Folder.filePath("damaged.db"), "poškozena" },
    { house.Folder.filePath("foreign.db"), "jinému programu" },
    { "/proc/test.db", "nelze založit", true },
  };
  for (const Case& one : cases) {
    CAPTURE(one.Path.toStdString());
    QFile file(one.Path);
    // A path that cannot be read counts as empty both before and after, so missing files and
    // folders go through the same comparison.
    const QByteArray before = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    const DbError error = Failure([&] { Connection::Open(one.Path, { .Create = one.Create }); });
    CHECK_MESSAGE(error.Text.contains(one.Fragment), error.Text.toStdString());
    QFile after(one.Path);
    CHECK((after.open(QIODevice::ReadOnly) ? after.readAll() : QByteArray()) == before);
  }
}

TEST_CASE("a statement is saved whole or not at all") {
  const DatabaseFolder house;
  const auto database = house.Open();
  const QString insert = "INSERT INTO FEE (ID, AMOUNT, NOTE) VALUES (:ID, 1, 'x')";
  // One parameter with three values runs the statement once for each of them, hence three changed
  // rows.
  ParamList rows{ { .Name = "ID", .Values = { 1, 2, 3 } } };
  CHECK(database->Run(insert, rows).Changed == 3);

  // 4 and 5 are new, 3 repeats a key. The count of 3 below shows that the two good rows were taken
  // back with the bad one.
  ParamList repeated{ { .Name = "ID", .Values = { 4, 5, 3 } } };
  const DbError error = Failure([&] { database->Run(insert, repeated); });
  CHECK(error.Ora == 1);
  CHECK(error.Kind == DbErrorKind::KeyViolation);
  CHECK(error.Text == "ORA-00001: unique constraint (STDOWNER.FEE_PK) violated");
  CHECK(error.Sql == insert);
  CHECK(Value(*database, "SELECT COUNT(*) FROM FEE") == "3");

  database->Begin();
  Run(*database, "INSERT INTO FEE (ID, NOTE) VALUES (10, 'y')");
  database->Begin();  // goes on in the same one
  // Inside a transaction only the failed statement is undone: the three old rows and row 10
  // remain, which makes 4. Rollback then takes row 10 away as well.
  CHECK_THROWS_AS(database->Run(insert, repeated), DbError);
  CHECK(Value(*database, "SELECT COUNT(*) FROM FEE") == "4");
  database->Rollback();
  CHECK(Value(*database, "SELECT COUNT(*) FROM FEE") == "3");
  CHECK(Failure([&] { Run(*database, "INSERT INTO FEE (ID) VALUES (11)"); }).Text ==
        "ORA-01400: cannot insert NULL into (\"STDOWNER\".\"FEE\".\"NOTE\")");
}

TEST_CASE("of two programs that write at once, one waits or is told so") {
  const DatabaseFolder house;
  const auto first = house.Open(), second = house.Open();
  first->Begin();
  CHECK(Value(*first, "SELECT COUNT(*) FROM FEE") == "0");
  Run(*second, "INSERT INTO FEE (ID, NOTE) VALUES (1, 'a')");  // a transaction that only reads disturbs nobody
  // The open transaction sees the row that the other connection has just saved, so its earlier
  // read has not frozen the state of the data.
  CHECK(Value(*first, "SELECT COUNT(*) FROM FEE") == "1");
  CHECK_FALSE(first->InWriteTransaction());
  Run(*first, "UPDATE FEE SET AMOUNT = 5");
  CHECK(first->InWriteTransaction());

  const DbError error = Failure([&] { Run(*second, "UPDATE FEE SET AMOUNT = 6"); });
  CHECK(error.Kind == DbErrorKind::Locked);
  CHECK(error.Text.startsWith("ORA-00054: "));
  // The engine's own "database is locked" must not reach the user.
  CHECK_FALSE(error.Text.contains("locked"));
  first->Commit();
  Run(*second, "UPDATE FEE SET AMOUNT = AMOUNT + 1");
  CHECK(Value(*first, "SELECT AMOUNT FROM FEE") == "6");

  // Eight programs add to one row, each read and write in one transaction.
  std::vector<pid_t> children;
  // Starts from the 6 above and adds 8 * 25 * 2 = 400, which gives 406. If two programs read the
  // same amount before writing, an addition would be lost and the sum be smaller.
  for (int i = 0; i < 8; ++i) {
    children.push_back(Fork([&] {
      // Each child opens a connection of its own, because one of SQLite must not be carried across
      // a fork.
      const auto own = Connection::Open(house.File(), { .Durable = false });
      for (int n = 0; n < 25; ++n) {
        own->Begin();
        // Writing first takes the write lock, so nobody can come between the read and the write
        // that follow.
        Run(*own, "UPDATE FEE SET AMOUNT = AMOUNT + 1 WHERE ID = 1");
        const int amount = Value(*own, "SELECT AMOUNT FROM FEE WHERE ID = 1").toInt();
        ParamList next{ { "AMOUNT", amount + 1 } };
        own->Run("UPDATE FEE SET AMOUNT = :AMOUNT WHERE ID = 1", next);
        own->Commit();
      }
      return 0;
    }));
  }
  for (const pid_t child : children) CHECK(ExitCode(child) == 0);
  CHECK(Value(*first, "SELECT AMOUNT FROM FEE") == "406");
}

TEST_CASE("a process killed in the middle of a save leaves nothing of it") {
  const DatabaseFolder house;
  for (int i = 0; i < 100; ++i) {
    int begun[2];
    REQUIRE(pipe(begun) == 0);
    const pid_t child = Fork([&] {
      const auto own = house.Open();
      for (int n = 1;; ++n) {
        // Keeps the keys of the rounds apart: round 3 starts at 30001.
        ParamList id{ { "ID", i * 10000 + n } };
        own->Begin();
        own->Run("INSERT INTO FEE (ID, AMOUNT, NOTE) VALUES (:ID, 2, 'two parts')", id);
        for (int part = 0; part < 2; ++part) own->Run("INSERT INTO PART (FEE, AMOUNT) VALUES (:ID, 1)", id);
        own->Commit();
        // Tells the parent that one save is complete. Every round thus leaves at least one row, on
        // which the check for 100 rests.
        if (n == 1 && write(begun[1], "!", 1) != 1) return 1;
      }
      return 0;
    });
    char sign = 0;
    CHECK(read(begun[0], &sign, 1) == 1);
    // Moves the kill through the first millisecond after the sign: 0, 37, 74 and so on up to 999,
    // then 36. It so hits different moments of a save.
    usleep(useconds_t(i * 37 % 1000));
    kill(child, SIGKILL);
    ExitCode(child);
    close(begun[0]);
    close(begun[1]);
  }
  const auto database = house.Open();
  const int fees = Value(*database, "SELECT COUNT(*) FROM FEE").toInt();
  CHECK(fees >= 100);
  CHECK(Value(*database, "SELECT COUNT(*) FROM PART").toInt() == 2 * fees);
  // The total alone could hide one fee with a single part and another with three, so the fees with
  // exactly two are counted too.
  CHECK(Value(*database, "SELECT COUNT(*) FROM (SELECT FEE FROM PART GROUP BY FEE HAVING COUNT(*) = 2)").toInt() ==
        fees);
}

TEST_CASE("a full disk is told and nothing is half saved") {
  for (const bool early : { false, true }) {  // at the commit, or when the engine's memory is full before it
    const DatabaseFolder house;
    Run(*house.Open(), "INSERT INTO FEE (ID, NOTE) VALUES (1, 'a')");
    const pid_t child = Fork([&] {
      // The limit on the size of a file plays the full disk. It is set in the child, so the parent
      // can open the database normally afterwards.
      const rlimit limit = { 200'000, 200'000 };
      setrlimit(RLIMIT_FSIZE, &limit);
      // With 1 MiB of memory the engine has to write changed pages out before the commit, so an
      // INSERT fails already.
      if (early) sqlite3_soft_heap_limit64(1 << 20);
      const auto own = house.Open();
      own->Begin();
      ParamList big{ { "NOTE", QString(190, 'x') } };
      const DbError full = Failure([&] {
        // 4998 rows of 190 characters come to about 950,000 bytes, well over the limit of 200,000.
        for (int n = 2; n < 5000; ++n)
          own->Run("INSERT INTO FEE (ID, NOTE) VALUES (" + QString::number(n) + ", :NOTE)", big);
        own->Commit();
      });
      if (!full.Text.contains("není místo")) return 1;
      // A failed commit ends the transaction, whereas after a failed INSERT it stays open, and
      // broken, until it is rolled back.
      if (own->InTransaction() != early) return 2;
      if (early) {  // what still belongs to the broken transaction must not be saved alone
        if (Failure([&] { Run(*own, "INSERT INTO PART (FEE, AMOUNT) VALUES (1, 1)"); }).Ora != 2091) return 3;
        if (Failure([&] { own->Commit(); }).Ora != 2091) return 4;
      }
      // The codes 1 to 5 tell the parent which step went wrong.
      return Value(*own, "SELECT COUNT(*) FROM FEE") == "1" ? 0 : 5;
    });
    CHECK(ExitCode(child) == 0);
    const auto database = house.Open();
    CHECK(Value(*database, "SELECT COUNT(*) FROM FEE") == "1");
    CHECK(Value(*database, "SELECT COUNT(*) FROM PART") == "0");
  }
}

TEST_CASE("a row lock holds between sessions and dies with its process") {
  const DatabaseFolder house;
  const auto first = house.Open(), second = house.Open();
  CHECK(first->LockRow("FEE", 1));
  // A session that holds the lock may ask for it again.
  CHECK(first->LockRow("FEE", 1));
  CHECK(second->LockRow("FEE", 2));
  CHECK_FALSE(second->LockRow("FEE", 1));
  // The child gives 0 when the lock is refused; further down, for row 3, it gives 0 when it gets
  // the lock.
  CHECK(ExitCode(Fork([&] { return house.Open()->LockRow("FEE", 1) ? 1 : 0; })) == 0);
  Run(*first, "INSERT INTO FEE (ID, NOTE) VALUES (1, 'a')");  // final at once, the lock stays
  Run(*first, "UPDATE FEE SET AMOUNT = 1");
  CHECK_FALSE(second->LockRow("FEE", 1));
  // Commit gives the row locks back, also when the changes themselves were saved before.
  first->Commit();
  CHECK(second->LockRow("FEE", 1));
  CHECK(ExitCode(Fork([&] { return house.Open()->LockRow("FEE", 3) ? 0 : 1; })) == 0);
  CHECK(first->LockRow("FEE", 3));
}

TEST_CASE("reading only, no statement writes") {
  const DatabaseFolder house;
  const auto writer = house.Open(), reader = Connection::Open(house.File(), { .ReadOnly = true });
  CHECK(Failure([&] { Run(*reader, "INSERT INTO FEE (ID, NOTE) VALUES (1, 'a')"); }).Ora == 16000);
  writer->SetReadOnly(true);
  CHECK(Failure([&] { Run(*writer, "INSERT INTO FEE (ID, NOTE) VALUES (1, 'a')"); }).Ora == 1456);
  // These change no row, but they would start, hold or end a transaction, and are refused like a
  // write.
  for (const char* holding : { "SET TRANSACTION READ WRITE", "SELECT * FROM FEE FOR UPDATE", "BEGIN COMMIT; END;" }) {
    CHECK(Failure([&] { Run(*writer, holding); }).Ora == 1456);
  }
  writer->SetReadOnly(false);
  Run(*writer, "INSERT INTO FEE (ID, NOTE) VALUES (1, 'a')");
  CHECK(Value(*reader, "SELECT COUNT(*) FROM FEE") == "1");
}

TEST_CASE("a query without an end can be stopped") {
  const auto database = Connection::Open({});
  const StatementWatch watch([] { return false; }, 0);
  // The condition is true for every row, so each level leads to a next one and the query would
  // never end by itself.
  CHECK(Failure([&] { Run(*database, "SELECT LEVEL FROM DUAL CONNECT BY 1 = 1"); }).Ora == 1013);
}

TEST_CASE("nothing is reported saved into a file that was deleted") {
  const DatabaseFolder house;
  const auto database = house.Open();
  Run(*database, "INSERT INTO FEE (ID, NOTE) VALUES (1, 'a')");
  // On Unix an open file can still be written after its deletion. The engine would report success
  // for rows that nobody could open again.
  QFile::remove(house.File());
  CHECK(Failure([&] { Run(*database, "INSERT INTO FEE (ID, NOTE) VALUES (2, 'b')"); }).Ora == 3135);
  CHECK(Failure([&] { Run(*database, "UPDATE FEE SET AMOUNT = 1"); }).Ora == 3135);
}

TEST_CASE("a new database is its owner's alone, and the file of locks follows its mode") {
  const DatabaseFolder house;
  const auto others = QFile::ReadGroup | QFile::WriteGroup | QFile::ReadOther | QFile::WriteOther;
  CHECK_FALSE((QFile::permissions(house.File()) & others));
  QFile::setPermissions(house.File(), QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup | QFile::WriteGroup);
  CHECK(house.Open()->LockRow("FEE", 1));
  // The mode was widened before the lock was taken, so the file of locks must show the group's
  // rights as well.
  CHECK(QFile::permissions(house.File() + "-locks") == QFile::permissions(house.File()));
}

TEST_CASE("a second connection that comes and goes leaves the first one its locks against other programs") {
  const DatabaseFolder house;
  const auto database = house.Open();
  Run(*database, "INSERT INTO PART VALUES (1, 1)");
  // Opens and closes at once. By the POSIX rules, closing any descriptor of a file drops the locks
  // that the process holds on it, and those of the first connection must survive this.
  house.Open();
  // Uses the sqlite3 program, as file locks of this kind work only between processes. If it found
  // no locks, it would take itself for the last user and delete the -wal file when it ends.
  const auto other = [&](const QString& sql) {
    QProcess program;
    program.start("sqlite3", { house.File(), sql });
    program.waitForFinished();
    return QString(program.readAll()).trimmed();
  };
  other("INSERT INTO PART VALUES (2, 2)");
  CHECK(QFile::exists(house.File() + "-wal"));  // else what follows goes into a deleted file
  Run(*database, "INSERT INTO PART VALUES (3, 3)");
  CHECK(other("SELECT COUNT(*) FROM PART") == "3");
}
