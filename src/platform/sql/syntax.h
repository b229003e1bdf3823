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

struct Window {  // OVER (PARTITION BY … ORDER BY … frame)
  std::vector<ExprPtr> PartitionBy;
  std::vector<SortKey> OrderBy;
  QString Frame = {};  // "ROWS BETWEEN …" as written
};

struct Expr {
  enum Kind {
    TextValue,     // Text
    NumberValue,   // Text as written
    DateValue,     // DATE 'YYYY-MM-DD' or TIMESTAMP '…': Text
    NullValue,
    Bind,          // :X; Text = "X"
    Name,          // Path; also SYSDATE, ROWNUM, ROWID, LEVEL, USER, SEQ.NEXTVAL: the binder knows them
    Star,          // * or T.*; Path = {"T"}
    Unary,         // Text: "-", "+", "NOT", "PRIOR", "CONNECT_BY_ROOT"; Args[0]
    Binary,        // Text: + - * / || = <> < > <= >= AND OR; Args[0], Args[1]
    Call,          // Path (package and name); Args; Distinct, Over, WithinGroup
    NamedArgument, // P_X => value; Text = "P_X"; Args[0]
    Case,          // CASE [Args[0]] WHEN … THEN … ELSE … END: HasOperand, HasElse say what stands in Args
    Cast,          // Args[0]; Text = type as written, "VARCHAR2(20)"
    In,            // Args[0] in Args[1…] or in Query; Negated
    Between,       // Args[0..2]; Negated
    Like,          // Args[0], Args[1], escape in Args[2] when there; Negated
    IsNull,        // Args[0]; Negated
    Exists,        // Query; Negated
    Subquery,      // Query as a value
    RowValue,      // (a, b)
    Quantified     // Text: "ANY", "ALL"; Query or Args: right side of a comparison
  };
  Kind What = NullValue;
  int Offset = -1;  // where it stands in the statement
  QString Text = {};
  QStringList Path = {};         // names, plain ones in upper case, quoted ones as written
  std::vector<ExprPtr> Args = {};
  SelectPtr Query = {};
  std::unique_ptr<Window> Over = {};
  std::vector<SortKey> WithinGroup = {};
  bool Negated = false, Distinct = false, HasOperand = false, HasElse = false;
  bool OuterMark = false;        // a column followed by (+)
  // Set by the binder:
  DataType Type = DataType::Text;
  int Source = -1;               // which source of the binder's scope a column belongs to
  explicit Expr(Kind what, int offset = -1) : What(what), Offset(offset) {}
};

struct SelectItem {
  ExprPtr What;
  QString Alias = {};  // upper case unless quoted
};

struct TableSource {
  enum Kind { Table, Subquery, Function } What = Table;
  QStringList Path = {};  // schema and name
  QString Alias = {};
  SelectPtr Query = {};
  ExprPtr Call = {};  // TABLE(f(x))
  enum { Comma, Inner, Left, Right, Full, Cross } Join = Comma;  // how it joins what stands before it
  ExprPtr On = {};
  QStringList Using = {};
  int Offset = -1;
  std::vector<TableSource> Inside = {};  // a join in parentheses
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
  std::vector<Combined> Rest;    // further selects, from left to right
  std::vector<SortKey> OrderBy;  // of the whole
  ExprPtr FetchFirst, SkipFirst; // OFFSET n ROWS FETCH FIRST m ROWS ONLY
  enum { None, Update, NoWait, SkipLocked } Lock = None;
  int Offset = -1;
};

struct Assignment {
  QStringList Columns;  // several: (a, b) = (select …)
  ExprPtr Value;
};

struct Statement {
  enum Kind { Query, Insert, Update, Delete, Block, Definition, LockTable, SetTransaction, Commit, Rollback, AlterUser } What = Query;
  SelectPtr Select;            // a query, or the rows of INSERT … SELECT
  QStringList Table = {};      // schema and name
  QString Alias = {};
  QStringList Columns = {};    // of an INSERT; empty = all
  std::vector<ExprPtr> Values; // of an INSERT
  std::vector<Assignment> Set; // of an UPDATE
  ExprPtr Where;
  std::vector<ExprPtr> Returning;
  QStringList Into = {};       // binds or variables that take them
  QString Text = {};           // the statement as written; of a block, a definition and ALTER USER all there is
  bool NoWait = false;
};
