// Refuses columns that a grouped query does not group by: the engine would answer with those of any row.
#include "platform/sql/binder.h"
#include "platform/sql/binder_functions.h"
#include "platform/sql/ora_errors.h"

// Compares by shape after binding: kind, text, source and arguments, down the tree. The path
// counts for calls alone, so a column written with or without its table matches if Source and Text
// agree. An expression with a subquery equals nothing, not even itself.
static bool Same(const Expr& a, const Expr& b) {
  if (a.What != b.What || a.Text != b.Text || a.Source != b.Source || a.Args.size() != b.Args.size() || a.Query ||
      b.Query)
    return false;
  if (a.What == Expr::Call && a.Path != b.Path) return false;
  return std::equal(a.Args.begin(), a.Args.end(), b.Args.begin(),
                    [](const ExprPtr& x, const ExprPtr& y) { return Same(*x, *y); });
}

void Binder::CheckGrouping(const Select& select, const BoundSelect& bound) const {
  const int number = select.GroupBy.empty() ? 937 : 979;

  const std::function<void(const Expr&)> check = [&](const Expr& expr) {
    // The whole expression is tried before its parts: with GROUP BY A + B, the output (A + B) * 2
    // passes, while A alone is refused.
    if (std::any_of(select.GroupBy.begin(), select.GroupBy.end(), [&](const ExprPtr& key) { return Same(*key, expr); }))
      return;
    // A name from an enclosing query is not among these sources and stays allowed.
    if (expr.What == Expr::Name && std::count(bound.Sources.begin(), bound.Sources.end(), expr.Source))
      ThrowOra(number, expr.Offset);
    if (expr.What == Expr::Call && !expr.Over) {
      const FunctionRule* rule = FindFunction(expr.Path);
      // What an aggregate takes in need not be grouped.
      if (rule && rule->What == FunctionRule::Aggregate) return;
    }
    for (const ExprPtr& argument : expr.Args) check(*argument);
  };
  for (const OutputColumn& output : bound.Outputs) {
    if (output.What) {
      check(*output.What);
    } else if (std::none_of(select.GroupBy.begin(), select.GroupBy.end(), [&](const ExprPtr& key) {
                 return key->Source == output.Source && key->Text == output.Origin;
               })) {
      ThrowOra(number, select.Offset);
    }
  }
  if (select.Having) check(*select.Having);
  for (const SortKey& key : select.OrderBy) {
    if (!select.GroupBy.empty()) check(*key.What);  // a single row of aggregates may be sorted by anything
  }
}
