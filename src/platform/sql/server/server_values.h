// Values as the server reads and writes them. The connection to a server and the extension inside it both use these.
#pragma once
#include "platform/sql/function_call.h"
#include "platform/sql/row_set.h"

struct ParamList;
struct SortColumn;
struct Translation;

const char* ServerTypeName(DataType type);  // "numeric"
unsigned ServerTypeNumber(DataType type);   // the same as the server's catalogue numbers it

// The binds of a statement as texts, empty for NULL; `run`: which of Param::Values. Throws DbError for a bind that is
// missing or no value of its type.
std::vector<QByteArray> ServerBindValues(const Translation& plan, ParamList& params, qsizetype run = 0);
std::vector<DataType> ServerBindTypes(const Translation& plan);  // a bind without a type is a text

SqlValue NumberOfServer(std::string_view text);           // "5.50", "-3", "0.33333333333333333333"
void AddServerNumber(RowSet& rows, QByteArrayView text);  // as the programs show it
QByteArray BytesOfServer(QByteArrayView text);            // "\x0aff"

// Puts the rows of an answer in the order of the given columns. It gets them one by one, so most of the work is done
// while the server still computes.
class RowSorter {
 public:
  explicit RowSorter(const std::vector<SortColumn>& columns) : columns_(columns) {}
  void Add(const std::function<QByteArrayView(int column)>& cell);  // of the next row; empty for NULL
  std::vector<int> Order() const;

 private:
  const std::vector<SortColumn>& columns_;
  std::string keys_;          // of all rows; each sorts byte by byte
  std::vector<size_t> ends_;  // of each row's key
};

std::shared_ptr<RowSet> InOrder(const std::shared_ptr<RowSet>& rows, const std::vector<int>& order);
