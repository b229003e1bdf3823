#include "test_house.h"

#include <QFile>
#include <QTemporaryDir>

#include <sqlite3.h>

#include "database/database_image.h"
#include "platform/house.h"

struct Step {
  std::function<void()> Begin, End;
};

static std::vector<Step>& Steps() {
  static std::vector<Step> steps;
  return steps;
}

HouseStep::HouseStep(std::function<void()> begin, std::function<void()> end) { Steps().push_back({ std::move(begin), std::move(end) }); }

struct TestHouse::Inside {
  QTemporaryDir Folder;
  sqlite3* Database = nullptr;
  decltype(Clock) OldClock = Clock;
};

TestHouse::TestHouse(const QString& rows, const QString& now) : inside_(new Inside) {
  SetNow(now);
  MakeDatabase(File());
  sqlite3_open(File().toUtf8(), &inside_->Database);
  sqlite3_create_function(
      inside_->Database, "ora_sysdate", 0, SQLITE_UTF8, nullptr, [](sqlite3_context* context, int, sqlite3_value**) { sqlite3_result_text(context, Clock().toString("yyyy-MM-dd HH:mm:ss").toUtf8(), -1, SQLITE_TRANSIENT); }, nullptr, nullptr);
  sqlite3_create_function(
      inside_->Database, "ora_user", 0, SQLITE_UTF8, nullptr, [](sqlite3_context* context, int, sqlite3_value**) { sqlite3_result_text(context, "REFERENT", -1, SQLITE_STATIC); }, nullptr, nullptr);
  Run(rows);
  for (const Step& step : Steps()) {
    if (step.Begin) step.Begin();
  }
}

TestHouse::~TestHouse() {
  for (auto step = Steps().rbegin(); step != Steps().rend(); ++step) {
    if (step->End) step->End();
  }
  sqlite3_close(inside_->Database);
  Clock = inside_->OldClock;
}

void TestHouse::Run(const QString& statements) {
  if (sqlite3_exec(inside_->Database, statements.toUtf8(), nullptr, nullptr, nullptr) != SQLITE_OK)
    throw Error(QString::fromUtf8(sqlite3_errmsg(inside_->Database)));
}

QStringList TestHouse::Rows(const QString& query) {
  QStringList rows;
  const auto add = [](void* list, int count, char** cells, char**) {
    QStringList row;
    for (int i = 0; i < count; ++i) row << QString::fromUtf8(cells[i]);
    static_cast<QStringList*>(list)->append(row.join('|'));
    return 0;
  };
  if (sqlite3_exec(inside_->Database, query.toUtf8(), add, &rows, nullptr) != SQLITE_OK)
    throw Error(QString::fromUtf8(sqlite3_errmsg(inside_->Database)));
  return rows;
}

QString TestHouse::Value(const QString& query) { return Rows(query).value(0).section('|', 0, 0); }

void TestHouse::SetNow(const QString& now) {
  const QDateTime time = QDateTime::fromString(now, "yyyy-MM-dd HH:mm:ss");
  Clock = [time] { return time; };
}

QString TestHouse::File() const { return inside_->Folder.filePath("house.db"); }
