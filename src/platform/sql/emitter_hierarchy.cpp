// CONNECT BY: two derived tables, one of all rows that the FROM gives and one, recursive, of those that are reached.
#include "platform/sql/emitter.h"
#include "platform/sql/ora_errors.h"

// Writes a hierarchical query as a recursive one and leaves the rest of the select to read from
// its result. Climb builds both tables and carries along what depends on the way down;
// HierarchyValue and IsLeaf then write LEVEL, PRIOR and the leaf test. They share the state behind
// hierarchy_: the texts for the level and the prior row change with the part being written, and
// ReadThrough changes the alias that columns are read from. So the order of the steps in Climb
// matters.
static bool HasPrior(const Expr& condition) {
  bool found = false;
  WalkExpr(condition, [&](const Expr& expr) { found |= expr.What == Expr::Unary && expr.Text == "PRIOR"; });
  return found;
}

// The path holds the numbers of all rows from the root down: on a server in an array, else in a text.
QString Emitter::OnPath(const QString& path, const QString& row) const {
  // The slashes on both sides keep 1 from being found in 12: '/1/' is not in '/12/7/'.
  const QString id = QuotedName(row) + ".\"~id\"";
  return server_ ? id + " = ANY(" + path + ')' : "instr(" + path + ", '/' || " + id + " || '/') > 0";
}

void Emitter::Climb(const Select& select, const BoundSelect& bound, Rows& rows,
                    const std::vector<const Expr*>& filters) {
  // The reference and hierarchy_ stay in use while conditions are written, so the container must
  // keep its elements in place if another is added meanwhile.
  Hierarchy& own = hierarchies_.emplace_back();
  hierarchy_ = &own;
  const QString number = QString::number(++made_);
  const QString all = "~a" + number, tree = "~t" + number, row = "~n" + number, parent = "~p" + number;
  own.Written = &select;
  own.Block = &bound;
  own.Rows = all;
  own.Tree = tree;

  // A table's own row numbers let the engine use its indexes; any other rows are numbered once and kept.
  const int first = bound.Sources[0];
  const bool stored = bound.Sources.size() == 1 && binding_.Sources[size_t(first)].Stored();
  const QString id = stored ? Column(first, "ROWID") : Typed("ROW_NUMBER() OVER ()", DataType::Number);
  // The conditions in rows.Where up to now go into this table and so decide which rows can be in
  // the tree at all. The filters are applied only after it is built.
  rows.With = QuotedName(all) + (stored ? " AS NOT MATERIALIZED (" : " AS MATERIALIZED (") + "SELECT " +
              DerivedColumns(bound) + ", " + id + " AS \"~id\"" + rows.FromWhere() + "), ";

  // These values depend on the way down and cannot be computed from a finished row, so each one
  // used outside CONNECT BY gets a column "~k…" of the tree.
  std::vector<const Expr*> kept;
  const auto collect = [&](const Expr& expr) {
    WalkExpr(expr, [&](const Expr& part) {
      const bool above = part.What == Expr::Unary && (part.Text == "CONNECT_BY_ROOT" || part.Text == "PRIOR");
      if (above || (part.What == Expr::Call && part.Path.last() == "SYS_CONNECT_BY_PATH")) kept.push_back(&part);
    });
  };
  for (const SelectItem& item : select.Items) collect(*item.What);
  for (const SortKey& key : select.OrderBy) collect(*key.What);
  for (const ExprPtr& key : select.GroupBy) collect(*key);
  for (const Expr* filter : filters) collect(*filter);

  ReadThrough(bound, row);
  const QString rowId = QuotedName(row) + ".\"~id\"", path = QuotedName(parent) + ".\"~path\"";
  // The path '/1/' and the row 5 give '/1/5/', and on a server the array {1} becomes {1,5}.
  const QString longer = path + " || " + rowId + (server_ ? "" : " || '/'");
  QString start = ", 1 AS \"LEVEL\", " + (server_ ? "ARRAY[" + rowId + "]::numeric[]" : "'/' || " + rowId + " || '/'") +
                  " AS \"~path\"";
  // The two halves of the UNION ALL are matched by position, so whatever is added to the start
  // must be added here in the same order.
  QString next;
  // Level and Prior must point at the parent before CONNECT BY is written, because its LEVEL is
  // that of the new row and its PRIOR reads the row above.
  own.Level = QuotedName(parent) + ".\"LEVEL\" + 1";
  own.Prior = parent;
  QString connect = Condition(*select.ConnectBy);
  next = ", " + own.Level + ", ";
  // With NOCYCLE a row on its own path is not joined. With PRIOR alone it raises Oracle's error
  // for a loop. Without PRIOR rows may repeat, as in LEVEL <= 3 over DUAL, so the path neither
  // grows nor is tested.
  if (select.NoCycle) {
    connect += " AND NOT (" + OnPath(path, row) + ')';
    next += longer;
  } else if (HasPrior(*select.ConnectBy)) {
    const QString loop = Function("ora_fail", DataType::Number, { "1436" });
    // Both branches of the CASE need one type, so on a server the failing call is put in an array
    // too.
    next += "CASE WHEN " + OnPath(path, row) + " THEN " + (server_ ? "ARRAY[" + loop + ']' : loop) + " ELSE " + longer +
            " END";
  } else {
    next += path;
  }
  QString order = " ORDER BY \"LEVEL\" DESC";  // each row is followed by those below it
  for (size_t i = 0; i < kept.size(); ++i) {
    const Expr& expr = *kept[i];
    const QString name = "~k" + QString::number(i), before = QuotedName(parent) + '.' + QuotedName(name);
    if (expr.What == Expr::Unary && expr.Text == "PRIOR") {
      // A root has no row above it. The null gets a type because it sets the type of the column
      // for the rows below.
      start += ", " + Typed("NULL", expr.Type) + " AS " + QuotedName(name);
      next += ", " + Typed(FromParent(*expr.Args[0]), expr.Type);
      known_[&expr] = QuotedName(tree) + '.' + QuotedName(name);
      continue;
    }
    const QString value = Value(*expr.Args[0]);
    const bool root = expr.What == Expr::Unary;
    const QString separator = root ? QString() : Value(*expr.Args[1]);
    // CONNECT_BY_ROOT takes its value at the root and hands it down unchanged. A path starts with
    // the separator and grows at each level: '/A', then '/A/B'.
    start +=
        ", " + (root ? value : Function("ora_concat", expr.Type, { separator, value })) + " AS " + QuotedName(name);
    next += ", " + (root ? before : Function("ora_concat", expr.Type, { before, separator, value }));
    known_[&expr] = QuotedName(tree) + '.' + QuotedName(name);
  }
  const auto siblingKey = [&](const Expr& key) {  // the binder has made a number of a key that the answer holds
    if (key.What != Expr::NumberValue) return Value(key);
    const OutputColumn& output = bound.Outputs[size_t(key.Text.toInt() - 1)];
    return output.What ? Value(*output.What) : Column(output.Source, output.Origin);
  };
  QStringList siblings;
  for (size_t i = 0; select.Siblings && i < select.OrderBy.size(); ++i) {
    const QString name = "~s" + QString::number(i), value = siblingKey(*select.OrderBy[i].What);
    // The server sorts by the value itself inside ROW_NUMBER; otherwise the value is carried as a
    // column "~s…" that the ORDER BY of the recursive query can name.
    siblings.append(Sorted(server_ ? value : QuotedName(name), select.OrderBy[i]));
    if (server_) continue;
    start += ", " + value + " AS " + QuotedName(name);
    next += ", " + value;
    order += ", " + siblings.last();
  }
  // A server finds the rows level by level. Each gets the places of all its ancestors among their siblings, and is
  // sorted by them afterwards; a mere count of levels needs no order.
  const bool placed = server_ && (HasPrior(*select.ConnectBy) || !binding_.Sources[size_t(first)].IsDual());
  if (server_) order.clear();
  if (placed) {
    // The row number comes last and settles ties, so no two rows of a step share a place. The
    // places count through a whole step, yet as arrays they sort correctly: [1], [1,1], [1,2],
    // [1,2,1] puts each row right before its descendants.
    const QString place = "ROW_NUMBER() OVER (ORDER BY " + (siblings << rowId).join(", ") + ')';
    start += ", ARRAY[" + place + "] AS \"~order\"";
    next += ", " + QuotedName(parent) + ".\"~order\" || " + place;
  }
  // START WITH, written next, applies to roots, whose level is 1. The recursive half already holds
  // its own text for the level.
  own.Level = "1";
  const QString from = " FROM " + QuotedName(all) + " AS " + QuotedName(row);
  rows.With += QuotedName(tree) + " AS (SELECT " + QuotedName(row) + ".*" + start + from;
  if (select.StartWith) rows.With += " WHERE " + Condition(*select.StartWith);
  rows.With += " UNION ALL SELECT " + QuotedName(row) + ".*" + next + " FROM " + QuotedName(tree) + " AS " +
               QuotedName(parent) + " JOIN " + QuotedName(all) + " AS " + QuotedName(row) + " ON " + connect + order +
               ')';

  // From here on the columns, the level and the kept values are read from the finished tree.
  ReadThrough(bound, tree);
  own.Level = QuotedName(tree) + ".\"LEVEL\"";
  own.Prior = {};
  rows.From =
      placed ? "(SELECT * FROM " + QuotedName(tree) + " ORDER BY \"~order\") AS " + QuotedName(tree) : QuotedName(tree);
  // The old conditions are already inside the first table. A filter removes only the row itself,
  // and those below it stay.
  rows.Where.clear();
  for (const Expr* filter : filters) rows.Where.append(Condition(*filter));
}

// Reads the expression through the prior row and then goes back. Only the alias of the first
// source is remembered, so all sources of the block must be read through the same one.
QString Emitter::FromParent(const Expr& expr) {
  const QString through = binding_.Sources[size_t(hierarchy_->Block->Sources[0])].Through;
  ReadThrough(*hierarchy_->Block, hierarchy_->Prior);
  const QString value = Value(expr);
  ReadThrough(*hierarchy_->Block, through);
  return value;
}

// Whether CONNECT BY finds nothing below the row of the tree.
QString Emitter::IsLeaf() {
  // A copy of the whole state, since the condition is written as if for a child of the tree's row,
  // one level deeper. It has to be put back before returning, or later columns would be read from
  // the child.
  const Hierarchy own = *hierarchy_;
  const QString child = "~c" + QString::number(++made_);
  hierarchy_->Level = own.Level + " + 1";
  hierarchy_->Prior = own.Tree;
  ReadThrough(*own.Block, child);
  QString condition = Condition(*own.Written->ConnectBy);
  // A child that NOCYCLE would leave out does not count, so a row whose only children are on its
  // path is a leaf.
  if (own.Written->NoCycle) condition += " AND NOT (" + OnPath(QuotedName(own.Tree) + ".\"~path\"", child) + ')';
  ReadThrough(*own.Block, own.Tree);
  *hierarchy_ = own;
  return "(NOT EXISTS (SELECT 1 FROM " + QuotedName(own.Rows) + " AS " + QuotedName(child) + " WHERE " + condition +
         "))";
}

QString Emitter::HierarchyValue(const Expr& expr) {
  if (!hierarchy_) ThrowOra(1788, expr.Offset);
  if (expr.What == Expr::Unary) return FromParent(*expr.Args[0]);
  // While the tree is built the level is a sum, and without the parentheses LEVEL * 2 would double
  // only the 1.
  if (expr.Text == "LEVEL") return hierarchy_->Level.contains('+') ? '(' + hierarchy_->Level + ')' : hierarchy_->Level;
  return expr.Text == "CONNECT_BY_ISLEAF" ? AsValue(IsLeaf()) : "0";
}
