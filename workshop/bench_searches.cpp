// Runs every command of the student and the applicant window for one record of a large university, and names the
// statements that search a large table for it: each lacks an index, or hides a column from the one there is.
#include <QDataStream>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "database/demo/demo_database.h"
#include "domain/filters/filter_slots.h"
#include "platform/data/session.h"
#include "platform/house.h"
#include "platform/ui/widget_support.h"
#include "shell/main_window.h"
#include "shell/session_state.h"
#include "workshop/bench.h"
#include "workshop/demo_session.h"
#include "workshop/office_hand.h"
#include "workshop/side_by_side.h"

constexpr int kRecords = 20'000, kLarge = 10'000, kPatience = 60;
constexpr int kFewRows = 100;  // a statement that answers more of them lists the table, as it should

// Their work is the whole table: numbers over a faculty, doubles, codes that all studies of a field get.
static const QSet<QString> kOfWholeTable{ "MCistBodyProt", "MImportBodyProt", "MDuplCJ",        "MHromFak2",
                                          "MHromStuprK",   "MSQLVault",       "MStatistikaR",   "MStipAktualB",
                                          "MTiskRozh",     "MUcha",           "TObnovaSemafor", "TObnovaSemaforU",
                                          "MV11" };

static QHash<void*, int> answered;  // rows of the statements that run
static QSet<QString> searches;

// The engine calls it for each row of an answer, and at its end.
static int Note(unsigned event, void*, void* statement, void*) {
  if (event == SQLITE_TRACE_ROW) return ++answered[statement], 0;
  auto* engine = static_cast<sqlite3_stmt*>(statement);
  const int read = sqlite3_stmt_status(engine, SQLITE_STMTSTATUS_FULLSCAN_STEP, 1);
  if (answered.take(statement) <= kFewRows && read > kLarge)
    searches << QString::fromUtf8(sqlite3_sql(engine)).simplified();
  return 0;
}

static int Watch(sqlite3* engine, char**, const void*) {
  return sqlite3_trace_v2(engine, SQLITE_TRACE_ROW | SQLITE_TRACE_PROFILE, Note, nullptr);
}

// Those that the user may see, of whom most commands find something to do.
static QStringList Records(MainWindow& main) {
  QStringList keys;
  Dataset& list = *main.List();
  const bool studies = CurrentAgendaTable == tbSTUD;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    if (!studies || list["SSTAV"].Text() == "S") keys << list[studies ? "SIDENT" : "UIDENT"].Text();
  }
  return keys;
}

static void ListOne(MainWindow& main, const QString& key) {
  FilTrid& filter = CurrentFilters[CurrentAgendaTable];
  filter.AktualniSQLFiltr = QStringList((CurrentAgendaTable == tbSTUD ? "SIDENT = " : "UIDENT = ") + key);
  filter.Zmeneno = true;
  main.RefreshList(key);
  Settle();
}

// In a process of its own, on a file that only such processes use.
static QByteArray SearchesOf(TForm& form, TComponent& command, const QString& file, const QString& record) {
  MainSession().AttachForTests(Connection::Open(file, { .Durable = false }), MainSession().User).release();
  MainSession().Server = file;
  const QTemporaryDir folder;
  WorkDir = DocumentsDir = folder.path() + '/';
  ReportError = [](const std::exception&) {};
  MainSession().OnError = [](const DbError&) {};
  ListOne(dynamic_cast<MainWindow&>(form), record);
  searches.clear();
  OfficeHand hand(folder.path());
  hand.Run(form, command);
  if (TButton* save = MainButton(form); save && dynamic_cast<MainWindow&>(form).Editing()) hand.Run(form, *save);
  return QStringList(searches.values()).join('\n').toUtf8();
}

static QStringList FindSearches() {
  sqlite3_auto_extension(reinterpret_cast<void (*)()>(Watch));
  const QTemporaryDir folder;
  const QString file = folder.filePath("office.db"), copy = folder.filePath("copy.db");
  MakeDemoDatabase(file, { .Studies = kRecords, .Applications = kRecords });
  ParamList none;
  Connection::Open(file, { .Durable = false })->Run("update STUDIUM set SCJ = 'CJ/' || SIDENT", none);
  QFile::copy(file, copy);
  DemoSession session(file);
  QMap<QString, QStringList> commands;  // by statement
  for (const char* window : { "FStudent", "FUchazec" }) {
    session.Doing(window);
    TForm& form = session.Open(window);
    alarm(0);  // each process has a patience of its own
    QStringList records = Records(dynamic_cast<MainWindow&>(form));
    ListOne(dynamic_cast<MainWindow&>(form), records.takeFirst());
    SideBySide copies(kPatience);
    QSet<QString> done;
    session.EachPage(form, [&](TTabSheet*) {
      for (size_t at = 0; at < form.Components.size(); ++at) {
        TComponent& command = *form.Components[at];
        const QString name = command.Name;
        if (done.contains(name) || kOfWholeTable.contains(name) || !IsCommand(command)) continue;
        done << name;
        copies.Start([&, record = records.takeFirst()] { return SearchesOf(form, command, copy, record); },
                     [&commands, name](const std::optional<QByteArray>& found) {
                       if (!found) std::fprintf(stderr, "%s did not end.\n", qPrintable(name));
                       for (const QString& sql : QString::fromUtf8(found.value_or("")).split('\n', Qt::SkipEmptyParts))
                         commands[sql] << name;
                     });
      }
    });
    copies.Finish();
  }
  QStringList found;
  for (auto search = commands.begin(); search != commands.end(); ++search)
    found << search->join(", ") + ": " + search.key();
  return found;
}

// It takes minutes, once.
static const Bench searching("no command for one record searches a large table", Within{ 1 }, [] {
  static const QStringList found = FindSearches();
  if (!found.isEmpty()) throw Error("these search a large table for one record:\n" + found.join('\n'));
});
