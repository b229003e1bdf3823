// The rows of an answer, packed: what the database gives and what datasets keep. Used by platform/data.
#pragma once

enum class DataType { Text,
                      Number,
                      Date,
                      Memo,
                      Blob };  // VARCHAR2 and CHAR, NUMBER, DATE, CLOB, BLOB

struct ResultColumn {
  QString Name = {};  // upper case; unique within an answer ("SIDENT", "SIDENT_1")
  DataType Type = DataType::Text;
  int Size = 0;                     // characters of a text, 0 = not known
  int Precision = 0, Scale = 0;     // of a number; 0, 0 = any
  QString Table = {}, Column = {};  // where the values come from, also through views; empty for an expression
};

// Each cell is kept as the UTF-8 text that the programs show: numbers as Oracle writes them ("0.5"),
// dates as "YYYY-MM-DD HH:MM:SS", pictures as their bytes.
class RowSet {
 public:
  std::vector<ResultColumn> Columns = {};
  int Count() const { return rows_; }
  bool IsNull(int row, int column) const { return cells_[Index(row, column)].Length < 0; }
  QByteArrayView Cell(int row, int column) const {
    const Place& place = cells_[Index(row, column)];
    return place.Length < 0 ? QByteArrayView() : QByteArrayView(bytes_.data() + place.Start, place.Length);
  }
  // Filling, cell by cell in the order of the columns.
  void AddNull() { cells_.push_back({ 0, -1 }); }
  void AddCell(const char* bytes, int length) {
    cells_.push_back({ bytes_.size(), length });
    bytes_.insert(bytes_.end(), bytes, bytes + length);
  }
  void EndRow() { ++rows_; }

 private:
  struct Place {
    size_t Start;
    int Length;  // -1 = NULL
  };
  size_t Index(int row, int column) const { return size_t(row) * Columns.size() + column; }
  std::vector<char> bytes_;
  std::vector<Place> cells_;
  int rows_ = 0;
};
