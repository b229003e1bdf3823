/*
 * Times pairs of actions and reports whether ours stays within its bound of the rival or of a
 * fixed limit. Static Bench objects enter themselves into one list. Benchmarks, called without a
 * file, starts this program again for each source file with matching rows; each child measures the
 * rows of its file and answers by its exit code. The database, the session and the rows to insert
 * are made at first use, inside a timed run, and taking the best of five keeps that cost out of
 * the result.
 */
#include "workshop/bench.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "platform/data/query.h"
#include "workshop/tools.h"

// A local static is made at the first call, so rows in other source files can enter in whatever
// order the files are initialised.
static std::vector<Bench>& Benches() {
  static std::vector<Bench> all;
  return all;
}

Bench::Bench(const char* what, double bound, std::function<void()> ours, std::function<void()> rival, const char* file)
    : What(what), Bound(bound), Ours(std::move(ours)), Rival(std::move(rival)), File(file) {
  Benches().push_back(*this);
}

// With a bound of 1 and no rival, Measure sets the time against the limit itself.
Bench::Bench(const char* what, Within limit, std::function<void()> ours, const char* file)
    : What(what), Bound(1), Ours(std::move(ours)), File(file), Limit(limit.Milliseconds) {
  Benches().push_back(*this);
}

double Milliseconds(const std::function<void()>& action) {
  QElapsedTimer timer;
  timer.start();
  action();
  return double(timer.nsecsElapsed()) / 1e6;
}

static bool Measure(const Bench& bench) {
  double ours = 1e9, rival = 1e9;
  for (int i = 0; i < 5; ++i) {  // in turn, so that a busy moment meets both
    ours = std::min(ours, Milliseconds(bench.Ours));
    rival = bench.Rival ? std::min(rival, Milliseconds(bench.Rival)) : bench.Limit;
  }
  // With a bound of 2, a rival of 100 ms allows ours up to 200 ms, that value included.
  const bool inside = ours <= rival * bench.Bound;
  std::printf("%-55s %10.1f %10.1f %7.2f %7.1f  %s\n", bench.What, ours, rival, ours / rival, bench.Bound,
              inside ? "ok" : "over");
  std::fflush(stdout);
  return inside;
}

int Benchmarks(const QStringList& arguments) {
  if (arguments.contains("--server")) return ServerBenchmarks(arguments);
  // A missing argument is empty text: as a name it matches every row, as a file it means the
  // parent run that starts the children.
  const QString wanted = arguments.value(0), file = arguments.value(1);
  QStringList files;
  bool good = true;
  for (const Bench& bench : Benches()) {
    if (!QString(bench.What).contains(wanted)) continue;
    // Measure stands before good, so a row that is over does not keep the later ones from being
    // measured.
    if (file == bench.File) good = Measure(bench) && good;
    if (!files.contains(bench.File)) files << bench.File;
  }
  if (!file.isEmpty()) return good ? 0 : 1;
  std::printf("%-55s %10s %10s %7s %7s\n", "what", "ours ms", "rival ms", "ratio", "bound");
  // Otherwise the heading could still wait in this buffer while the children print their rows.
  std::fflush(stdout);
  for (const QString& each : files)
    good = QProcess::execute(QCoreApplication::applicationFilePath(), { "bench", wanted, each }) == 0 && good;
  return good ? 0 : 1;
}

// ---- the table

static const QString create =
    "CREATE TABLE BENCH (ID NUMBER NOT NULL PRIMARY KEY, SURNAME VARCHAR2(50), FIRST_NAME VARCHAR2(30), "
    "BORN DATE, SROC NUMBER, "
    "STATE VARCHAR2(1), FIELD VARCHAR2(20), FORM VARCHAR2(1), TOWN VARCHAR2(50), AMOUNT NUMBER, PAID DATE, "
    "CODE NUMBER, LOGIN VARCHAR2(30), "
    "MAIL VARCHAR2(80), PHONE VARCHAR2(20), CREDITS NUMBER, AVERAGE NUMBER, CHANGED DATE, "
    "CHANGED_BY VARCHAR2(30), NOTE VARCHAR2(200))";
// In the order of the table and of the numbers in Cell. It must stand above insert, which is built
// from it at start-up.
static const QStringList columns = { "ID",    "SURNAME", "FIRST_NAME", "BORN",    "SROC",       "STATE", "FIELD",
                                     "FORM",  "TOWN",    "AMOUNT",     "PAID",    "CODE",       "LOGIN", "MAIL",
                                     "PHONE", "CREDITS", "AVERAGE",    "CHANGED", "CHANGED_BY", "NOTE" };

// A value depends on its row and column alone, so both sides store the same data. In row 8 AMOUNT
// is 8.5 and NOTE has a text; in row 7 both are null.
static QVariant Cell(int row, int column) {
  const auto text = [&](const char* stem) { return QString::fromUtf8(stem) + QString::number(row % 997); };
  switch (column) {
    case 0:
      return row;
    case 3:
    case 10:
    case 17:
      return QDateTime(QDate(1990, 1, 1).addDays(row % 9000), QTime(column == 17 ? row % 24 : 0, 0));
    case 4:
      return row % 5 + 1;
    case 9:
      return row % 7 ? QVariant(row % 5000 + 0.5) : QVariant();
    case 11:
      return row * 7LL;
    case 15:
      return row % 180;
    case 16:
      return (row % 300 + 100) / 100.0;
    case 5:
    case 7:
      return QString(QChar('A' + row % 9));
    case 19:
      return row % 4 ? QVariant() : QVariant(text("poznámka ke studiu, kterou někdo napsal "));
    default:
      return text("Příjmení ");
  }
}

// Makes one parameter for each column, holding the values of all the rows, so that a single Run
// inserts them. The names match the placeholders of insert, such as :ID.
static ParamList Rows(int from, int count) {
  ParamList params;
  for (int i = 0; i < columns.size(); ++i) {
    Param param{ .Name = columns[i] };
    for (int row = from; row < from + count; ++row) param.Values.append(Cell(row, i));
    params.push_back(param);
  }
  return params;
}

static const QString insert = "INSERT INTO BENCH (" + columns.join(", ") + ") VALUES (:" + columns.join(", :") + ")";

static QTemporaryDir& Folder() {
  static QTemporaryDir folder;
  return folder;
}

const QString& BenchFile() {
  static const QString file = [] {
    const QString path = Folder().filePath("bench.db");
    const auto database = Connection::Open(path, { .Create = true, .Durable = false });
    ParamList none, rows = Rows(1, BenchRows);
    database->Run(create, none);
    database->Run(insert, rows);
    return path;
  }();
  return file;
}

Session& BenchSession() {
  static Session session;
  if (!session.Connected()) session.AttachForTests(Connection::Open(BenchFile()), "BENCH");
  return session;
}

// The rival's own connection to the same file, opened once and left open. SQLite counts a negative
// cache size in KiB, so this is about 200 MB.
static sqlite3* Engine() {
  static sqlite3* engine = nullptr;
  if (!engine) {
    sqlite3_open(BenchFile().toUtf8(), &engine);
    sqlite3_exec(engine, "PRAGMA mmap_size = 2147418112; PRAGMA cache_size = -200000", nullptr, nullptr, nullptr);
  }
  return engine;
}

// ---- the rows

static const Bench readList(
    "read 100 000 rows of 20 columns into a dataset", 2,
    [] {
      Query list(BenchSession());
      list.SetSql("SELECT * FROM BENCH");
      list.Open();
      if (list.Count() != BenchRows) throw Error("rows are missing");
    },
    [] {
      // Runs the sqlite3 shell as a process, so its start counts too, and throws its output away.
      if (std::system(("sqlite3 " + BenchFile() + " 'SELECT * FROM BENCH' >/dev/null").toUtf8()) != 0)
        throw Error("sqlite3 is missing");
    });

constexpr int Reads = 20'000;

static const Bench readRow(
    "read one row by its key, 20 000 times", 4,
    [] {
      ParamList params{ { "ID" } };
      for (int i = 1; i <= Reads; ++i) {
        params[0].Value = i;
        if (BenchSession().Run("SELECT * FROM BENCH WHERE ID = :ID", params).Rows->Count() != 1)
          throw Error("a row is missing");
      }
    },
    [] {
      sqlite3_stmt* statement = nullptr;
      sqlite3_prepare_v2(Engine(), "SELECT * FROM BENCH WHERE ID = ?", -1, &statement, nullptr);
      size_t length = 0;
      for (int i = 1; i <= Reads; ++i) {
        sqlite3_bind_int(statement, 1, i);
        sqlite3_step(statement);
        // Each value is asked for as text, because SQLite converts a column only on request. Null
        // columns give a null pointer and are passed over.
        for (int column = 0; column < 20; ++column) {
          const unsigned char* text = sqlite3_column_text(statement, column);
          if (text) length += size_t(text[0]);
        }
        sqlite3_reset(statement);
      }
      sqlite3_finalize(statement);
      if (length == 0) throw Error("rows are missing");
    });

static const Bench insertRows(
    "insert 100 000 rows in one transaction", 2,
    [] {
      static ParamList rows = Rows(1, BenchRows);
      static int file = 0;
      // Each run gets a new file, since create fails where the table already stands.
      const auto database = Connection::Open(Folder().filePath(QString("ours%1.db").arg(file++)), { .Create = true });
      ParamList none;
      database->Run(create, none);
      database->Run(insert, rows);
    },
    [] {
      static const ParamList rows = Rows(1, BenchRows);
      static int file = 0;
      sqlite3* engine = nullptr;
      sqlite3_open(Folder().filePath(QString("rival%1.db").arg(file++)).toUtf8(), &engine);
      sqlite3_exec(engine, "PRAGMA journal_mode = WAL; PRAGMA cache_size = -200000", nullptr, nullptr, nullptr);
      sqlite3_exec(engine, create.toUtf8(), nullptr, nullptr, nullptr);
      // Without BEGIN each insert would be a transaction of its own, while the row measures one
      // for all.
      sqlite3_exec(engine, "BEGIN", nullptr, nullptr, nullptr);
      sqlite3_stmt* statement = nullptr;
      sqlite3_prepare_v2(engine, insert.toUtf8(), -1, &statement, nullptr);
      for (int row = 0; row < BenchRows; ++row) {
        for (int column = 0; column < 20; ++column) {
          // SQLite numbers named parameters by first appearance, and insert lists the columns in
          // the order of Rows, so column n is parameter n + 1.
          const QVariant& value = rows[size_t(column)].Values[row];
          if (value.isNull()) {
            sqlite3_bind_null(statement, column + 1);
          } else if (value.typeId() == QMetaType::Int || value.typeId() == QMetaType::LongLong) {
            sqlite3_bind_int64(statement, column + 1, value.toLongLong());
          } else if (value.typeId() == QMetaType::Double) {
            sqlite3_bind_double(statement, column + 1, value.toDouble());
          } else if (value.typeId() == QMetaType::QDateTime) {
            // A ready text of 19 characters spares the rival the formatting of dates. As a literal
            // it may be bound without a copy, while the text in the last branch is gone before the
            // step and must be copied.
            sqlite3_bind_text(statement, column + 1, "2024-01-01 00:00:00", 19, SQLITE_STATIC);
          } else {
            const QByteArray text = value.toString().toUtf8();
            sqlite3_bind_text(statement, column + 1, text, int(text.size()), SQLITE_TRANSIENT);
          }
        }
        sqlite3_step(statement);
        sqlite3_reset(statement);
      }
      sqlite3_finalize(statement);
      sqlite3_exec(engine, "COMMIT", nullptr, nullptr, nullptr);
      sqlite3_close(engine);
    });

static void Start(const char* program) {
  // The call waits until the program ends, so the program has to leave by itself, and its whole
  // run is timed.
  if (std::system((QCoreApplication::applicationDirPath() + '/' + program).toUtf8()) != 0)
    throw Error(QString(program) + " does not start");
}

static const Bench openLogin(
    "start the student program up to its login", 3, [] { Start("login_start STUD"); }, [] { Start("plain_start"); });
