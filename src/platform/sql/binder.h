// Gives every name of a statement its column and every expression its type, and refuses what the database does not
// know. The emitter writes the engine's SQL from what stands here.
#pragma once
#include <deque>

#include "platform/sql/catalogue.h"
#include "platform/sql/translation.h"

constexpr DataType NoType = DataType(-1);  // of NULL and of binds: they take the type of what they meet

struct BoundSource {                      // a table, view, subquery or function in a FROM, or the table that is written
  QString Name = {};                      // what qualifies its columns in the statement
  QString Alias = {};                     // the same for the engine: unique in the statement
  const CatalogueTable* Table = nullptr;  // of tables and views
  QString Member = {};                    // the engine's name of a WITH member
  QString System = {};                    // the engine's query for one of Oracle's own views
  std::vector<CatalogueColumn> Own = {};  // columns of everything that is no table or view
  std::vector<bool> Used = {};            // which of Columns() the statement reads
  bool RowidUsed = false;
  bool Nullable = false;  // may be missing in an outer join
  // The emitter's: a derived table that holds its columns for the moment, or the expressions behind them.
  QString Through = {};
  QStringList Behind = {};

  const std::vector<CatalogueColumn>& Columns() const { return Table ? Table->Columns() : Own; }
  const CatalogueColumn* Find(const QString& column) const;
  bool Stored() const { return Table && !Table->IsView; }
  bool IsDual() const { return Own.size() == 1 && Own[0].Name == "DUMMY"; }
};

struct OutputColumn {
  CatalogueColumn Column = {};  // named so that no other output has its name
  const Expr* What = nullptr;   // null for what a * brought: then it is the column Origin of Source
  int Source = -1;
  QString Origin = {};
};

struct BoundSelect {
  std::vector<int> Sources = {};  // places in Binding::Sources, in the order of the FROM
  std::vector<OutputColumn> Outputs = {};
  std::vector<DataType> Types = {};  // of the outputs, common to all selects of a UNION
  QStringList Members = {};          // the engine's names of its WITH members
  bool Grouped = false;              // GROUP BY or an aggregate
  bool Windows = false;              // analytic functions
  bool Rownum = false;
  bool Nested = false;  // an aggregate of aggregates
  bool Keeps = false;   // an aggregate with KEEP
};

struct Binding {
  bool OnServer = false;
  std::deque<BoundSource> Sources = {};
  std::unordered_map<const Select*, BoundSelect> Selects = {};
  int Target = -1;                                   // the source that an INSERT, UPDATE or DELETE writes
  std::vector<const CatalogueColumn*> Columns = {};  // that an INSERT fills
  std::vector<OutputColumn> Returning = {};
  std::unordered_map<const Expr*, const Expr*> Stands = {};  // names in ORDER BY that mean an output's expression
  bool Writes = false;                                       // also a query that takes a number from a sequence
};

struct Routine;

// What the binder asks of the views: their columns, made on first use.
using ViewResolver = std::function<void(const CatalogueTable& view)>;

class Binder {
 public:
  Binder(const Catalogue& catalogue, ViewResolver resolve, const QString& written,
         const VariableTest* isVariable = nullptr)
      : catalogue_(catalogue), resolve_(std::move(resolve)), written_(written), isVariable_(isVariable) {
    result_.OnServer = catalogue.OnServer;
  }
  QString Mark = {};  // ends the names of all sources, so that a view's never meet those of its readers
  Binding Bind(Statement& statement);
  Binding Bind(Select& view);

 private:
  struct MergedColumn {  // of USING: who answers for the name
    int Source, Second = -1;
  };
  struct Scope {
    Scope* Outer = nullptr;
    const Select* Written = nullptr;
    BoundSelect* Block = nullptr;
    std::vector<int> Sources = {};
    QHash<QString, MergedColumn> Merged = {};
    QStringList MergedNames = {};  // in their order in SELECT *
    bool Aliases = false;          // ORDER BY also sees the names of the outputs
    bool Aggregates = false;       // may stand here
    bool Inside = false;           // an aggregate: in a grouped query a further one may stand in it
  };
  struct Member {
    QString Name, EngineName;
    QStringList Names = {};  // of its columns, when it gives them
    std::vector<CatalogueColumn> Columns = {};
  };
  struct Place {
    int Source = -1;
    const CatalogueColumn* Column = nullptr;
  };

  // binder.cpp: queries and changes
  BoundSelect& BindSelect(Select& select, Scope* outer, Member* recursive = nullptr);
  BoundSelect& BindBlock(Select& select, Scope& scope);
  void BindMember(WithMember& written, Scope* outer, BoundSelect& bound);
  Member Finished(Member member, const BoundSelect& query, const Select& written) const;
  void BindOrder(Select& select, Scope& scope, BoundSelect& bound);
  void AddOutputs(SelectItem& item, Scope& scope);
  void AddOutput(int source, const CatalogueColumn& column, Scope& scope);
  void BindDefinition(Definition& define, const Statement& statement);
  void BindInsert(Statement& statement);
  void BindUpdate(Statement& statement, Scope& scope);
  void BindReturning(Statement& statement, Scope& scope);

  // binder_sources.cpp: what stands in a FROM
  void AddSource(TableSource& written, Scope& scope);
  BoundSource TableOrMember(const TableSource& written);
  void JoinByNames(TableSource& written, Scope& scope, size_t before);
  int Keep(BoundSource source, Scope& scope);
  int Target(Statement& statement, Scope& scope);
  const CatalogueTable* FindTable(const QStringList& path, int offset);

  // binder_expressions.cpp: names and types
  void Bind(Expr& expr, Scope& scope);
  void Bind(std::vector<ExprPtr>& exprs, Scope& scope);
  void Bind(std::vector<SortKey>& keys, Scope& scope);
  void BindName(Expr& name, Scope& scope);
  void BindCall(Expr& call, Scope& scope);
  void BindStored(Expr& call, const Routine& routine);
  bool BindSpecial(Expr& name, Scope& scope);
  Place FindColumn(const Expr& name, Scope& scope);
  void Take(Expr& name, const Place& place);
  CatalogueColumn Describe(const Expr& expr) const;
  [[noreturn]] void Unknown(const Expr& name, Scope& scope) const;
  [[noreturn]] static void UnknownColumn(const QString& name, int offset, const CatalogueTable& table);

  // binder_grouping.cpp
  void CheckGrouping(const Select& select, const BoundSelect& bound) const;

  const Catalogue& catalogue_;
  ViewResolver resolve_;
  const QString& written_;
  const VariableTest* isVariable_;
  Binding result_;
  std::vector<Member> members_;
  QHash<QString, int> aliases_;
  std::set<std::pair<const BoundSelect*, QString>> numbered_;  // the sequences that each block takes a number from
};

bool IsDefault(const Expr& value);  // DEFAULT in place of a value

// The type that both can be read as; NoType gives way, and a text holds everything.
DataType CommonType(DataType a, DataType b);
// A text as the engine writes a number or date.
QString ReadAs(const QString& text, DataType type);  // throws when it is no such value
bool ReadsAs(const QString& text, DataType type);
inline bool IsText(DataType type) { return type == DataType::Text || type == DataType::Memo; }
