// Where a query reads: FROM and WHERE, joins with (+), and the limits that ROWNUM sets.
#include "platform/sql/emitter.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/stored_code.h"

QString Emitter::Rows::FromWhere() const {
  return (From.isEmpty() ? "" : " FROM " + From) + (Where.isEmpty() ? "" : " WHERE " + Where.join(" AND "));
}

// The OFFSET keeps the engine from taking the LIMIT for that of an outer query, behind its ORDER BY.
QString Emitter::Rows::Limit(bool server) const {
  // Several limits must all hold, so the smallest counts: 10 and 4 give "LIMIT min(10, 4) OFFSET
  // 0". A single limit is written bare, because the engine's min with one argument is an
  // aggregate.
  return Limits.isEmpty()
             ? ""
             : " LIMIT " + (Limits.size() == 1 ? Limits[0] : (server ? "LEAST(" : "min(") + Limits.join(", ") + ')') +
                   " OFFSET 0";
}

static void Split(const Expr& condition, std::vector<const Expr*>& parts) {
  if (condition.What != Expr::Binary || condition.Text != "AND") {
    parts.push_back(&condition);
    return;
  }
  for (const ExprPtr& side : condition.Args) Split(*side, parts);
}

// Visits a node before its arguments and follows Args alone. A subquery is not entered, so a
// visitor that cares about one has to look at Query itself.
void WalkExpr(const Expr& expr, const std::function<void(const Expr&)>& visit) {
  visit(expr);
  for (const ExprPtr& argument : expr.Args) WalkExpr(*argument, visit);
}

// The source whose rows may be missing, when the condition carries a (+).
static int Marked(const Expr& condition) {
  // Stays -1 when nothing is marked. Several marks on the same source are fine; a second marked
  // source raises ORA-01468.
  int marked = -1;
  WalkExpr(condition, [&](const Expr& expr) {
    if (!expr.OuterMark || expr.Source == marked) return;
    if (marked >= 0) ThrowOra(1468, expr.Offset, "a predicate may reference only one outer-joined table");
    marked = expr.Source;
  });
  return marked;
}

Emitter::Rows Emitter::Sources(const Select& select, const BoundSelect& bound) {
  // While FROM and WHERE are being built, columns must be read by their table aliases. Derive may
  // later point them at a derived table.
  ReadThrough(bound, {});
  rownum_.clear();  // not to be read in a FROM or WHERE
  std::vector<const Expr*> parts, plain, filters;
  if (select.Where) Split(*select.Where, parts);
  std::map<int, std::vector<const Expr*>> marked;
  Rows rows;
  for (const Expr* part : parts) {
    // A ROWNUM condition becomes a limit and must not reach WHERE as well, so it is taken out
    // before the others are sorted.
    if (TakeLimit(*part, rows.Limits)) continue;
    const int source = Marked(*part);
    if (source >= 0) {
      marked[source].push_back(part);
      continue;
    }
    // Below CONNECT BY only what joins tables counts; the rest chooses among the rows found.
    QSet<int> used;
    if (select.ConnectBy) WalkExpr(*part, [&](const Expr& expr) { used.insert(expr.Source); });
    // -1 stands for names and constants without a source. Under CONNECT BY, A.X = B.Y leaves two
    // sources and counts as a join, while A.X = 1 leaves one and goes to the filters for Climb.
    used.remove(-1);
    (select.ConnectBy && used.size() < 2 ? filters : plain).push_back(part);
  }

  // TakeFilters removes conditions from this local list through filters_. The guard puts the outer
  // query's list back even after an exception, so no pointer to the list outlives it.
  const auto back = qScopeGuard([this, before = std::exchange(filters_, &plain)] { filters_ = before; });
  const BoundSource* only = bound.Sources.size() == 1 ? &binding_.Sources[size_t(bound.Sources[0])] : nullptr;
  // DUAL is left out when its column is not read, since a SELECT without FROM also gives one row.
  const bool dual = only && only->IsDual() && !only->Used[0];
  size_t next = 0;
  if (!marked.empty()) {
    rows.From = OuterJoined(select, bound, marked);
  } else if (!dual) {
    rows.From = Joined(select.From, bound, next);
  }
  // WHERE is written after FROM because Source may have moved some of these conditions into a
  // derived table. What is still in the list belongs here.
  for (const Expr* part : plain) rows.Where.append(Condition(*part));
  if (select.ConnectBy) Climb(select, bound, rows, filters);
  return rows;
}

// The rows that an UPDATE or DELETE changes.
Emitter::Rows Emitter::Filters(const Expr& where) {
  std::vector<const Expr*> parts;
  Split(where, parts);
  Rows rows;
  for (const Expr* part : parts) {
    if (!TakeLimit(*part, rows.Limits)) rows.Where.append(Condition(*part));
  }
  return rows;
}

// The sources in bound.Sources must stand in the order in which the tables are written, left to
// right. The index next is shared with the calls for bracketed joins, so the outer level goes on
// after the tables they used.
QString Emitter::Joined(const std::vector<TableSource>& from, const BoundSelect& bound, size_t& next) {
  QString text;
  for (const TableSource& written : from) {
    if (!text.isEmpty()) {
      // Indexed by the value of written.Join, so the order of these texts must follow that enum.
      static const char* joins[] = { ", ", " JOIN ", " LEFT JOIN ", " RIGHT JOIN ", " FULL JOIN ", " JOIN " };
      // On a server a JOIN binds closer than a comma, and needs its ON.
      const bool cross = server_ && !written.On && written.Join != TableSource::Left &&
                         written.Join != TableSource::Right && written.Join != TableSource::Full;
      text += cross ? " CROSS JOIN " : joins[written.Join];
    }
    text += written.Inside.empty() ? Source(bound.Sources[next++], written, bound)
                                   : '(' + Joined(written.Inside, bound, next) + ')';
    if (written.On) text += " ON " + Condition(*written.On);
  }
  return text;
}

// Tables without (+) come first, in their order; the others follow those they are joined to.
QString Emitter::OuterJoined(const Select& select, const BoundSelect& bound,
                             const std::map<int, std::vector<const Expr*>>& marked) {
  QString text;
  std::vector<size_t> waiting;
  QSet<int> placed;
  for (size_t i = 0; i < select.From.size(); ++i) {
    // A (+) cannot be mixed with written joins. The check also ensures that From[i] and Sources[i]
    // are the same table, on which the rest of the method relies.
    if (select.From[i].Join != TableSource::Comma || !select.From[i].Inside.empty())
      ThrowOra(25156, select.From[i].Offset);
    const int source = bound.Sources[i];
    if (marked.count(source)) {
      waiting.push_back(i);
      continue;
    }
    text += (text.isEmpty() ? "" : server_ ? " CROSS JOIN " : ", ") + Source(source, select.From[i], bound);
    placed.insert(source);
  }
  while (!waiting.empty()) {
    // A table is ready when its conditions use only itself, tables already placed, or names from
    // outside this block. With A.ID = B.ID(+) AND B.X = C.X(+), C has to wait for B.
    const auto ready = std::find_if(waiting.begin(), waiting.end(), [&](size_t i) {
      bool all = true;
      for (const Expr* condition : marked.at(bound.Sources[i])) {
        WalkExpr(*condition, [&](const Expr& expr) {
          const bool own = std::count(bound.Sources.begin(), bound.Sources.end(), expr.Source) > 0;
          all &= !own || expr.Source == bound.Sources[i] || placed.contains(expr.Source);
        });
      }
      return all;
    });
    // Each round places one table. If none is ready, the rest wait for each other, and the loop
    // would never end.
    if (ready == waiting.end()) ThrowOra(1416, select.Offset, "two tables cannot be outer-joined to each other");
    const int source = bound.Sources[*ready];
    QStringList conditions;
    // With every table marked there is nothing to stand left of the first LEFT JOIN, so a source
    // of one row takes that place.
    if (text.isEmpty()) text = "(SELECT 1) AS \"~\"";
    text += " LEFT JOIN " + Source(source, select.From[*ready], bound);
    for (const Expr* condition : marked.at(source)) conditions.append(Condition(*condition));
    // Marked conditions go into ON and not into WHERE: B.X(+) = 1 then only decides which rows of
    // B match, and rows without a match are kept.
    text += " ON " + conditions.join(" AND ");
    placed.insert(source);
    waiting.erase(ready);
  }
  return text;
}

// Conditions move into a source that the engine would otherwise read whole: groups, or a UNION that it cannot take
// apart.
void Emitter::TakeFilters(int place, SelectText& text, const BoundSelect& bound) {
  BoundSource& source = binding_.Sources[size_t(place)];
  // Filtering below a LIMIT would change which rows it counts, and filtering below a nullable
  // source would turn rows removed by the condition into missing ones. Such sources keep their
  // conditions outside.
  if (server_ || !filters_ || text.IsPlain() || !text.Limit.isEmpty() || source.Nullable) return;
  // A condition fits if it reads this source, holds no subquery and no name without a source, and
  // uses no other table of the same block. Every block of a UNION must allow filters on each
  // column used, as the condition is copied into all of them.
  const auto fits = [&](const Expr* condition) {
    bool own = false, all = true;
    WalkExpr(*condition, [&](const Expr& expr) {
      all &= !expr.Query && (expr.What != Expr::Name || expr.Source >= 0);
      if (expr.Source == place) {
        own = true;
        const CatalogueColumn* column = source.Find(expr.Text);
        for (const SelectText::Block& block : text.Blocks)
          all &= column && block.Columns.size() == source.Columns().size() &&
                 block.Columns[size_t(column->Position)].Filters;
      } else if (expr.Source >= 0) {
        all &= std::count(bound.Sources.begin(), bound.Sources.end(), expr.Source) == 0;
      }
    });
    return own && all;
  };
  // Conditions that do not fit stay in front in their old order; those from taken onwards are
  // moved.
  const auto taken = std::stable_partition(filters_->begin(), filters_->end(),
                                           [&](const Expr* condition) { return !fits(condition); });
  for (SelectText::Block& block : text.Blocks) {
    if (taken == filters_->end()) return;
    // While Behind is filled, Column answers with the block's own expression at that position. If
    // a block selects DEPT as D, then D = 5 becomes DEPT = 5 inside it. It has to be emptied
    // before the next block and before the outer query is written.
    for (const SelectText::Column& column : block.Columns) source.Behind.append(column.Value);
    for (auto condition = taken; condition != filters_->end(); ++condition) block.Where.append(Condition(**condition));
    source.Behind.clear();
  }
  // Removed here so that Sources does not write the same conditions a second time in the outer
  // WHERE.
  filters_->erase(taken, filters_->end());
}

QString Emitter::Source(int place, const TableSource& written, const BoundSelect& bound) {
  const BoundSource& source = binding_.Sources[size_t(place)];
  const QString alias = QuotedName(source.Alias);
  if (!source.System.isEmpty()) return '(' + source.System + ") AS " + alias;
  if (!source.Member.isEmpty()) return QuotedName(source.Member) + " AS " + alias;
  if (source.Stored())
    return source.Alias == source.Table->Name ? alias : QuotedName(source.Table->Name) + " AS " + alias;
  const auto derived = [&](const SelectText& query) {
    if (query.HasNumbers()) numbered_.insert(place);
    return '(' + query.Text(&source.Used, query.HasNumbers()) + ") AS " + alias;
  };
  if (source.Table) {
    const SelectText& kept = views_.at(source.Table);
    if (kept.IsPlain() || server_) return derived(kept);
    // A copy, because TakeFilters changes the blocks, and the text in views_ may serve other uses
    // of the view.
    SelectText view = kept;
    TakeFilters(place, view, bound);
    return derived(view);
  }
  if (written.What == TableSource::Function)
    return StoredCall(*written.Call, *FindRoutine({ written.Call->Text }, Routine::Table)) + " AS " + alias;
  if (written.Lateral) ThrowOra(3001, written.Offset, "LATERAL");
  SelectText query = Query(*written.Query, true);
  // Must run before a LIMIT is added for the order, because TakeFilters leaves a text with a limit
  // alone. LIMIT -1 itself cuts off nothing.
  TakeFilters(place, query, bound);
  // The order must reach the numbers.
  if (!server_ && bound.Rownum && !query.Order.isEmpty() && query.Limit.isEmpty()) query.Limit = " LIMIT -1 OFFSET 0";
  return derived(query);
}

static bool IsRownum(const Expr& expr) { return expr.What == Expr::Name && expr.Source < 0 && expr.Text == "ROWNUM"; }

// ROWNUM < 5 and the like. A row gets its number only when it is taken, so ROWNUM > 1 never holds.
bool Emitter::TakeLimit(const Expr& condition, QStringList& limits) {
  const auto limit = [&](const Expr& number, const QString& sign) {
    if (number.What == Expr::NumberValue) {
      const double value = number.Text.toDouble();
      // ROWNUM < 5 gives 4, ROWNUM < 4.5 also 4, and ROWNUM <= 4.5 gives 4. ROWNUM <> 5 shares the
      // last branch and gives 4, since the fifth number is never handed out. For > and >=, -1
      // means no limit.
      const double most = sign == "<="   ? std::floor(value)
                          : sign == "="  ? double(value == 1)
                          : sign == ">"  ? (value < 1 ? -1 : 0)
                          : sign == ">=" ? (value <= 1 ? -1 : 0)
                                         : std::max(0.0, std::ceil(value) - 1);
      if (sign.startsWith('>') && most < 0) return;
      // Negative results become 0, because the engine reads a negative LIMIT as no limit at all.
      limits.append(QString::number(qint64(std::max(0.0, most))));
      return;
    }
    // A limit is worked out once for the query, not for each row, so it may not read a column of
    // any source.
    WalkExpr(number, [](const Expr& used) {
      if (used.What == Expr::Name && used.Source >= 0) ThrowOra(976, used.Offset);
    });
    const QString value = Value(number, DataType::Number);
    const QString atLeastNone = server_ ? "GREATEST(0, " : "max(0, ";
    const auto whole = [&](const char* how) {
      return "CAST(" + Function(how, DataType::Number, { value }) + " AS BIGINT)";
    };
    // The value is known only when the statement runs, so the cases are decided in SQL. Here 9e18
    // plays the part of no limit.
    limits.append(sign == "<="   ? atLeastNone + whole("ora_floor") + ')'
                  : sign == "="  ? "(CASE WHEN " + value + " = 1 THEN 1 ELSE 0 END)"
                  : sign == ">"  ? "(CASE WHEN " + value + " < 1 THEN 9e18 ELSE 0 END)"
                  : sign == ">=" ? "(CASE WHEN " + value + " <= 1 THEN 9e18 ELSE 0 END)"
                                 : atLeastNone + whole("ora_ceil") + " - 1)");
  };
  // ROWNUM BETWEEN 2 AND 5 adds the limits 0 and 5. The smaller one wins and no row comes back, as
  // the first row never gets past number 1.
  if (condition.What == Expr::Between && !condition.Negated && IsRownum(*condition.Args[0])) {
    limit(*condition.Args[1], ">=");
    limit(*condition.Args[2], "<=");
    return true;
  }
  if (condition.What != Expr::Binary) return false;
  // Turns the sign when ROWNUM stands on the right: 5 >= ROWNUM is read as ROWNUM <= 5. The keys
  // also serve as the list of signs that can set a limit.
  static const QHash<QString, QString> turned = { { "<", ">" },   { "<=", ">=" }, { ">", "<" },
                                                  { ">=", "<=" }, { "=", "=" },   { "<>", "<>" } };
  if (!turned.contains(condition.Text)) return false;
  if (IsRownum(*condition.Args[0])) {
    limit(*condition.Args[1], condition.Text);
  } else if (IsRownum(*condition.Args[1])) {
    limit(*condition.Args[0], turned[condition.Text]);
  } else {
    return false;
  }
  return true;
}

// Column ID of source 3 becomes "ID@3", so equal column names of two joined tables do not clash.
static QString DerivedName(const QString& column, int source) {
  return QuotedName(column + '@' + QString::number(source));
}

QString Emitter::Column(int place, const QString& name) const {
  const BoundSource& source = binding_.Sources[size_t(place)];
  // Once the block reads through a derived table, the aliases inside it are out of reach, so this
  // case goes before the others.
  if (!source.Through.isEmpty()) return QuotedName(source.Through) + '.' + DerivedName(name, place);
  if (!source.Behind.isEmpty()) return source.Behind[source.Find(name)->Position];
  const bool number = name == "ROWID" && !source.Find(name);
  const QString column = !number ? QuotedName(name) : server_ ? ServerRowNumber(*source.Table) : "rowid";
  return returning_ ? column : QuotedName(source.Alias) + '.' + column;
}

// All columns of the block that the statement reads, under names that stay apart.
QString Emitter::DerivedColumns(const BoundSelect& bound) const {
  QStringList columns;
  for (int place : bound.Sources) {
    const BoundSource& source = binding_.Sources[size_t(place)];
    for (const CatalogueColumn& column : source.Columns()) {
      if (source.Used[size_t(column.Position)])
        columns.append(Column(place, column.Name) + " AS " + DerivedName(column.Name, place));
    }
    if (source.RowidUsed) columns.append(Column(place, "ROWID") + " AS " + DerivedName("ROWID", place));
  }
  // A block that reads no column, such as one that only counts rows, still needs something in its
  // SELECT list.
  return columns.isEmpty() ? "1" : columns.join(", ");
}

void Emitter::ReadThrough(const BoundSelect& bound, const QString& derived) {
  for (int source : bound.Sources) binding_.Sources[size_t(source)].Through = derived;
}

// The rows found and limited become a table of their own, from which the block reads on.
void Emitter::Derive(const BoundSelect& bound, Rows& rows, const QStringList& further) {
  const bool climbed = hierarchy_ && hierarchy_->Block == &bound;
  const QString name = climbed ? hierarchy_->Tree : "~r" + QString::number(++made_);
  // The columns are collected while Through still leads to the table aliases. ReadThrough below
  // must come later, or the inner SELECT would refer to the table it is defining.
  QString columns = climbed ? "*" : DerivedColumns(bound);
  for (const QString& column : further) columns += ", " + column;
  if (bound.Rownum) columns += ", ROW_NUMBER() OVER () AS \"ROWNUM\"";
  rows.From = "(SELECT " + columns + rows.FromWhere() + rows.Limit(server_) + ") AS " + QuotedName(name);
  // Conditions and limits now stand inside the derived table. Left here, they would be applied
  // again outside, where the aliases they use no longer exist.
  rows.Where.clear();
  rows.Limits.clear();
  ReadThrough(bound, name);
  rownum_ = QuotedName(name) + ".\"ROWNUM\"";
}
