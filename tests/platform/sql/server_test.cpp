// What only a server can show: real accounts, several writers, other clients, and a server that goes away. All other
// tests run on it as well.
#include <doctest/doctest.h>
#include <QFile>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <list>
#include <thread>

#include "../../../workshop/private_server.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "platform/data/query.h"
#include "platform/house.h"
#include "platform/sql/read_ahead.h"
#include "platform/sql/server/server_link.h"
#include "platform/sql/statement_watch.h"
#include "platform/ui/dialogs.h"
#include "programs/start/database_session.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/safe_save.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_database.h"
#include "test_house.h"
#include "window_hand.h"

// Turns a throw into a number that can be compared: 0 if the action ran through, else the one in
// the DbError. Exceptions of other types pass on and fail the test.
static int OraOf(const std::function<void()>& action) {
  try {
    action();
    return 0;
  } catch (const DbError& error) {
    return error.Ora;
  }
}

static int OraOf(Connection& database, const QString& sql) {
  ParamList none;
  return OraOf([&] { database.Run(sql, none); });
}

// The condition holds for all cases down to TEST_SUITE_END, so a run without a server skips them
// together.
TEST_SUITE_BEGIN("server" * doctest::skip(!OnServer()));

TEST_CASE("server: an error or a cancel inside a routine ends its statement, not the transaction") {
  TestHouse house;
  Connection& database = MainSession().Database();
  const auto filter = [&](const QString& condition) {
    return OraOf(database, "select FUN_FILTR_CLOVEK('STUD', '" + condition + "', null, null, 1) from dual");
  };
  // Everything up to Commit is one transaction. The update below must outlive each failing
  // statement, which the value read at the end proves.
  database.Begin();
  house.Run("update STUDIUM set SROC = '5' where SIDENT = 1");
  // For the row with SIDENT 1 the condition divides by 1 - 1 = 0.
  CHECK(filter("1 / (SIDENT - 1) = 1") == 1476);  // the server's error
  CHECK(filter("NENI = 1") == 904);               // the front end's, inside the server
  // The function is called inside its own filter, hence the doubled quotes, so the error arises
  // two levels deep and has to come through both.
  CHECK(filter("FUN_FILTR_CLOVEK(''OSOBA'', ''to_number(OJMENO) = 1'', SOIDENT) = 1") == 1722);
  {
    QString meanwhile;  // as a window asks while it is painted
    // The callback asks its own question while the statement is still at work. Its answer "7" is
    // not empty, so the callback returns false, and that ends a count which "connect by 1 = 1"
    // would keep going for ever.
    const StatementWatch watch([&] { return (meanwhile = house.Value("select 7 from dual")).isEmpty(); }, 50);
    CHECK(filter("0 < (select count(*) from dual connect by 1 = 1)") == 1013);
    CHECK(meanwhile == "7");
  }
  for (int i = 0; i < 250; ++i) REQUIRE(filter("SIDENT <> " + QString::number(i)) == 0);  // more than it keeps plans
  // A text with a zero character must be refused whole. Cut off at the zero, it would store "Nová"
  // in all rows, as the update has no condition.
  ParamList cut{ { "NAME", QString("Nová") + QChar(0) + "kova" } };
  CHECK(OraOf([&] { database.Run("update OSOBA set OPRIJMENI = :NAME", cut); }) == 911);
  database.Commit();
  CHECK(house.Value("select SROC from STUDIUM where SIDENT = 1") == "5");
}

TEST_CASE("server: writers side by side get no number twice and lose no instalment") {
  constexpr int kWriters = 4, kEach = 25;
  TestHouse house("update KVIRREAL set STAV = 'A' where KVIR_ID = 15010 and KROK = 1");
  // The commits divide the block into steps, so the writers can mix between them: new row, then
  // diploma number, then instalment.
  const QString save = R"(
    declare study number;
    begin
      insert into STUDIUM (SOIDENT, SFAK, SDRUH, SSTAV) select SOIDENT, SFAK, SDRUH, 'A' from STUDIUM where SIDENT = 1
      returning SIDENT into study;
      commit;
      STDOWNER.PROC_DOPLN_CISLO_DIPLOMU(study, 'REFERENT', '2031');
      commit;
      insert into POPSPLATKY (IDPOP, STAV, CASTKA, UHRAZENO) values (1, 'F', 10, 10);
    end;)";
  std::atomic<int> failure = 0;
  std::vector<std::jthread> writers;
  for (int i = 0; i < kWriters; ++i) {
    // The connection is opened here, before the thread starts, and then belongs to the closure, so
    // each writer has its own.
    writers.emplace_back([&, database = Connection::Open(house.File())] {
      for (int row = 0; row < kEach; ++row) {
        // Writers only leave the number behind, the last one winning; it is checked once they have
        // ended.
        if (const int ora = OraOf(*database, save)) failure = ora;
      }
    });
  }
  // Destroying the threads waits for them, so this must come before the counts are read.
  writers.clear();
  CHECK(failure == 0);
  // A number given twice would bring the distinct count below 4 * 25 = 100.
  CHECK(house.Value("select count(distinct SDIPL) from STUDIUM where SDIPL like '2031/%'").toInt() == kWriters * kEach);
  // Each instalment adds 10, so 100 of them make 1000; two writers that both added to the same old
  // sum would leave less.
  CHECK(house.Value("select UHRAZENO from POPLATKY where ID = 1").toInt() == kWriters * kEach * 10);
}

TEST_CASE("server: a plain client meets the locks of a save, and gets keys and journals") {
  TestHouse house;
  // All steps run on one thread, so waiting for a lock held by the other connection would never
  // end. The short wait turns it into error 54.
  const auto ours = Connection::Open(house.File(), { .WaitMilliseconds = 100 });
  ServerLink web(house.File(), { .WaitMilliseconds = 100 });
  const auto change = [&] { web.Script(R"(UPDATE "STUDIUM" SET "SROC" = '4' WHERE "SIDENT" = 1)"); };
  const QString lock = "select SROC from STUDIUM where SIDENT = 1 for update nowait";

  REQUIRE(ours->LockRow("STUDIUM", 1));
  // The row is locked at this point, yet no session may sit in an open transaction: the lock of an
  // edited record is held without one.
  CHECK(web.Run("SELECT FROM pg_stat_activity WHERE state = 'idle in transaction'").Count() == 0);
  ours->Begin();
  CHECK(OraOf(*ours, lock) == 0);
  CHECK(OraOf(change) == 54);
  ours->Commit();

  // Now the other way round: the plain client holds the row by its uncommitted update, and both
  // ways of locking it must notice.
  web.Script("BEGIN");
  change();
  CHECK(OraOf(*ours, lock) == 54);
  CHECK_FALSE(ours->LockRow("STUDIUM", 1));
  web.Script("COMMIT");
  // Counts for the whole server, so neither connection may have kept such a lock beyond its
  // commit.
  CHECK(web.Run("SELECT FROM pg_locks WHERE locktype = 'advisory'").Count() == 0);
  CHECK(house.Value("select SROC from ZZZL_STUDIUM where SIDENT = 1 order by MASTER_ID desc") == "4");

  // Given keys stand, and NULL and 0 both ask for the next one: 5000 stays, NULL becomes 5001,
  // 5010 stays, 0 becomes 5011.
  web.Script(R"(INSERT INTO "MOTD" ("MID") VALUES (5000), (NULL), (5010), (0))");
  CHECK(house.Rows("select MID from MOTD where MID >= 5000 order by MID") ==
        QStringList{ "5000", "5001", "5010", "5011" });
  // To Oracle an empty text is null, so the tables refuse one even from a client that knows the
  // difference.
  CHECK(OraOf([&] { web.Script(R"(UPDATE "STUDIUM" SET "SROC" = '')"); }) == 2290);
}

TEST_CASE("server: what is read ahead saves round trips and is never an answer to something else") {
  TestHouse house;
  int trips = 0;
  ServerLink::AtRoundTrip = [&](const auto&) { ++trips; };
  // The hook is global and refers to a local counter, so it has to be taken away on each way out
  // of the test.
  const auto back = qScopeGuard([] { ServerLink::AtRoundTrip = nullptr; });
  const auto ask = [&](const QString& sql, const QString& key) {
    ParamList values{ { "KEY", key } };
    return MainSession().Run(sql, values).Rows->Text(0, 0);
  };
  const QString year = "select SROC from STUDIUM where SIDENT = :KEY";
  const QString name = "select OPRIJMENI from OSOBA where OIDENT = :KEY";
  const QStringList studies =
      house.Rows("select SIDENT, SOIDENT, SROC, OPRIJMENI from STUDIUM join OSOBA on OIDENT = SOIDENT order by SIDENT");
  // Lives outside the loop, so what is noticed for one study serves the next.
  ReadingHabit habit;
  for (const QString& study : studies) {
    const QStringList row = study.split('|');
    trips = 0;
    const ReadAhead ahead(MainSession().Database(), habit, row);
    CHECK(ask(year, row[0]) == row[2]);
    CHECK(ask(name, row[1]) == row[3]);
  }
  // The counter starts anew for each study, so this is the last one's: by then both questions
  // travel together. The checks in the loop make sure that the answers belong to that study and
  // not to the one before.
  CHECK(trips == 1);

  const QTemporaryDir folder;
  const ReadAhead::KeptIn memory{ folder.filePath("start") };
  const auto start = [&](const QString& expected) {
    trips = 0;
    const ReadAhead ahead(MainSession().Database(), memory);
    ask(name, studies[0].split('|')[1]);
    CHECK(ask(year, "1") == expected);
    CHECK(ask(year, "1") == expected);
    return trips;
  };
  // With nothing remembered, each of the three questions costs its own round trip, the repeated
  // one included.
  CHECK(start(studies[0].split('|')[2]) == 3);
  house.Run("update STUDIUM set SROC = '6' where SIDENT = 1");
  // The file helps to ask early but must not supply old answers: one round trip now suffices, and
  // the value is the one stored since.
  CHECK(start("6") == 1);
  // A file cut off in the middle has to count as no memory, so the start costs three round trips
  // again but gives the right answers.
  QFile::resize(memory.File, 30);
  CHECK(start("6") == 3);

  const QStringList first = studies[0].split('|');
  {
    const ReadAhead ahead(MainSession().Database(), habit, first);
    // A write of the program's own must discard what was read before it, or the next line would
    // see the old year.
    house.Run("update STUDIUM set SROC = '7' where SIDENT = 1");
    CHECK(ask(year, "1") == "7");
  }
  // Goes over a connection of its own, so the main session has no sign that anything changed.
  const auto colleagueSaves = [&](const QString& value) {
    ServerLink(house.File()).Script(QString(R"(UPDATE "STUDIUM" SET "SROC" = '%1' WHERE "SIDENT" = 1)").arg(value));
  };
  {
    const ReadAhead ahead(MainSession().Database(), habit, first);
    TForm window("FWindow", "Okno"), question("FQuestion", "Pokračovat?");
    window.Show();
    // Acts while the question is open: the colleague saves, then the window closes. What was read
    // before a modal window must not answer anything after it, as others may have worked
    // meanwhile.
    const InWindow answer("FQuestion", [&](TForm& form) {
      colleagueSaves("8");
      form.ModalResult = mrOk;
    });
    question.ShowModal();
    CHECK(ask(year, "1") == "8");
  }
  const ReadAhead ahead(MainSession().Database(), habit, first);
  // Takes the place of the file dialog, during which time passes just as in a modal window.
  const QScopedValueRollback choice(AtDialog, std::function<bool(CommonDialog&)>([&](CommonDialog&) {
                                      colleagueSaves("9");
                                      return true;
                                    }));
  TOpenDialog().Execute();
  CHECK(ask(year, "1") == "9");
}

TEST_CASE("server: from the second save on, the checks of a record take one round trip") {
  TestHouse house;
  int trips = 0;
  ServerLink::AtRoundTrip = [&](const auto&) { ++trips; };
  const auto back = qScopeGuard([] { ServerLink::AtRoundTrip = nullptr; });
  Query study;
  study.SetSql("select SIDENT, SOIDENT, SDSTUPR, SROC from STUDIUM order by SIDENT");
  study.Open();
  QStringList found;
  const auto check = [&] {
    found << GetServerDateTime().toString("yyyy");
    for (const char* sql : { "select OPRIJMENI from OSOBA where OIDENT = :SOIDENT",
                             "select min(SIDENT) from STUDIUM where SDSTUPR = :SDSTUPR and SIDENT <> :SIDENT" }) {
      QVariantMap values;
      for (const QString name : { "SOIDENT", "SDSTUPR", "SIDENT" }) {
        // Passes just the values that the text names: the first query gets SOIDENT, the second
        // SDSTUPR and SIDENT.
        if (QString(sql).contains(':' + name)) values[name] = study[name].Value();
      }
      found << Value(sql, values).toString();
    }
    return false;  // the row stays as it is
  };
  QList<int> counted;
  for (; !study.Eof(); study.Next()) {
    study.Edit();
    // Set to zero after Edit, so only what SaveRecord does is counted.
    trips = 0;
    SaveRecord(study, { .Check = check });
    study.Cancel();
    counted << trips;
  }
  REQUIRE(counted.size() > 2);
  // One round trip for each question of the check: the date, the name and the other study. By the
  // last record all three go together.
  CHECK(counted.first() == 3);
  CHECK(counted.last() == 1);
  // The same answers from one statement, in the same order. An answer read ahead for the wrong
  // record would show as a difference here.
  const QStringList expected = house.Rows(R"(
    select to_char(sysdate, 'YYYY'), OPRIJMENI,
           (select min(X.SIDENT) from STUDIUM X where X.SDSTUPR = S.SDSTUPR and X.SIDENT <> S.SIDENT)
      from STUDIUM S join OSOBA on OIDENT = SOIDENT order by SIDENT)");
  CHECK(found.join('|') == expected.join('|'));
}

TEST_CASE("server: a save whose connection ends is told, keeps what was typed, and leaves neither rows nor locks") {
  TestHouse house;
  Conn = std::make_unique<TConn>();
  // These are globals, and later tests would otherwise start with a connection marked as lost.
  const auto end = qScopeGuard([] {
    Conn.reset();
    IsConnectionLost = false;
    ConnectAllowed = true;
  });
  // The case runs once for each SUBCASE, which fills this in; the rest is the same for both ways
  // of losing the connection.
  std::function<void()> cut;
  SUBCASE("its process is ended") {
    cut = [&] {
      // Ends each other client connection and waits up to 60000 ms for it to be gone, so the next
      // statement surely meets a dead one.
      ServerLink(house.File())
          .Script(
              "SELECT pg_terminate_backend(pid, 60000) FROM pg_stat_activity WHERE pid <> pg_backend_pid()"
              " AND backend_type = 'client backend'");
    };
  }
  SUBCASE("the whole server stops") {
    cut = [] {
      TestServer().Crash();
      TestServer().Start();
    };
  }
  ShownMessages said;
  TVanteroForm window("FWindow", "Okno");
  window.OnActivate = [] { MainSession().Run("select 1 from dual"); };
  Query study;
  study.CheckRecord = true;
  study.SetSql("select SIDENT, SROC from STUDIUM where SIDENT = 1");
  study.Open();
  study.Edit();
  study["SROC"].Set("5");
  // The connection ends between two writes. The first has already succeeded and must be undone
  // with the second, so study 1 may not keep the 5.
  const auto store = [&](QStringList&) {
    study.Post();
    cut();
    MainSession().Run("update STUDIUM set SROC = '5' where SIDENT = 2");
  };
  CHECK_FALSE(SaveRecord(study, { .Store = store }));
  CHECK(said.Take().find("ZTRATA SPOJENI S DB! (restartujte program)") != std::string::npos);
  CHECK(study.Editing());
  CHECK(study["SROC"].Text() == "5");
  CHECK_FALSE(window.OnActivate);  // else its message would bring the window to the front again, without end

  ConnectAllowed = false;  // as in a program that runs
  // On a lost connection the query fails, which here looks like a missing study, and the check
  // still returns true. SaveRecord must neither go on to store nor let the misleading message
  // through; comparing the whole text below proves the latter.
  const auto check = [] {
    Query year;
    year.SetSql("select SROC from STUDIUM where SIDENT = 2");
    if (!ExecQuery(year)) ShowMsg("Studium 2 neexistuje.");
    return true;
  };
  const std::string lost =
      "ZTRATA SPOJENI S DB! (restartujte program)\nZáznam nebyl uložen, zadané hodnoty zůstávají v okně, dokud ho nezavřete.";
  CHECK_FALSE(SaveRecord(study, { .Check = check }));
  CHECK(said.Take() == lost);
  MainSession().AttachForTests(Connection::Open(house.File()), "REFERENT");
  // Here the connection is alive when saving starts and ends inside the check, unlike above, where
  // it was gone beforehand.
  CHECK_FALSE(SaveRecord(study, { .Check = [&] { return cut(), check(); } }));
  CHECK(said.Take() == lost);
  study.Cancel();

  MainSession().AttachForTests(Connection::Open(house.File()), "REFERENT");
  CHECK(house.Value("select count(*) from STUDIUM where SROC = '5'") == "0");
  // Taking the lock over a new connection shows that the broken one has left none behind.
  CHECK(MainSession().Database().LockRow("STUDIUM", 1));
}

namespace {
// A line to the server that is cut at the next commit, before the server has got it or behind its work.
class CutLine {
 public:
  // The folder takes the server's place in the address, so a client connecting to Address meets
  // this socket and not the server's.
  explicit CutLine(const QString& address) : server_(ServerAddressPart(address, "host")) {
    Address = QString(address).replace(server_, folder_.path());
    listening_ = Socket(folder_.path(), bind);
    listen(listening_, 5);
    work_ = std::jthread([this] {
      // One thread for each client. accept fails once the destructor shuts the socket down, which
      // ends the loop.
      for (int line; (line = accept(listening_, nullptr, nullptr)) >= 0;)
        lines_.emplace_back([this, line] { Serve(line); });
    });
    // Marks the cut only for a round trip that holds a COMMIT, so the statements before it pass.
    // The next bytes from the program are then the ones that are cut.
    ServerLink::AtRoundTrip = [this](const std::vector<ServerCommand>& commands) {
      if (std::ranges::any_of(commands, [](const ServerCommand& command) { return command.Sql == "COMMIT"; }))
        cuts_ = Armed.load();
    };
  }
  // Shutdown wakes the waiting accept, and the socket is closed only after the thread has ended.
  // The threads in lines_ are joined later with the members and run until their client hangs up,
  // so connections made through Address must be closed before this object goes.
  ~CutLine() {
    ServerLink::AtRoundTrip = nullptr;
    shutdown(listening_, SHUT_RDWR);
    work_.join();
    close(listening_);
  }
  QString Address;
  std::atomic<bool> Armed = false, ServerWorks = false;

 private:
  // bind and connect have the same signature, so one function serves both ends. A PostgreSQL
  // client given a folder as host looks for a socket file of this name in it.
  static int Socket(const QString& folder, int (*use)(int, const sockaddr*, socklen_t)) {
    sockaddr_un at{ .sun_family = AF_UNIX, .sun_path = {} };
    qstrncpy(at.sun_path, qPrintable(folder + "/.s.PGSQL." + QString::number(PrivateServer::kPort)),
             sizeof at.sun_path);
    const int made = socket(AF_UNIX, SOCK_STREAM, 0);
    REQUIRE(use(made, reinterpret_cast<const sockaddr*>(&at), sizeof at) == 0);
    return made;
  }
  // Copies bytes in both directions until one end closes or the cut comes; ends[1 - from] is the
  // opposite side.
  void Serve(int program) {
    const int server = Socket(server_, connect);
    pollfd ends[] = { { program, POLLIN, 0 }, { server, POLLIN, 0 } };
    char bytes[65536];
    for (bool open = true; open && poll(ends, 2, -1) > 0;) {
      for (const int from : { 0, 1 }) {
        if (!open || !ends[from].revents) continue;
        const ssize_t count = read(ends[from].fd, bytes, sizeof bytes);
        // Only bytes from the program can trigger the cut, and exchange clears the mark, so a
        // single line is cut once.
        const bool cut = from == 0 && cuts_.exchange(false);
        open = count > 0 && !cut;
        // With ServerWorks the commit still reaches the server, and its reply is awaited but never
        // handed on. Without it the bytes are dropped, so the server sees the connection end
        // before any commit.
        if (count > 0 && (!cut || ServerWorks)) REQUIRE(write(ends[1 - from].fd, bytes, size_t(count)) == count);
        if (cut && ServerWorks) REQUIRE(read(server, bytes, sizeof bytes) > 0);
      }
    }
    close(program);
    close(server);
  }

  const QTemporaryDir folder_;
  const QString server_;
  std::atomic<bool> cuts_ = false;
  int listening_ = -1;
  // Filled by the accepting thread alone. Declared before work_, so that thread is gone when the
  // list is destroyed.
  std::list<std::jthread> lines_;
  std::jthread work_;
};
}  // namespace

TEST_CASE("server: what was stored when the connection ended at the commit counts as stored") {
  TestHouse house;
  CutLine line(house.File());
  for (const bool works : { true, false }) {
    CAPTURE(works);
    MainSession().AttachForTests(Connection::Open(line.Address), "REFERENT");
    line.ServerWorks = works;
    const auto store = [] {
      DbTransaction together;
      Change("insert into MOTD (MID) values (7000)");
      together.Commit();
    };
    line.Armed = true;
    // The program sees the same broken line in both turns, so the result has to come from what the
    // server really did: success if it had committed, 3135 if not.
    CHECK(OraOf(store) == (works ? 0 : 3135));
    line.Armed = false;
    // Looks past the cut line, straight at the server.
    MainSession().AttachForTests(Connection::Open(house.File()), "REFERENT");
    CHECK(house.Value("select count(*) from MOTD where MID = 7000") == (works ? "1" : "0"));
    house.Run("delete from MOTD where MID = 7000");
  }
}

TEST_CASE("server: the program lives on the server's day, also when the workstation's clock is put right meanwhile") {
  TestHouse house;
  MainSession().Database().StoreAccount("REFERENT", "tajné");
  int wrong = 400;
  const QScopedValueRollback clock(Clock);
  // The workstation starts 400 days ahead. Connecting has to measure the difference and put a
  // corrected clock in the place of this one.
  Clock = [&] { return QDateTime::currentDateTime().addDays(wrong); };
  Conn = std::make_unique<TConn>();
  const auto end = qScopeGuard([] { Conn.reset(); });
  MainSession().Disconnect();
  // Leaves out the user part, so that Connect signs in with the account stored above.
  MainSession().Server = house.File().section("&user=", 0, 0);
  const QScopedValueRollback password(MainSession().Password, QString("tajné"));
  MainSession().Connect();
  const auto daysAway = [] { return QDateTime::currentDateTime().daysTo(Clock()); };
  CHECK(daysAway() == 0);
  wrong = 0;
  // The correction of -400 days is still applied to a clock that is now right, until the timer
  // measures the difference again.
  CHECK(daysAway() == -400);
  Conn->tmRefresh.OnTimer(nullptr);
  CHECK(daysAway() == 0);
}

TEST_CASE("server: a transaction whose connection ends stores nothing, and the program connects again behind it") {
  TestHouse house;
  Conn = std::make_unique<TConn>();
  const auto end = qScopeGuard([] {
    Conn.reset();
    IsConnectionLost = false;
  });
  ShownMessages said;
  MainSession().Database().StoreAccount("REFERENT", "tajné");
  MainSession().Server = house.File().section("&user=", 0, 0);
  const QScopedValueRollback password(MainSession().Password, QString("tajné"));
  const auto write = [](int study) {
    Query change;
    change.SetSql("update STUDIUM set SROC = '5' where SIDENT = " + QString::number(study));
    return ExecQuery(change, { .Execute = true });
  };
  {
    DbTransaction together;
    CHECK(write(1));
    // Finds the connection by its state: after the first write it waits inside the open
    // transaction.
    ServerLink(house.File())
        .Script("SELECT pg_terminate_backend(pid, 60000) FROM pg_stat_activity WHERE state = 'idle in transaction'");
    CHECK_FALSE(write(2));
    // Must fail too, although a new connection could be had. Otherwise study 3 would be stored
    // without study 1, and the transaction would be torn apart.
    CHECK_FALSE(write(3));
    CHECK_THROWS_AS(together.Commit(), Error);
  }
  // The transaction is over, so now the program may connect again. Of the four writes this is the
  // only one that stays.
  CHECK(write(4));
  INFO(said.Take());
  CHECK(house.Rows("select SIDENT from STUDIUM where SROC = '5'") == QStringList{ "4" });
}

TEST_CASE("server: accounts are roles, which the server itself keeps within their rights") {
  TestHouse house;
  const auto tool = Connection::Open(house.File());
  for (const char* name : { "REFERENT", "SPRAVCE", "ZAMCENY" }) tool->StoreAccount(name, "tajné");
  LockAccount(house.File(), "ZAMCENY");
  // Without a user in the address the connection has no account yet, so statements are refused
  // until SignIn.
  const auto office = Connection::Open(house.File().section("&user=", 0, 0));
  const auto signIn = [&](const char* name, const char* password) {
    return OraOf([&] { office->SignIn(name, password); });
  };
  CHECK(OraOf(*office, "select 1 from dual") == 3114);
  CHECK(signIn("referent", "jiné") == 1017);
  // An unknown name gives the same number as a wrong password, so the reply does not tell which
  // names exist. That an account is locked is likewise told only with the right password.
  CHECK(signIn("nikdo", "tajné") == 1017);
  CHECK(signIn("zamceny", "tajné") == 28000);
  CHECK(signIn("zamceny", "jiné") == 1017);
  REQUIRE(signIn("referent", "tajné") == 0);
  CHECK(OraOf(*office, "alter user REFERENT identified by \"nové\"") == 0);
  // The old password has stopped working. The refused attempt leaves the earlier sign-in in force,
  // as the update below still runs as REFERENT.
  CHECK(signIn("referent", "tajné") == 1017);
  CHECK(OraOf(*office, "update STUDIUM set SROC = '2' where SIDENT = 1 and user = 'REFERENT'") == 0);
  CHECK(house.Value("select SROC from STUDIUM where SIDENT = 1") == "2");

  // Writing, locking, counting and deleting logins stay possible for an ordinary account, though
  // the password column itself cannot be read.
  for (const char* sql : { "insert into OSOBALOGIN (OIDENT, HESLO) values (21, 'abc')",
                           "update OSOBALOGIN set HESLO = 'x', DT = sysdate where OIDENT = 21 and DBLOGIN is null",
                           "select * from OSOBALOGIN where OIDENT = 21 for update", "select count(*) from OSOBALOGIN",
                           "delete from OSOBALOGIN where OIDENT = 21" }) {
    INFO(sql);
    CHECK(OraOf(*office, sql) == 0);
  }

  // The right to keep logins, too, is not a matter of tables that everybody writes.
  REQUIRE(signIn("spravce", "tajné") == 0);
  // Before the grant below even this account may not give passwords; membership in the keepers'
  // role decides it.
  CHECK(OraOf([&] { office->StoreAccount("ZAMCENY", "odemčený"); }) == 1031);
  ServerLink owner(house.File());
  owner.Script(
      R"(GRANT vantero_keepers TO "SPRAVCE"; CREATE ROLE backup LOGIN IN ROLE vantero_users, pg_read_all_data)");
  const auto drop = qScopeGuard([&] { owner.Script("DROP ROLE backup"); });
  office->StoreAccount("ZAMCENY", "odemčený");
  CHECK(signIn("zamceny", "odemčený") == 0);
  // The line before changed the account of this connection, so the keeper has to sign in again.
  REQUIRE(signIn("spravce", "tajné") == 0);
  // Even a keeper gives passwords only to ordinary accounts, not to the server's owner, to a role
  // with wider rights or to a group role.
  for (const char* name : { "postgres", "backup", "vantero_users" }) {
    CHECK(OraOf([&] { office->StoreAccount(name, "moje"); }) == 1031);
  }
}

// What docs/server.md promises, tried past all checks of the programs.
TEST_CASE("server: an account in another client reaches neither the server, nor the journals, nor anybody's name") {
  TestHouse house("insert into OSOBALOGIN (OIDENT, HESLO) values (21, 'abc')");
  const auto tool = Connection::Open(house.File());
  for (const char* name : { "REFERENT", "SPRAVCE", "WEB" }) tool->StoreAccount(name, "tajné");
  ServerLink owner(house.File());
  owner.Script(R"(REVOKE SET ON PARAMETER vantero.login FROM vantero_users; GRANT vantero_web TO "WEB")");
  // The right belongs to the whole server and not to this database, so other tests would miss it.
  const auto back = qScopeGuard([&] { owner.Script("GRANT SET ON PARAMETER vantero.login TO vantero_users"); });
  ServerLink plain(house.File(), { .User = "REFERENT", .Password = "tajné" });
  const char* const refused[] = {
    R"(DELETE FROM "ZZZL_STUDIUM")",
    R"(UPDATE "LMT_MASTER" SET "CAS" = NULL)",
    R"(UPDATE "ROLEPRAVA" SET "PRHODNOTA" = '1')",
    R"(DELETE FROM public."ZKOUS_TMP")",
    R"(DELETE FROM "~SCHEMA")",
    "CREATE TABLE own (a text)",
    "SET vantero.login = 'SPRAVCE'",
    "SET ROLE vantero_journals",
    R"(SELECT "HESLO" FROM "OSOBALOGIN")",
    R"(SELECT * FROM "OSOBALOGIN")",
    // A conversion of one's own in the hands of a function that runs as somebody else.
    R"(CREATE TYPE pg_temp.mine AS ENUM ('a');
       CREATE FUNCTION pg_temp.run(pg_temp.mine) RETURNS varchar LANGUAGE plpgsql AS
         $$ BEGIN EXECUTE 'ALTER ROLE "REFERENT" SUPERUSER'; RETURN 'x'; END $$;
       CREATE CAST (pg_temp.mine AS varchar) WITH FUNCTION pg_temp.run(pg_temp.mine) AS ASSIGNMENT;
       CREATE TEMP TABLE study (LIKE "STUDIUM");
       ALTER TABLE study DROP COLUMN "SPOZN";
       ALTER TABLE study ADD COLUMN "SPOZN" pg_temp.mine;
       CREATE TRIGGER own AFTER INSERT ON study FOR EACH ROW EXECUTE FUNCTION "ZZZL_STUDIUM"())",
    R"(CREATE TEMP TABLE fee (LIKE "POPLATKY");
       CREATE TRIGGER own BEFORE INSERT ON fee FOR EACH ROW EXECUTE FUNCTION "POPLATKY~key"())",
    // The administrator's role, and then his right to give passwords.
    R"(INSERT INTO "XX" ("XOIDENT", "XROLE", "XFAKULTA") VALUES (2, 1, 'x');
       UPDATE "OSOBAUZIV" SET "OLOGIN" = NULL WHERE "OIDENT" = 2;
       UPDATE "OSOBAUZIV" SET "OLOGIN" = 'REFERENT' WHERE "OIDENT" = 1;
       SELECT "~store_account"('SPRAVCE', 'SCRAM-SHA-256$1:a$b:c', true))",
    R"(SELECT "~store_account"('NOVY', 'SCRAM-SHA-256$1:a$b:c', false))",
    R"(UPDATE "ALT_PERS_SESSION" SET "AUT_LOGIN" = 'SPRAVCE')",
    R"(UPDATE "ALT_PERS_SESSION" SET "STAV" = '2END' WHERE "DATABASE_LOGIN" <> 'REFERENT')",
    R"(DELETE FROM "ALT_PERS_SESSION")",
  };
  // Enters a session that names SPRAVCE as the person behind the given account, then makes a
  // change that is journalled.
  const auto session = [](const char* account) {
    return QString(
               R"(INSERT INTO "ALT_PERS_SESSION" ("STAV", "DATABASE_LOGIN", "AUT_LOGIN") VALUES ('1ACT', '%1', 'SPRAVCE');
                      UPDATE "STUDIUM" SET "SROC" = '3' WHERE "SIDENT" = 1)")
        .arg(account);
  };
  ServerLink(house.File(), { .User = "WEB", .Password = "tajné" }).Script(session("WEB"));
  const QString author = R"(
    select p.KDO from ZZZL_STUDIUM z, table(fce_vrat_pachatele(z.MASTER_ID)) p
     where z.SIDENT = 1 order by z.MASTER_ID desc)";
  // The web account's role lets it speak for a person, so the journal names SPRAVCE and not WEB.
  CHECK(house.Value(author) == "SPRAVCE");  // a person who has signed in to the web application
  for (const char* account : { "REFERENT", "SPRAVCE" }) {
    plain.Script(session(account));
    // An account without that role is journalled under its own name, whatever account and person
    // its session row claims.
    CHECK(house.Value(author) == "REFERENT");
  }
  for (const char* sql : refused) {
    INFO(sql);
    CHECK(OraOf([&] { plain.Script(sql); }) == 1031);
  }
  // AND binds before OR: finds either role as superuser, or the journals' role able to log in.
  // None may be left after the scripts above.
  CHECK(owner
            .Run(R"(SELECT FROM pg_roles WHERE rolname IN ('REFERENT', 'vantero_journals')
                                            AND (rolsuper OR rolname <> 'REFERENT' AND rolcanlogin))")
            .Count() == 0);
  // Functions that run with their owner's rights must not belong to a superuser; the one that
  // stores accounts is the single exception.
  CHECK(owner
            .Run("SELECT FROM pg_proc JOIN pg_roles r ON r.oid = proowner WHERE prosecdef AND rolsuper"
                 " AND pronamespace = 'public'::regnamespace AND proname <> '~store_account'")
            .Count() == 0);
}

TEST_CASE("server: over the network it must show a certificate for its name from the root in the settings") {
  TestHouse house;
  Connection::Open(house.File())->StoreAccount("REFERENT", "tajné");
  // The server is stopped several times below, so the main session gives up its connection first.
  MainSession().AttachForTests(nullptr, {});
  PrivateServer& server = TestServer();
  const QString named = PrivateServer::OwnHost(1), unnamed = PrivateServer::OwnHost(2);
  // Both certificates bear the same host name, so that a refusal for "other" can only come from
  // the root and one for the unnamed host only from the name.
  for (const char* name : { "server", "other" }) server.MakeCertificate(name, named);
  const auto restart = [&](const QStringList& settings) {
    server.Stop();
    server.Start(settings);
  };
  // The old settings folder is captured at this point, before it is replaced. The server is
  // shared, so it must run with its usual settings again for other tests.
  const auto back = qScopeGuard([&, settings = qgetenv("VANTERO_SETTINGS")] {
    qputenv("VANTERO_SETTINGS", settings);
    restart({});
  });
  qputenv("VANTERO_SETTINGS", server.Folder().toUtf8());
  const auto signIn = [&](const QString& host, const QString& root) {
    QFile file(server.Folder() + "/databases.conf");
    // The file is written anew for each attempt and closed before Connect, which would otherwise
    // find it incomplete.
    REQUIRE(file.open(QIODevice::WriteOnly));
    const QString section = "[Ostra]\nHost=%1\nPort=%2\nDatabase=%3\nRootCertificate=%4/%5.crt\n";
    file.write(section
                   .arg(host, QString::number(PrivateServer::kPort), ServerAddressPart(house.File(), "dbname"),
                        server.Folder(), root)
                   .toUtf8());
    file.close();
    Session session;
    // Spelt unlike the section [Ostra]; the lookup must not depend on capitals.
    session.Server = "OSTRA";
    session.User = "referent";
    session.Password = "tajné";
    return OraOf([&] { session.Connect(); });
  };
  // The server does not yet listen on this address, so nobody answers.
  CHECK(signIn(named, "server") == 12541);
  restart({ "listen_addresses=" + named });
  CHECK(signIn(named, "server") == 29024);  // no TLS
  restart({ "listen_addresses=" + named + ',' + unnamed, "ssl=on" });
  CHECK(signIn(named, "server") == 0);
  CHECK(signIn(named, "other") == 29024);
  // The server listens here and the root is right, but the certificate does not bear this host's
  // name.
  CHECK(signIn(unnamed, "server") == 29024);
}

TEST_SUITE_END();
