#include "platform/sql/read_ahead.h"

#include <QDataStream>
#include <QFile>
#include <QSaveFile>

#include "platform/sql/server/server_connection.h"

namespace {

constexpr int kPatience = 8;  // rows without a query, after which it is forgotten

struct KnownQuery {
  ServerCommand Last = {};
  std::vector<std::set<qsizetype>> Sources = {};  // for each bind, the columns of the row that have always held it
  int Missed = 0;                                 // rows for which it was not asked, since the last time
};

// A file that is missing or damaged holds no queries.
std::vector<ServerCommand> ReadQueries(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return {};
  QDataStream stream(&file);
  std::vector<ServerCommand> queries;
  while (!stream.atEnd() && stream.status() == QDataStream::Ok) {
    ServerCommand& query = queries.emplace_back();
    QByteArray types;
    stream >> query.Sql >> types;
    for (const char type : types) {
      query.Types.push_back(DataType(type));
      stream >> query.Values.emplace_back();
    }
  }
  if (stream.status() != QDataStream::Ok) queries.clear();
  return queries;
}

// When the file cannot be written, the next run is only slower.
void WriteQueries(const QString& path, const std::vector<ServerCommand>& queries) {
  QSaveFile file(path);
  if (!file.open(QIODevice::WriteOnly) || !file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)) return;
  QDataStream stream(&file);
  for (const ServerCommand& query : queries) {
    QByteArray types;
    for (const DataType type : query.Types) types += char(type);
    stream << query.Sql << types;
    for (const QByteArray& value : query.Values) stream << value;
  }
  file.commit();
}

}  // namespace

struct ReadingHabit::Queries : std::map<std::pair<QByteArray, int>, KnownQuery> {};  // by text and by its n-th use

ReadingHabit::ReadingHabit() : Known(new Queries) {}
ReadingHabit::~ReadingHabit() = default;

ReadAhead::ReadAhead(Connection& database, const QStringList& queries) {
  if (auto* server = dynamic_cast<ServerConnection*>(&database))
    expected_ = server->Expect(server->CommandsOf(queries));
}

ReadAhead::ReadAhead(Connection& database, ReadingHabit& habit, const QStringList& row) : habit_(&habit) {
  auto* server = dynamic_cast<ServerConnection*>(&database);
  if (!server) return;
  for (const QString& value : row) row_ << value.toUtf8();
  std::vector<ServerCommand> commands;
  for (const auto& [key, query] : *habit.Known) {
    ServerCommand& command = commands.emplace_back(query.Last);
    for (size_t i = 0; i < command.Values.size(); ++i) {
      if (!query.Sources[i].empty()) command.Values[i] = row_.value(*query.Sources[i].begin());
    }
  }
  expected_ = server->Expect(commands);
  if (expected_ && expected_->Answers.isEmpty()) habit.Known->clear();  // a guess may have failed
}

ReadAhead::ReadAhead(Connection& database, const KeptIn& memory) : file_(memory.File) {
  auto* server = dynamic_cast<ServerConnection*>(&database);
  if (!server) return;
  const bool before = server->SetReadOnly(true);
  expected_ = server->Expect(ReadQueries(file_));
  server->SetReadOnly(before);
}

void ReadAhead::Forget(Connection& database) {
  if (auto* server = dynamic_cast<ServerConnection*>(&database)) server->ForgetExpected();
}

// Such as one for the time. Others without binds may hold the row's key in their text, or be a whole list.
static bool AsksAboutNoRow(const QByteArray& sql) {
  return !sql.contains(" FROM ") && std::ranges::none_of(sql, [](char c) { return c >= '0' && c <= '9'; });
}

static void Learn(KnownQuery& query, const ServerCommand& asked, const QByteArrayList& row) {
  query.Sources.resize(asked.Values.size());
  for (size_t i = 0; i < asked.Values.size(); ++i) {
    std::set<qsizetype> now, always;
    for (qsizetype column = 0; column < row.size(); ++column) {
      if (row[column] == asked.Values[i]) (query.Sources[i].contains(column) ? always : now).insert(column);
    }
    // A value that has stayed the same is no column's, whichever happens to hold it now.
    const bool constant = i < query.Last.Values.size() && query.Last.Values[i] == asked.Values[i];
    query.Sources[i] = !always.empty() || constant ? always : now;
  }
  query.Last = asked;
  query.Missed = 0;
}

ReadAhead::~ReadAhead() {
  if (expected_ && !file_.isEmpty()) WriteQueries(file_, expected_->Asked);
  if (!expected_ || !habit_) return;
  for (auto& [key, query] : *habit_->Known) ++query.Missed;
  QHash<QByteArray, int> uses;
  for (const ServerCommand& asked : expected_->Asked) {
    if (!asked.Values.empty() || AsksAboutNoRow(asked.Sql))
      Learn((*habit_->Known)[{ asked.Sql, ++uses[asked.Sql] }], asked, row_);
  }
  std::erase_if(*habit_->Known, [](const auto& known) { return known.second.Missed > kPatience; });
}
