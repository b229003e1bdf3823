// Values inside a PL/SQL block: computes expressions, writes targets, calls procedures. What only the block knows
// (elements of collections, cursors, booleans) is put in as values; the database computes the rest.
#pragma once
#include "platform/sql/block_program.h"
#include "platform/sql/block_variables.h"

struct Routine;

class BlockEvaluator {
 public:
  BlockEvaluator(Connection& database, const TokenList& tokens, ParamList& binds)
      : database_(database), tokens_(tokens), binds_(binds) {}

  QVariant Value(const TokenRange& expression);
  QVariantList Values(const TokenRange& list);
  bool IsTrue(const TokenRange& condition);
  QVariant Ask(const QString& expression, ParamList& params);  // without variables

  // The SQL of a range of tokens with its values. In a statement plain variables stay names, since columns come first.
  QString Compose(const TokenRange& range, ParamList& params, bool isStatement);

  // VARCHAR2(10), V%TYPE, STUDIUM.SIDENT%TYPE, STUDIUM%ROWTYPE, a type of collections.
  BlockVariable NewVariable(const TokenRange& type);
  void SetVariable(BlockVariable& variable, const TokenRange& value);
  void Assign(const TokenRange& target, const QVariant& value);
  void AssignRow(const TokenRange& targets, const RowSet& rows, int row);               // also into one record
  void AssignRows(const TokenRange& targets, const RowSet& rows, int first, int last);  // into collections
  void Call(const TokenRange& call);  // a procedure or a method of a collection

  std::vector<TokenRange> Split(const TokenRange& list) const;  // at the commas outside parentheses
  int Closing(int open) const;                                  // the place of the parenthesis that closes this one
  BlockVariable* VariableAt(int token);

  BlockScopes Scopes;
  std::vector<const DbError*> Errors;  // of the handlers that are running
  int Changed = 0;                     // SQL%ROWCOUNT

 private:
  struct Known {
    QVariant Value;
    bool IsCondition = false;
  };
  std::optional<Known> ValueOfBlock(int& at);
  std::optional<Known> Attribute(int& at, const BlockVariable* cursor);
  std::optional<Known> Element(int& at, const BlockVariable& collection);
  bool IsCall(const TokenRange& range, QStringList& path, TokenRange& arguments) const;
  QVariant CallProcedure(const QStringList& path, const TokenRange& arguments, int place);  // gives a function's result
  QVariant CallFunction(const Routine& function, const TokenRange& arguments);
  void ChangeCollection(BlockVariable& collection, const QString& method, const TokenRange& arguments);
  CollectionKey KeyOf(const TokenRange& expression);

  Connection& database_;
  const TokenList& tokens_;
  ParamList& binds_;
};
