// Aggregates of aggregates, and KEEP (DENSE_RANK FIRST …).
#include "platform/sql/binder_functions.h"
#include "platform/sql/emitter.h"

// Prepares aggregates that cannot be written as they stand, by moving part of their work into
// columns computed beforehand. Both methods gather the outermost aggregates without OVER from the
// items, HAVING and ORDER BY. GroupBefore leaves the columns in known_, RanksToKeep leaves them in
// ranks_, and both have to run before those aggregates are written.
static bool IsAggregate(const Expr& expr) {
  const FunctionRule* rule = expr.What == Expr::Call && !expr.Over ? FindFunction(expr.Path) : nullptr;
  return rule && rule->What == FunctionRule::Aggregate;
}

// The descent ends at an aggregate: of MAX(COUNT(*)) only MAX is found, and the count stays its
// argument.
static void CollectAggregates(const Expr& expr, std::vector<const Expr*>& found) {
  if (IsAggregate(expr)) {
    found.push_back(&expr);
    return;
  }
  for (const ExprPtr& argument : expr.Args) CollectAggregates(*argument, found);
}

static std::vector<const Expr*> AggregatesOf(const Select& select) {
  std::vector<const Expr*> found;
  for (const SelectItem& item : select.Items) CollectAggregates(*item.What, found);
  if (select.Having) CollectAggregates(*select.Having, found);
  for (const SortKey& key : select.OrderBy) CollectAggregates(*key.What, found);
  return found;
}

// MAX(COUNT(*)) … GROUP BY: the groups become rows, and the outer aggregates run over these.
void Emitter::GroupBefore(const Select& select, const QString& groupBy, Rows& rows) {
  const QString name = "~g" + QString::number(++made_);
  QStringList columns;
  std::vector<std::pair<const Expr*, QString>> known;
  for (const Expr* aggregate : AggregatesOf(select)) {
    for (const ExprPtr& argument : aggregate->Args) {
      // A star needs no column, since the outer aggregate then counts the rows of the derived
      // table.
      if (argument->What == Expr::Star) continue;
      const QString column = QuotedName("~" + QString::number(columns.size()));
      columns.append(Value(*argument) + " AS " + column);
      known.emplace_back(argument.get(), QuotedName(name) + '.' + column);
    }
  }
  // Entered only after all arguments are written, because these names exist only outside the
  // derived table.
  known_.insert(known.begin(), known.end());
  rows.From = "(SELECT " + columns.join(", ") + rows.FromWhere() + groupBy + ") AS " + QuotedName(name);
  // The conditions are now inside the derived table and would otherwise be applied a second time.
  rows.Where.clear();
}

// MAX(x) KEEP (DENSE_RANK LAST ORDER BY d): each row gets its rank within the group, and the first ones count.
QStringList Emitter::RanksToKeep(const Select& select) {
  QStringList columns, partition;
  // The ranks start anew in each group. RANK gives 1 to all rows that tie for the first place, so
  // all of them count.
  for (const ExprPtr& key : select.GroupBy) partition.append(Value(*key));
  for (const Expr* aggregate : AggregatesOf(select)) {
    if (aggregate->Keep.empty()) continue;
    QStringList order;
    for (const SortKey& key : aggregate->Keep) {
      const bool nullsFirst = key.Nulls == SortKey::Default ? key.Descending : key.Nulls == SortKey::First;
      // For LAST both the direction and the place of the nulls are reversed, so that the last row
      // gets rank 1: ascending with nulls last becomes descending with nulls first.
      order.append(Sorted(Value(*key.What), key.What->Type, key.Descending != aggregate->KeepLast,
                          nullsFirst != aggregate->KeepLast, false));
    }
    const QString column = "~k" + QString::number(columns.size());
    columns.append("RANK() OVER (" + (partition.isEmpty() ? "" : "PARTITION BY " + partition.join(", ") + ' ') +
                   "ORDER BY " + order.join(", ") + ") AS " + QuotedName(column));
    ranks_[aggregate] = QuotedName(column);
  }
  return columns;
}
