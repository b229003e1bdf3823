/*
 * Builds the surroundings of one test and takes them down again. The constructor stops the clock,
 * attaches a fresh database to the main session, runs the test's rows and then the registered
 * steps. The destructor first lets waiting messages run, then ends the steps and detaches the
 * session before the database goes.
 */
#include "test_house.h"

#include "platform/house.h"
#include "platform/ui/screen.h"
#include "test_database.h"

namespace {
struct Step {
  std::function<void()> Begin, End;
};
}  // namespace

// A static inside a function, so that HouseStep objects in other files can register during static
// initialisation in whatever order the files come.
static std::vector<Step>& Steps() {
  static std::vector<Step> steps;
  return steps;
}

HouseStep::HouseStep(std::function<void()> begin, std::function<void()> end) {
  Steps().push_back({ std::move(begin), std::move(end) });
}

struct TestHouse::Inside {
  TestDatabase Database;
  // Copied when Inside is made, before SetNow replaces the clock.
  decltype(Clock) OldClock = Clock;
};

TestHouse::TestHouse(const QString& rows, const QString& now) : inside_(new Inside) {
  SetNow(now);
  MainSession().Server = File();
  MainSession().AttachForTests(Connection::Open(File(), { .Durable = false }), "REFERENT");
  Run(rows);
  for (const Step& step : Steps()) {
    if (step.Begin) step.Begin();
  }
}

TestHouse::~TestHouse() {
  bool last = false;  // messages put off during a transaction belong to this test, not to the next one
  Later([&] { last = true; });
  while (!last) ProcessMessages();
  // In reverse, so that a step ends before those it was built on, and while the session can still
  // run statements.
  for (auto step = Steps().rbegin(); step != Steps().rend(); ++step) {
    if (step->End) step->End();
  }
  MainSession().AttachForTests(nullptr, {});
  MainSession().Server.clear();
  Clock = inside_->OldClock;
}

void TestHouse::Run(const QString& statements) {
  int begin = 0;
  bool inText = false;
  // Goes one past the end, where a semicolon is supplied, so the last statement needs none.
  // Semicolons within quotes do not split, and a doubled quote flips inText twice and changes
  // nothing.
  for (int i = 0; i <= statements.size(); ++i) {
    const QChar c = i < statements.size() ? statements[i] : QChar(';');
    if (c == '\'') inText = !inText;
    if (c != ';' || inText) continue;
    const QString statement = statements.mid(begin, i - begin).trimmed();
    if (!statement.isEmpty()) MainSession().Run(statement);
    begin = i + 1;
  }
}

QStringList TestHouse::Rows(const QString& query) {
  const SqlResult result = MainSession().Run(query);
  QStringList rows;
  for (int row = 0; row < result.Rows->Count(); ++row) {
    QStringList cells;
    for (int column = 0; column < int(result.Rows->Columns.size()); ++column)
      cells << QString::fromUtf8(result.Rows->Cell(row, column));
    rows << cells.join('|');
  }
  return rows;
}

QString TestHouse::Value(const QString& query) {
  const SqlResult result = MainSession().Run(query);
  return result.Rows->Count() > 0 ? QString::fromUtf8(result.Rows->Cell(0, 0)) : QString();
}

void TestHouse::SetNow(const QString& now) {
  const QDateTime time = QDateTime::fromString(now, "yyyy-MM-dd HH:mm:ss");
  Clock = [time] { return time; };
}

QString TestHouse::File() const { return inside_->Database.Place(); }
