// An Oracle statement as the engine runs it, with all that its connection must know. Connection translates every
// text through here; the block interpreter does so too, with its variables.
#pragma once
#include "platform/sql/syntax.h"

class Catalogue;

struct BindPlace {
  QString Name = {};                  // upper case, without the colon; of a block's variable its path ("R.SIDENT")
  std::optional<DataType> Type = {};  // what EngineValue makes of the value; none = as it comes
};

struct RowLock {  // FOR UPDATE: each row of the answer locks the row of Table whose number stands in the hidden column
  QString Table = {};
  int Column = 0;
};

struct SortColumn {  // a hidden column of a server's answer
  int Place = 0;
  DataType Type = DataType::Number;
  bool Descending = false, NullsFirst = true;
};

struct Translation {
  Statement::Kind What = Statement::Query;
  // For the engine, UTF-8; a script when it defines something; empty when the connection does the work: COMMIT, blocks,
  // LOCK TABLE ….
  QByteArray Sql = {};
  std::vector<BindPlace> Binds = {};       // Binds[i] belongs to ?(i+1); one name may have a place for each type
  std::vector<ResultColumn> Columns = {};  // of a query or of RETURNING; the engine may give hidden ones after them
  QStringList ReturningInto = {};          // the binds that take them
  QString Table = {};                      // upper case: the table that is written or locked, or a query's first table
  // Of a query without DISTINCT, GROUP BY and UNION: the hidden column "ROW NUMBER" with the row's number in Table, by
  // which datasets write back.
  int RowNumber = -1;
  bool Writes = false;                 // needs a writing transaction: also a SELECT with NEXTVAL
  std::vector<SortColumn> Order = {};  // from a server: by what the connection sorts the rows
  std::vector<RowLock> Locks = {};
  enum { Wait, NoWait, SkipLocked } LockMode = Wait;  // of FOR UPDATE and LOCK TABLE
};

// Throws DbError with Ora and Offset for what is wrong with the statement. Kept by text: a repeat costs a look-up.
std::shared_ptr<const Translation> Translate(const QString& sql, const Catalogue& catalogue);

// The same for a statement inside a block. A name that is no column but a variable there becomes a bind. The tree is
// changed by it and good for one call; keep the translation.
// "V_COUNT", "R.SIDENT": its type, none = no variable.
using VariableTest = std::function<std::optional<DataType>(const QString& path)>;
std::shared_ptr<const Translation> Translate(Statement& statement, const Catalogue& catalogue,
                                             const VariableTest& isVariable);

// The value as the engine must get it: null, qint64, double, QString or QByteArray. Dates become "YYYY-MM-DD HH:MM:SS",
// an empty text is null. Throws DbError (ORA-01722, ORA-01858 …) for a text that is no number or date.
QVariant EngineValue(const QVariant& value, std::optional<DataType> type);
