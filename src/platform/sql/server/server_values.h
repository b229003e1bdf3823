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

// The rows of an answer in the order of the given columns; `cell` gives the text of one, empty for NULL.
std::vector<int> RowOrder(int count, const std::vector<SortColumn>& columns,
                          const std::function<QByteArrayView(int row, int column)>& cell);
