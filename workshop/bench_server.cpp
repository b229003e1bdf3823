// ./dev bench --server [--studies N] [--trace]: the server against the file on the same demonstration data, the round
// trips of an office's usual steps (--trace lists them), and many sessions at once on a server that crashes meanwhile.
#include <QCoreApplication>
#include <QRandomGenerator>
#include <QThread>

#include <thread>

#include "database/demo/demo_database.h"
#include "database/server/server_database.h"
#include "domain/filters/filter_slots.h"
#include "platform/sql/server/server_link.h"
#include "platform/ui/screen.h"
#include "programs/start/database_session.h"
#include "programs/start/login_window.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/start_reading.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "workshop/bench.h"
#include "workshop/private_server.h"
#include "workshop/tools.h"

namespace {

// Step multiplies this by the number of round trips instead of sleeping, so a slow line costs the
// benchmark no time.
constexpr double kDelay = 20;  // milliseconds for each round trip, as between two towns

// What the steps share. The server is held by reference and must outlive this; its settings are
// kept because ManySessions starts it again with them after the crash.
struct Office {
  PrivateServer& Server;
  QStringList Settings;  // that the server was started with
  QString File, Address;
  bool Trace = false;
  bool Good = true;

  // A value equal to its bound passes, so a bound of 0 demands exactly none. One miss keeps Good
  // false for the rest of the run, which goes on measuring and ends with exit code 1.
  void Report(const QString& what, double value, double bound, const QString& more) {
    Good = Good && value <= bound;
    std::printf("%-50s %9.2f, at most %7.2f  %-4s %s\n", qPrintable(what), value, bound, value <= bound ? "ok" : "over",
                qPrintable(more));
    std::fflush(stdout);
  }
};

// The delay is added by calculation: the program waits for each round trip.
void Step(Office& office, const QString& what, double bound, int times, const std::function<void()>& action) {
  int trips = 0;
  // The hook refers to local variables of this call, so it has to be taken off before they go out
  // of scope.
  ServerLink::AtRoundTrip = [&](const std::vector<ServerCommand>& commands) {
    ++trips;
    // A round trip can carry several commands; the trace shows their number and the end of the
    // longest one.
    const auto longest =
        std::ranges::max_element(commands, {}, [](const ServerCommand& one) { return one.Sql.size(); });
    if (office.Trace) std::printf("  %3zu  %s\n", commands.size(), longest->Sql.simplified().right(200).constData());
  };
  const double time = Milliseconds([&] {
    for (int i = 0; i < times; ++i) {
      action();
      // Work that the action has left in the message queue belongs to the step, with its time and
      // its round trips.
      ProcessMessages();
    }
  });
  ServerLink::AtRoundTrip = nullptr;
  // For example, 20 repetitions with 40 round trips and 200 ms of work give (200 + 40 * 20) / 20 /
  // 1000 = 0.05 s for one.
  office.Report(what + " with 20 ms of delay, s", (time + trips * kDelay) / times / 1000, bound,
                QString("%1 round trips, %2 ms without delay").arg(double(trips) / times).arg(time / times, 0, 'f', 0));
}

// Logs in through the real dialog, with hooks in place of the user. Both hooks stay set
// afterwards, so messages and modal windows of the later steps are cancelled too instead of
// waiting for somebody.
void SignIn(const QString& address) {
  MainSession().Server = address;
  IsRestrictedMode = false;
  AtMessage = [](TForm& window, const QString& text) {
    std::fprintf(stderr, "message: %s\n", qPrintable(text));
    window.ModalResult = mrCancel;
  };
  Conn = std::make_unique<TConn>();
  AtModal = [](TForm& form) {
    TFLogin& login = TFLogin::The();
    if (&form != &login) return void(form.ModalResult = mrCancel);
    login.Elogin.SetText("referent");
    login.EHeslo.SetText("referent");
    login.BOKHeslo.Click();
    // The role is confirmed only if the password has not closed the window already. If that does
    // not close it either, it is cancelled, so that a refused login ends in an error and not in
    // endless waiting.
    if (!login.ModalResult) login.BOKRole.Click();
    if (!login.ModalResult) login.Bcancel.Click();
  };
  if (!LoginDialog()) throw Error("the login failed");
}

// Writes a mark behind the note about a study that passes the checks; the next time it takes the mark away again.
void SaveNote() {
  // A study that already qualifies stays the current one; the list moves on only from others.
  TFStudent& f = *FStudent;
  while (f.QStudVyber["SSTAV"].Text() != "S" || f.QStud1["SFINANCE"].Text() != "1") f.QStudVyber.Next();
  f.MStEdit.Click();
  QString note = f.QStud1["SPOZN"].Text();
  // Every call thus has a real change to save, and the note does not grow. The cast gives both
  // branches the type void, as chop returns nothing.
  note.endsWith('*') ? note.chop(1) : void(note += '*');
  f.QStud1["SPOZN"].Set(note);
  f.BStudPostRefresh.Click();
  if (f.Editing()) throw Error("the study was not saved");
}

void UsualSteps(Office& office) {
  const auto start = [&] {
    SignIn(office.Address);
    MakeStudentWindow();
    FStudent->Show();
    ProcessMessages();
    EndStartReading();
  };
  Step(office, "a user's very first start", 5, 1, start);
  // The second start has to build the window, the caches and the connection anew, or it would
  // measure less than a login. The global pointer is emptied before the window is destroyed.
  delete std::exchange(FStudent, nullptr);
  FreeSessionCaches();
  Conn.reset();
  Step(office, "from the login to the list", 2, 1, start);
  // At 20 ms for a round trip, a tenth of a second leaves room for fewer than five of them on
  // average.
  Step(office, "the next study", 0.1, 20, [] { FStudent->QStudVyber.Next(); });
  // Done once outside the measurement, so that the search for a suitable study does not count in
  // the average.
  SaveNote();
  Step(office, "a study edited and saved", 1, 5, SaveNote);
}

void WholeList(Office& office) {
  // Without the filter of the rights and that of the user the list holds all studies. The window
  // then supplies the statement, and the same text runs on the server and on the file.
  CurrentRights.UFiltr[CurrentAgendaTable].clear();
  CurrentFilters[CurrentAgendaTable].AktualniSQLFiltr.clear();
  SetOpenQStudVyber();
  const QString sql = FStudent->QStudVyber.SqlText();
  const auto file = Connection::Open(office.File);
  ParamList none;
  std::shared_ptr<RowSet> ours, theirs;
  double onServer = 1e9, inFile = 1e9;
  for (int i = 0; i < 7; ++i) {  // the best of several: other programs run, too
    onServer = std::min(onServer, Milliseconds([&] { ours = MainSession().Run(sql).Rows; }));
    inFile = std::min(inFile, Milliseconds([&] { theirs = file->Run(sql, none).Rows; }));
  }
  // Rows that only one side has count once each, whatever their width; the common rows are
  // compared cell by cell. They are paired by position, so a different order counts as a
  // difference too.
  int different = std::abs(ours->Count() - theirs->Count());
  for (int row = 0; row < std::min(ours->Count(), theirs->Count()); ++row) {
    for (int i = 0; i < int(ours->Columns.size()); ++i) different += ours->Cell(row, i) != theirs->Cell(row, i);
  }
  office.Report("the whole list, times the file's", onServer / inFile, 1.5,
                QString("%1 studies, %2 ms against %3 ms").arg(ours->Count()).arg(int(onServer)).arg(int(inFile)));
  office.Report("cells that differ from the file's", different, 0, {});
}

// One save: a counter of the study is read under its lock and raised, and a notice with the next number is added.
void ListEditAndSave(Connection& database) {
  // The upper end is exclusive: studies 1 to 40, the same that ManySessions resets and sums. With
  // 50 sessions on 40 studies, some must meet on the same row.
  ParamList values{ { "ID", QRandomGenerator::global()->bounded(1, 41) } };
  database.Run("select SIDENT, SPRIJMENI, SJMENO, SSTAV from STUD where SIDENT between :ID and :ID + 200", values);
  database.Begin();
  // The row stays locked until the commit. Without that, two sessions could both read 7 and both
  // write 8, and one save would be lost.
  const auto row = database.Run("select SDNYPOMAXDOBA from STUDIUM where SIDENT = :ID for update", values).Rows;
  values["COUNT"].Value = row->Value(0, 0).toInt() + 1;
  database.Run("update STUDIUM set SDNYPOMAXDOBA = :COUNT where SIDENT = :ID", values);
  // This mode excludes itself, so one session at a time finds the highest number and adds the
  // next. It comes after the row's lock in every session: whoever holds the table waits for no
  // row, and no deadlock arises.
  database.Run("lock table WLOG in share row exclusive mode", values);
  database.Run("insert into WLOG (LGSIDENT, LGLINE) select :ID, nvl(max(LGLINE), 0) + 1 from WLOG", values);
  database.Commit();
}

void ManySessions(Office& office) {
  constexpr int kSessions = 50, kSeconds = 30;
  ParamList none;
  const auto tool = [&] { return Connection::Open(office.Server.Address("office")); };
  // Counters and notices both start from nothing, so that afterwards the sum of the counters must
  // equal the number of notices.
  tool()->Run("begin update STUDIUM set SDNYPOMAXDOBA = 0 where SIDENT <= 40; delete from WLOG; end;", none);
  std::atomic<int> saved = 0, cut = 0, others = 0;
  std::vector<std::jthread> sessions;
  for (int i = 0; i < kSessions; ++i) {
    sessions.emplace_back([&](const std::stop_token& stop) {
      while (!stop.stop_requested()) {
        // Failures before the sign-in is complete, as while the server is down, are not counted;
        // the session just tries again.
        bool working = false;
        try {
          const auto database = Connection::Open(office.Address);
          database->SignIn("REFERENT", DeriveDbPassword("referent"));
          // The count rises only after the commit has returned, so it holds the saves that the
          // server has confirmed. An exception skips it and leads to a new connection.
          for (working = true; !stop.stop_requested(); ++saved) ListEditAndSave(*database);
        } catch (const DbError& error) {
          if (working && error.Kind != DbErrorKind::ConnectionLost) std::fprintf(stderr, "%s\n", error.what());
          if (working) ++(error.Kind == DbErrorKind::ConnectionLost ? cut : others);
          QThread::msleep(200);
        }
      }
    });
  }
  QThread::sleep(kSeconds / 2);
  office.Server.Crash();
  office.Server.Start(office.Settings);
  QThread::sleep(kSeconds / 2);
  for (std::jthread& session : sessions) session.request_stop();
  // Destroying the threads joins them, so the last saves are finished before anything is counted.
  sessions.clear();
  const auto found = tool()
                         ->Run(R"(
    select count(*), count(distinct LGLINE), (select sum(SDNYPOMAXDOBA) from STUDIUM where SIDENT <= 40)
      from WLOG)",
                               none)
                         .Rows;
  const int stored = found->Value(0, 0).toInt();
  // More may be stored than was reported, when a commit succeeded but its answer was cut off by
  // the crash. So 1000 reported and 1003 stored gives 0, while 998 stored gives 2.
  office.Report("50 sessions: saves reported but not there", std::max(0, saved - stored), 0,
                QString("%1 saves, %2 sessions were told of the crash").arg(stored).arg(cut.load()));
  // A save raises one counter by one and adds one notice, in one transaction; any difference means
  // that one of the two is missing.
  office.Report("  lost updates and half saves", std::abs(stored - found->Value(0, 2).toInt()), 0, {});
  office.Report("  numbers given twice", stored - found->Value(0, 1).toInt(), 0, {});
  office.Report("  deadlocks and other errors", others, 0, {});
}

}  // namespace

// Makes the data in a file, copies it to the server and takes the measurements in a fixed order.
// WholeList needs the login and the window that UsualSteps leaves behind. ManySessions comes last,
// since it changes the data and crashes the server; the program's own connection is closed before
// it.
int ServerBenchmarks(const QStringList& arguments) {
  const QString folder = qEnvironmentVariable("VANTERO_TEST_SERVER");
  if (folder.isEmpty()) throw Error("run it by ./dev bench --server");
  qputenv("VANTERO_SETTINGS", folder.toUtf8());
  qputenv("TEMP", folder.toUtf8());
  const qsizetype studies = arguments.indexOf("--studies");
  const QString file = folder + "/office.db", host = PrivateServer::OwnHost(1);
  MakeDemoDatabase(file, { .Studies = studies < 0 ? 100'000 : arguments.value(studies + 1).toInt() });

  PrivateServer server(folder + "/server");
  const QString certificate = server.MakeCertificate("server", host);
  Office office{
    .Server = server,
    .Settings = { "listen_addresses=" + host, "ssl=on", "shared_buffers=1GB", "work_mem=64MB", "autovacuum=on" },
    .File = file,
    .Address = QString("postgresql://%1:%2/office?sslrootcert=%3").arg(host).arg(PrivateServer::kPort).arg(certificate),
    .Trace = arguments.contains("--trace")
  };
  server.Stop();
  server.Start(office.Settings);
  const double copying = Milliseconds([&] {
    CopyToServer(file, { server.Address("office"), PrivateServer::Extension() });
  });
  std::printf("the copy took %.1f s\n", copying / 1000);
  // The password is stored in its derived form, which ManySessions signs in with directly; SignIn
  // types the plain one.
  Connection::Open(server.Address("office"))->StoreAccount("REFERENT", DeriveDbPassword("referent"));

  ChooseVariant(RunningProgram = 'S');
  QCoreApplication::setApplicationVersion(Variant().Version);
  ExeVersion = Variant().Version;
  UsualSteps(office);
  WholeList(office);
  Conn.reset();
  ManySessions(office);
  return office.Good ? 0 : 1;
}
