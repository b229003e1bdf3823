// The tree of an Oracle statement: the parser makes it, the binder names and types it, the emitter writes it
// for the engine, the block interpreter walks it.
#pragma once
#include "platform/sql/row_set.h"

struct Select;
struct Expr;
using ExprPtr = std::unique_ptr<Expr>;
using SelectPtr = std::unique_ptr<Select>;

struct SortKey {
  ExprPtr What;
  bool Descending = false;
  enum { Default, First, Last } Nulls = Default;
};

struct WindowClause {  // OVER (PARTITION BY … ORDER BY … frame)
  std::vector<ExprPtr> PartitionBy;
  std::vector<SortKey> OrderBy;
  QString Frame = {};  // "ROWS BETWEEN 1 PRECEDING AND CURRENT ROW", in upper case
};

struct Expr {
  enum Kind {
    TextValue,      // Text
    NumberValue,    // Text as written
    DateValue,      // DATE 'YYYY-MM-DD' or TIMESTAMP '…': Text = "YYYY-MM-DD HH:MM:SS"
    IntervalValue,  // INTERVAL '3' DAY: Text = "3", Path = {"DAY"}; with TO also the second unit
    NullValue,
    Bind,           // :X; Text = "X"
    Name,           // Path; also SYSDATE, ROWNUM, ROWID, LEVEL, USER, SEQ.NEXTVAL: the binder knows them
    Star,           // * or T.*; Path = {"T"}
    Unary,          // Text: "-", "+", "NOT", "PRIOR", "CONNECT_BY_ROOT"; Args[0]
    Binary,         // Text: + - * / || = <> < > <= >= AND OR; Args[0], Args[1]
    Call,           // Path (package and name); Args; Distinct, Over, WithinGroup, Keep. COUNT(*) has a Star;
                    // EXTRACT(YEAR FROM d) is EXTRACT('YEAR', d); TRIM(LEADING 'x' FROM s) is LTRIM(s, 'x'), likewise
                    // RTRIM and TRIM(s, 'x')
    NamedArgument,  // P_X => value; Text = "P_X"; Args[0]
    Case,           // CASE [Args[0]] WHEN … THEN … ELSE … END: HasOperand, HasElse say what stands in Args
    Cast,           // Args[0]; Text = type, "VARCHAR2(20)"
    In,             // Args[0] in Args[1…] or in Query; Negated
    Between,        // Args[0..2]; Negated
    Like,           // Args[0], Args[1], escape in Args[2] when there; Negated
    IsNull,         // Args[0]; Negated
    Exists,         // Query; Negated
    Subquery,       // Query as a value
    RowValue,       // (a, b)
    Quantified,     // Text: "ANY", "ALL"; Query or Args: right side of a comparison
    Member,         // Args[0].Text behind a call: LIST(1).NAME, OBJ.METHOD(…).COUNT
    Attribute       // Path%Text of a cursor: C%NOTFOUND, SQL%ROWCOUNT
  };
  Kind What = NullValue;
  int Offset = -1;  // where it stands in the statement
  QString Text = {};
  QStringList Path = {};  // names, plain ones in upper case, quoted ones as written
  std::vector<ExprPtr> Args = {};
  SelectPtr Query = {};
  std::unique_ptr<WindowClause> Over = {};
  std::vector<SortKey> WithinGroup = {};
  std::vector<SortKey> Keep = {};  // KEEP (DENSE_RANK FIRST ORDER BY …)
  bool KeepLast = false;           // DENSE_RANK LAST
  bool IgnoreNulls = false;        // LAG(x IGNORE NULLS)
  bool Negated = false, Distinct = false, HasOperand = false, HasElse = false;
  bool OuterMark = false;  // a column followed by (+)
  // Set by the binder:
  DataType Type = DataType::Text;
  int Source = -1;  // which source of the binder's scope a column belongs to
  explicit Expr(Kind what, int offset = -1) : What(what), Offset(offset) {}
};

struct SelectItem {
  ExprPtr What;
  QString Alias = {};           // upper case unless quoted
  int Offset = -1, Length = 0;  // where the expression stands: an unnamed column is called as it was written
};

struct TableSource {
  enum Kind { Table, Subquery, Function } What = Table;
  QStringList Path = {};  // schema and name
  QString Alias = {};
  SelectPtr Query = {};
  ExprPtr Call = {};                                             // TABLE(f(x)): the call inside
  bool Lateral = false;                                          // a subquery that sees the sources before it
  enum { Comma, Inner, Left, Right, Full, Cross } Join = Comma;  // how it joins what stands before it
  ExprPtr On = {};
  QStringList Using = {};
  bool Natural = false;
  int Offset = -1;
  std::vector<TableSource> Inside = {};  // a join in parentheses; then Path, Query and Call are empty
};

struct WithMember {
  QString Name;
  QStringList Columns = {};
  SelectPtr Query;
};

struct Select {
  std::vector<WithMember> With;
  bool Distinct = false;
  std::vector<SelectItem> Items;
  std::vector<TableSource> From;
  ExprPtr Where, StartWith, ConnectBy, Having;
  bool NoCycle = false;
  std::vector<ExprPtr> GroupBy;
  struct Combined {
    enum { Union, UnionAll, Minus, Intersect } How;
    SelectPtr Query;
  };
  // Further selects, from left to right, all of equal rank. They are plain, without With, Rest, OrderBy and
  // FetchFirst: what stands in parentheses with one of these comes as SELECT * FROM (…).
  std::vector<Combined> Rest;
  std::vector<SortKey> OrderBy;                  // of the whole
  bool Siblings = false;                         // ORDER SIBLINGS BY
  ExprPtr FetchFirst, SkipFirst;                 // OFFSET n ROWS FETCH FIRST m ROWS ONLY
  bool FetchPercent = false, FetchTies = false;  // m PERCENT ROWS; WITH TIES
  enum { None, Update, NoWait, SkipLocked } Lock = None;
  int LockWait = -1;            // FOR UPDATE WAIT n: seconds; -1 = until it is free
  std::vector<ExprPtr> LockOf;  // columns that tell which tables' rows are locked; empty = all
  int Offset = -1;
};

struct Assignment {
  QStringList Columns;  // several: (a, b) = (select …)
  ExprPtr Value;
};

struct SqlType {      // as a CAST, a column definition or a declaration names it
  QString Text = {};  // "VARCHAR2(20)", "NUMBER(10,2)"; T.C%TYPE and package types as written
  DataType Type = DataType::Text;
  int Size = 0, Precision = 0, Scale = 0;  // characters of a text; digits of a number, 0, 0 = any
  bool Known = true;                       // false for a name that is no type of SQL: blocks have types of their own
};

struct ColumnDefinition {
  QString Name = {};
  SqlType Type = {};
  bool NotNull = false, PrimaryKey = false, Unique = false, IsComputed = false;
  ExprPtr Default = {}, Check = {};
  ExprPtr Computed = {};  // GENERATED ALWAYS AS (…): never written
};

struct ForeignKey {
  QStringList Columns = {}, Table = {}, TheirColumns = {};
  bool Cascade = false;
};

struct Definition {  // CREATE, ALTER, DROP, TRUNCATE of the object that Statement::Table names
  enum Deed { Create, Alter, Drop, Truncate, Other } What = Other;  // Other: COMMENT, GRANT, ANALYZE: no effect
  enum Object { Table, View, Sequence, Index, Something } Of = Something;
  bool OrReplace = false, Temporary = false, Unique = false;
  std::vector<ColumnDefinition> Columns = {};  // of CREATE TABLE, and those that ALTER TABLE … ADD brings
  QStringList PrimaryKey = {};                 // also when it stands beside a column
  std::vector<QStringList> UniqueKeys = {};
  std::vector<ForeignKey> ForeignKeys = {};
  std::vector<ExprPtr> Checks = {};
  QStringList Names = {};       // of a view's columns
  SelectPtr Query = {};         // of a view and of CREATE TABLE … AS SELECT
  QStringList IndexTable = {};  // what an index is for, and by what
  std::vector<SortKey> IndexBy = {};
  qint64 StartWith = 1, IncrementBy = 1;   // of a sequence
  QString RenameFrom = {}, RenameTo = {};  // ALTER TABLE … RENAME [COLUMN a] TO b: From is empty for the table
  QStringList DropColumns = {};            // ALTER TABLE … DROP COLUMN
};

struct Statement {
  enum Kind {
    Query,
    Insert,
    Update,
    Delete,
    Block,
    Definition,
    LockTable,
    SetTransaction,
    Commit,
    Rollback,
    Savepoint,  // also the next two: its name stands in Table
    RollbackTo,
    Release,
    AlterUser
  } What = Query;
  SelectPtr Select;        // a query, or the rows of INSERT … SELECT
  QStringList Table = {};  // schema and name
  QString Alias = {};
  QStringList Columns = {};  // of an INSERT; empty = all
  // Of an INSERT; DEFAULT is a Name. Of ALTER USER the new password, a TextValue or Bind.
  std::vector<ExprPtr> Values;
  std::vector<Assignment> Set;  // of an UPDATE
  ExprPtr Where;
  QString CurrentOf = {};  // WHERE CURRENT OF this cursor
  std::vector<ExprPtr> Returning;
  QStringList Into = {};  // what takes them, or the values of SELECT … INTO: ":X" a bind, "X" or "R.X" a variable
  bool BulkInto = false;  // BULK COLLECT INTO: whole columns
  QString Text = {};  // the statement as written; of a block all there is; of ALTER USER empty, so that no log shows it
  std::unique_ptr<struct Definition> Define;
  QString LockMode = {};  // of LOCK TABLE: "SHARE ROW EXCLUSIVE"
  bool NoWait = false;
  bool ReadOnly = false;  // SET TRANSACTION READ ONLY
  int Offset = -1;        // of the table's name
};
