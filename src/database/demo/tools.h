// Dice and a fast table writer for the demonstration data: the same seed gives the same university every time.
#pragma once

struct sqlite3;
struct sqlite3_stmt;

class Dice {
 public:
  explicit Dice(quint64 seed) : state_(seed) {}
  int Below(int n) { return int(Next() % quint64(n)); }
  int Between(int low, int high) { return low + Below(high - low + 1); }
  bool Chance(int percent) { return Below(100) < percent; }
  QDate Day(const QDate& first, const QDate& last) { return first.addDays(Below(int(first.daysTo(last)) + 1)); }
  template <class List>
  const auto& Of(const List& list) {
    return list[size_t(Below(int(std::size(list))))];
  }
  Dice Split() { return Dice(Next()); }  // dice of their own for one record: a change there moves no other

 private:
  quint64 Next() {
    state_ += 0x9e3779b97f4a7c15;
    quint64 z = state_;
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
    z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
    return (z ^ (z >> 31)) >> 1;
  }
  quint64 state_;
};

// A value as the database keeps it; an empty text and an unset date are NULL.
struct Cell {
  enum { Null, Number, Text } What = Null;
  qint64 Whole = 0;
  std::string Words = {};
  Cell() = default;
  Cell(std::nullptr_t) {}
  Cell(int number) : What(Number), Whole(number) {}
  Cell(qint64 number) : What(Number), Whole(number) {}
  Cell(const char* text) : What(*text ? Text : Null), Words(text) {}
  Cell(const std::string& text) : What(text.empty() ? Null : Text), Words(text) {}
  Cell(const QString& text) : Cell(text.toStdString()) {}
  Cell(const QDate& day, const QTime& time = QTime(0, 0));
};

// Inserts rows; a statement is prepared once for each list of columns.
class TableWriter {
 public:
  using Cells = std::initializer_list<std::pair<const char*, Cell>>;
  explicit TableWriter(sqlite3* database) : database_(database) {}
  ~TableWriter();
  TableWriter(const TableWriter&) = delete;
  qint64 AddRow(const char* table, const Cells& cells);  // the number of the new row
  void Run(const QByteArray& script);
  std::vector<QStringList> Rows(const QByteArray& query);  // "" for NULL

 private:
  sqlite3* database_;
  std::unordered_map<size_t, sqlite3_stmt*> statements_;
};
