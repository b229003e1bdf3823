// The parser's own class: a place in a token list and one function for each construct. Only the parser*.cpp files
// use it; everybody else calls parser.h.
#pragma once
#include "platform/sql/lexer.h"
#include "platform/sql/syntax.h"

inline ExprPtr Make(Expr::Kind what, int offset, const QString& text = {}) {
  auto expr = std::make_unique<Expr>(what, offset);
  expr->Text = text;
  return expr;
}

class Reader {
 public:
  Reader(const TokenList& tokens, int position) : tokens_(tokens), at_(position) {}
  int Position() const { return at_; }

  // parser_expressions.cpp
  ExprPtr Value();      // what stands in a select list: no comparison
  ExprPtr Condition();  // what stands behind WHERE: ORA-00920 when it compares nothing
  ExprPtr Anything();   // either, as blocks have it
  SqlType Type();       // parser_definitions.cpp

  // parser_selects.cpp
  SelectPtr Query();                // with WITH, set operators, ORDER BY, FOR UPDATE
  std::vector<SortKey> SortKeys();  // behind ORDER BY

  // parser_statements.cpp
  Definition StoredTable();  // a CREATE TABLE as the engine keeps it
  Statement Whole();         // to the end of the text
  Statement Inner();         // SELECT and the writing statements

 private:
  struct Nesting {  // one level deeper for as long as it lives
    explicit Nesting(Reader& reader);
    ~Nesting() { --reader_.depth_; }
    Reader& reader_;
  };

  // Tokens
  const Token& Now() const { return tokens_[at_]; }
  const Token& Next(int steps = 1) const { return tokens_[at_ + steps]; }
  bool Sees(QStringView word) const { return Now().Is(word); }
  bool Takes(QStringView word) {
    if (!Sees(word)) return false;
    ++at_;
    return true;
  }
  bool TakesAll(std::initializer_list<QStringView> words);  // all or none
  void Expect(QStringView word, int ora) {
    if (!Takes(word)) Fail(ora);
  }
  [[noreturn]] void Fail(int ora, const QString& detail = {}) const;
  bool SeesName() const;  // a plain name that is no reserved word, or a quoted one
  QString NameOr(int ora);
  QStringList PathOr(int ora);  // names joined by dots
  QStringList NamesInParentheses(int ora);
  int Integer();
  bool SeesSelect(int steps = 0) const;  // a query begins here, also in parentheses

  // Expressions
  void MustCompare(const Expr& expr) const;  // ORA-00920 unless it is a condition
  ExprPtr Or();
  ExprPtr And();
  ExprPtr Not();
  ExprPtr Predicate();
  ExprPtr RightSide();  // of a comparison: a value, ANY (…), ALL (…)
  ExprPtr Sum();
  ExprPtr Product();
  ExprPtr Signed();
  ExprPtr Primary();
  ExprPtr Parentheses();
  // parser_calls.cpp
  ExprPtr Keyword();  // CASE, CAST, DATE '…' and their like; null when the word begins none
  ExprPtr Case();
  ExprPtr Interval();
  ExprPtr Trim();
  ExprPtr NameOrCall();
  void Arguments(Expr& call);
  void AfterCall(Expr& call);
  std::unique_ptr<WindowClause> Over();
  std::vector<ExprPtr> Values(int ora);  // a, b, c

  // Selects
  SelectPtr Term();  // one member of a set operation
  SelectPtr Core();
  SelectPtr PlainCore();
  void SpreadGroupingSets(SelectPtr& first, int start);  // parser_grouping.cpp
  void SetOperators(SelectPtr& first);
  void Ending(SelectPtr& query);  // ORDER BY, FETCH, FOR UPDATE
  void With(Select& query);
  void Items(Select& query);
  void Hierarchy(Select& query);
  void Grouping(Select& query);
  std::vector<TableSource> Sources();
  void Joined(std::vector<TableSource>& sources);  // one source and those joined to it
  TableSource Source();
  void SourceAlias(TableSource& source);
  ExprPtr GroupKey();
  void IntoTargets();
  QStringList Targets();  // behind INTO

  // Statements: parser_statements.cpp, parser_definitions.cpp
  Statement Insert();
  Statement Update();
  Statement Delete();
  Statement Lock();
  Statement SetTransaction();
  Statement AlterUser();
  void Target(Statement& statement);  // table and alias
  SelectPtr RowsOfValues();
  ExprPtr NewValue();
  void WhereAndReturning(Statement& statement);
  Statement Define();
  void CreateTable(Definition& table);
  void TableItem(Definition& table);
  void ColumnItem(Definition& table);
  void CreateView(Definition& view);
  void CreateIndex(Definition& index);
  void SequenceOptions(Definition& sequence);
  void AlterTable(Definition& change);
  ExprPtr DefinedBy(bool condition);  // DEFAULT, CHECK or AS; null in a stored table, where the engine's words stand
  ForeignKey References(const QStringList& columns);
  void SkipRest();  // options that say nothing here: storage and the like

  const TokenList& tokens_;
  int at_ = 0;
  int depth_ = 0;
  bool stored_ = false;
  int repeated_ = 0;                   // queries read again for their grouping sets
  bool loose_ = false;                 // an expression of a block: variables may be true or false
  mutable std::vector<int> partners_;  // of each opening parenthesis, filled on first use
  // What SELECT … INTO names; only the outermost select of a statement may.
  QStringList into_;
  bool bulkInto_ = false, mayInto_ = false;
};
