// The rows of an answer, packed: what the database gives and what datasets keep. Used by platform/data.
#pragma once

#include <cstdlib>
#include <cstring>

enum class DataType { Text, Number, Date, Memo, Blob };  // VARCHAR2 and CHAR, NUMBER, DATE, CLOB, BLOB

struct ResultColumn {
  QString Name = {};  // upper case; unique within an answer ("SIDENT", "SIDENT_1")
  DataType Type = DataType::Text;
  int Size = 0;                     // characters of a text, 0 = not known
  int Precision = 0, Scale = 0;     // of a number; 0, 0 = any
  QString Table = {}, Column = {};  // where the values come from, also through views; empty for an expression
};

// What a cell says.
QString TextOfCell(QByteArrayView cell, DataType type);  // as shown: dd.mm.yyyy [hh:nn:ss], decimal point; "" for NULL
// qint64 or double, QDateTime, QByteArray, QString; invalid for NULL.
QVariant ValueOfCell(QByteArrayView cell, DataType type);
QDateTime DateOfCell(QByteArrayView cell);
QByteArray CellOfDate(const QDateTime& time);  // "YYYY-MM-DD HH:MM:SS"; empty for none

// Each cell is kept as the UTF-8 text that the programs show: numbers as Oracle writes them ("0.5"),
// dates as "YYYY-MM-DD HH:MM:SS", pictures as their bytes. An empty cell is NULL. Rows are only added, never changed.
class RowSet {
 public:
  std::vector<ResultColumn> Columns = {};

  RowSet() = default;
  RowSet(const RowSet&) = delete;
  RowSet& operator=(const RowSet&) = delete;
  ~RowSet() { std::free(bytes_); }

  int Count() const { return int(rows_.size()); }
  bool IsNull(int row, int column) const { return Cell(row, column).isEmpty(); }
  QByteArrayView Cell(int row, int column) const {
    const uint32_t* end = &ends_[size_t(row) * Columns.size() + size_t(column)];
    const uint32_t start = column == 0 ? 0 : end[-1];
    return *end == start ? QByteArrayView()
                         : QByteArrayView(bytes_ + rows_[size_t(row)] + start, qsizetype(*end - start));
  }
  QString Text(int row, int column) const { return TextOfCell(Cell(row, column), Columns[size_t(column)].Type); }
  QVariant Value(int row, int column) const { return ValueOfCell(Cell(row, column), Columns[size_t(column)].Type); }

  // Filling, cell by cell in the order of the columns. Each row ends with EndRow.
  void AddNull() { ends_.push_back(uint32_t(used_ - begin_)); }
  void AddCell(const char* bytes, qsizetype length) {
    if (used_ + size_t(length) > room_) Grow(size_t(length));
    std::memcpy(bytes_ + used_, bytes, size_t(length));
    used_ += size_t(length);
    ends_.push_back(uint32_t(used_ - begin_));
  }
  void AddCell(QByteArrayView bytes) { bytes.isEmpty() ? AddNull() : AddCell(bytes.data(), bytes.size()); }
  void EndRow() {
    rows_.push_back(begin_);
    begin_ = used_;
  }

 private:
  void Grow(size_t length) {
    const size_t room = std::max(used_ + length, room_ * 2 + 4096);
    char* bytes = static_cast<char*>(std::realloc(bytes_, room));
    if (!bytes) throw std::bad_alloc();
    bytes_ = bytes;
    room_ = room;
  }

  char* bytes_ = nullptr;
  size_t used_ = 0, room_ = 0, begin_ = 0;  // begin_: where the row being filled starts
  std::vector<size_t> rows_;                // where each row starts
  std::vector<uint32_t> ends_;              // where each cell ends, counted from the start of its row
};
