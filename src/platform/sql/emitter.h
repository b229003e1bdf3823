// Writes the engine's SQL for a bound statement: names in quotes, Oracle's meaning of NULL, dates, texts and numbers
// in functions of the dialect, and its own constructions in what the engine has. The engine is the file's or, where
// `server_` says so, PostgreSQL: there every value has exactly the type that the binder gave it, NoType being a text.
#pragma once
#include <span>

#include "platform/sql/binder.h"

// A query for the engine in pieces, so that whoever reads from it takes only the columns it needs.
struct SelectText {
  struct Column {
    QString Value = {}, Name = {};  // no name where nobody asks for it
    bool Filters = false;           // a condition on it may stand in the block's own WHERE
  };
  struct Block {
    QString Joint = {};  // " UNION ALL " before it
    QString Head = {};   // "SELECT DISTINCT "
    std::vector<Column> Columns = {};
    QString From = {};
    QStringList Where = {};
    QString Group = {};  // " GROUP BY … HAVING …"
    // For a server, which has no order of its own: the numbers of the rows that it reads, or the keys of its groups.
    QStringList Numbers = {}, Keys = {};
  };
  QString With = {};  // "WITH … "
  std::vector<Block> Blocks = {};
  QString Order = {}, Limit = {};  // " ORDER BY …", " LIMIT …"
  bool Whole = false;              // each column counts: DISTINCT, UNION, ORDER BY 2, one row of aggregates

  // Numbered: with the number of the first table's row in a further column "~row", when HasNumbers.
  QString Text(const std::vector<bool>* needed = nullptr, bool numbered = false) const;
  bool HasNumbers() const { return Blocks.size() == 1 && !Blocks[0].Numbers.isEmpty() && Order.isEmpty(); }
  // The engine merges it into its reader.
  bool IsPlain() const { return Blocks.size() == 1 && Blocks[0].Group.isEmpty(); }
  void Wrap();  // becomes SELECT * FROM (…)
};

using ViewTexts = std::unordered_map<const CatalogueTable*, SelectText>;

class Emitter {
 public:
  // The binds that it meets go into `binds`, in the order of their numbers.
  // Derived tables are numbered from `number` on: no text may hold the names of another that it takes in.
  Emitter(Binding& binding, const ViewTexts& views, std::vector<BindPlace>& binds, int number = 0)
      : binding_(binding), views_(views), binds_(binds), server_(binding.OnServer), made_(number) {}

  // Named: the columns get their names, as a query inside another one needs. The answer has the given types.
  // Hidden columns follow the others: "ROW NUMBER" of the first source, "ROW LOCK 2" of the source at that place.
  SelectText Query(const Select& select, bool named, const std::vector<DataType>* types = nullptr,
                   const QStringList& hidden = {});
  // Gives the answer of a server the order that the file would give it. Where it can, the connection sorts it, by the
  // hidden columns that come back: the server then sends its rows while it still finds them.
  std::vector<SortColumn> OrderAsFile(SelectText& text, const Select& select);
  QString Change(const Statement& statement);  // INSERT, UPDATE, DELETE
  QString Define(const Statement& statement);  // CREATE, ALTER, DROP

 private:
  struct Rows {  // where a block reads
    QString With = {}, From = {};
    QStringList Where = {}, Limits = {};  // Limits: of ROWNUM
    QString FromWhere() const;
    QString Limit(bool server) const;
  };
  struct Hierarchy {
    const Select* Written = nullptr;
    const BoundSelect* Block = nullptr;
    QString Rows = {}, Tree = {};    // its derived tables: all rows, and those found with their LEVEL
    QString Level = {}, Prior = {};  // what LEVEL and PRIOR read at the moment
  };

  // emitter.cpp: queries
  // `with` and `limit` are what a block needs before and behind it.
  SelectText::Block Block(const Select& select, const std::vector<DataType>& types, bool named, QString& with,
                          QString& limit);
  void Align(SelectText& text, const Select& select) const;
  static SelectText::Block Alone(const SelectText::Block& block, const QString& with, const QString& limit);
  QString SortKeys(const std::vector<SortKey>& keys, const BoundSelect* outputs);
  QString Sorted(QString text, DataType type, bool descending, bool nullsFirst, bool notNull) const;
  QString Sorted(const QString& text, const SortKey& key) const;
  QString Limit(const Select& select);

  // emitter_grouping.cpp
  void GroupBefore(const Select& select, const QString& groupBy, Rows& rows);
  QStringList RanksToKeep(const Select& select);

  // emitter_sources.cpp: FROM and WHERE
  Rows Sources(const Select& select, const BoundSelect& bound);
  QString Source(int place, const TableSource& written, const BoundSelect& bound);
  void TakeFilters(int place, SelectText& text, const BoundSelect& bound);
  QString Joined(const std::vector<TableSource>& from, const BoundSelect& bound, size_t& next);
  QString OuterJoined(const Select& select, const BoundSelect& bound,
                      const std::map<int, std::vector<const Expr*>>& marked);
  bool TakeLimit(const Expr& condition, QStringList& limits);
  QString DerivedColumns(const BoundSelect& bound) const;
  void ReadThrough(const BoundSelect& bound, const QString& derived);
  void Derive(const BoundSelect& bound, Rows& rows, const QStringList& further = {});
  Rows Filters(const Expr& where);

  // emitter_hierarchy.cpp: CONNECT BY
  void Climb(const Select& select, const BoundSelect& bound, Rows& rows, const std::vector<const Expr*>& filters);
  QString HierarchyValue(const Expr& expr);
  QString FromParent(const Expr& expr);
  QString IsLeaf();
  QString OnPath(const QString& path, const QString& row) const;

  // emitter_expressions.cpp
  QString Value(const Expr& expr, DataType wanted = NoType);
  QString Plain(const Expr& expr, DataType type);
  QString Converted(const QString& text, DataType from, DataType to) const;
  QString Function(const QString& name, DataType result, const QStringList& arguments) const;  // of the dialect
  QString Typed(const QString& value, DataType type) const;  // with a cast, for a server
  QString AsValue(const QString& condition) const;
  QString Concatenated(const Expr& expr);
  static double IntervalDays(const Expr& interval);
  QString Column(int source, const QString& name) const;
  QString Bind(const QString& name, DataType type);
  QString Sum(const Expr& expr, DataType type);
  QString Case(const Expr& expr, DataType type);
  QString Choice(const Expr& expr, DataType type);
  QString Subquery(const Select& select, const std::vector<DataType>* types = nullptr);

  // emitter_single_rows.cpp
  bool GivesOneRow(const Select& select) const;
  QString SingleRow(const Select& select, const std::vector<DataType>* types = nullptr);  // ORA-01427 for a second row

  // emitter_functions.cpp
  QString Call(const Expr& call, DataType type);
  QString StoredCall(const Expr& call, const Routine& routine);
  static DataType ArgumentType(char letter, const Expr& call, DataType type);
  QString Argument(const Expr& argument, DataType wanted);
  QString Over(const WindowClause& window);
  QString ListAggregate(const Expr& call);

  // emitter_conditions.cpp
  QString Condition(const Expr& expr);
  QString Compare(const Expr& left, const QString& sign, const Expr& right);
  QString CompareRows(const Expr& left, const QString& sign, const Expr& right);
  QString CompareAll(const Expr& left, const QString& sign, const Expr& right);
  QString In(const Expr& expr);
  QString Like(const Expr& expr);

  // emitter_server.cpp: what only a server needs
  QStringList RowNumbers(const Select& select, const BoundSelect& bound) const;
  bool ConnectionCanSort(const SelectText& text, const Select& select) const;
  void SortOnServer(SelectText& text, const Select& select);
  QString ServerArithmetic(const Expr& expr, DataType type);
  QString ServerAggregate(const Expr& call, const QString& function);
  QString ServerListAggregate(const Expr& call);

  // emitter_server_definitions.cpp
  QString ServerDefine(const Statement& statement);
  QString ServerColumn(const ColumnDefinition& column, QString& before);
  QString ServerCreateTable(const Definition& define, const QString& name);
  QString ServerAlterTable(const Definition& define, const QString& name);

  // emitter_definitions.cpp
  static QString NameList(const QStringList& names);
  QStringList Rules(const Definition& define);
  QString ColumnText(const ColumnDefinition& column);
  QString CreateTable(const Definition& define, const QString& table);
  QString AlterTable(const Definition& define, const QString& table);

  // emitter_changes.cpp
  QString Insert(const Statement& statement);
  QString Update(const Statement& statement);
  QString Delete(const Statement& statement);
  QString Target() const;
  QString ChangedRows(const Statement& statement, const BoundSource& target);
  QString Returning(const Statement& statement);
  QString Fitted(const QString& value, const CatalogueColumn& column) const;
  QString Stored(const Expr& value, const CatalogueColumn& column);
  QString StoredRow(const Select& select, std::span<const CatalogueColumn* const> columns);

  Binding& binding_;
  const ViewTexts& views_;
  std::vector<BindPlace>& binds_;
  const bool server_;
  std::set<int> numbered_;  // the views and subqueries that bring a column "~row"
  std::deque<Hierarchy> hierarchies_;
  Hierarchy* hierarchy_ = nullptr;                  // of the block that is written
  QString rownum_;                                  // what ROWNUM reads there
  std::unordered_map<const Expr*, QString> known_;  // expressions that a derived table has computed
  // Of aggregates with KEEP: the column that is 1 in the rows that count.
  std::unordered_map<const Expr*, QString> ranks_;
  std::vector<const Expr*>* filters_ = nullptr;  // conditions of the block's WHERE that a source may take in
  int made_ = 0;                                 // numbers the derived tables
  bool returning_ = false;                       // columns stand without their table
};

void WalkExpr(const Expr& expr, const std::function<void(const Expr&)>& visit);
QString QuotedName(const QString& name);               // "NAME"
QString TextLiteral(const QString& text);              // 'it''s'
QString ServerRowNumber(const CatalogueTable& table);  // the column that holds it on a server, in quotes
