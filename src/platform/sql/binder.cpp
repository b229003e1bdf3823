/*
 * Resolves the names of a parsed statement and fills result_ with its sources, outputs, types and
 * target columns, rewriting some expressions in place on the way. BindSelect takes a query through
 * its WITH members, the first block, the blocks combined with it and then the order; BindBlock
 * goes from FROM to the select list. Changes to data pass through Target first, then through the
 * check of their columns and values. members_ works as a stack of the WITH members in sight. The
 * two entries that return a Binding move result_ out at the end.
 */
#include "platform/sql/binder.h"

#include "platform/sql/ora_errors.h"

Binding Binder::Bind(Select& view) {
  BindSelect(view, nullptr);
  return std::move(result_);
}

// SET C = EMPTY_CLOB() … RETURNING C INTO :X once made room that the program then filled: the text comes in :X.
static void FillEmptyLobs(Statement& statement) {
  const auto fill = [&](Expr& value, const QString& column) {
    if (value.What != Expr::Call || !value.Path.last().startsWith("EMPTY_")) return;
    for (size_t i = 0; i < statement.Returning.size() && qsizetype(i) < statement.Into.size(); ++i) {
      const Expr& returned = *statement.Returning[i];
      if (returned.What != Expr::Name || returned.Path.last() != column ||
          !statement.Into[qsizetype(i)].startsWith(':'))
        continue;
      value.What = Expr::Bind;
      value.Text = statement.Into[qsizetype(i)].mid(1);
    }
  };
  for (size_t i = 0; i < statement.Values.size() && qsizetype(i) < statement.Columns.size(); ++i)
    fill(*statement.Values[i], statement.Columns[qsizetype(i)]);
  // One column is enough: BindUpdate refuses several columns for a value that is no subquery.
  for (Assignment& assignment : statement.Set) fill(*assignment.Value, assignment.Columns[0]);
}

Binding Binder::Bind(Statement& statement) {
  Scope scope;
  if (!statement.CurrentOf.isEmpty()) ThrowOra(3001, statement.Offset, "WHERE CURRENT OF");
  // Has to come before the binding, which then meets the bind variable and not the call.
  if (!statement.Returning.empty()) FillEmptyLobs(statement);
  switch (statement.What) {
    case Statement::Query:
      BindSelect(*statement.Select, nullptr);
      break;
    case Statement::Insert:
      Target(statement, scope);
      BindInsert(statement);
      break;
    case Statement::Update:
      Target(statement, scope);
      BindUpdate(statement, scope);
      break;
    case Statement::Delete:
      Target(statement, scope);
      break;
    case Statement::Definition:
      BindDefinition(*statement.Define, statement);
      return std::move(result_);
    default:
      return std::move(result_);
  }
  if (statement.Where) Bind(*statement.Where, scope);
  if (statement.What != Statement::Query) BindReturning(statement, scope);
  return std::move(result_);
}

static QString UniqueName(const QString& name, QSet<QString>& taken) {
  QString unique = name;
  // A, A_1, A gives A, A_1, A_2: a name that was made up is checked against the taken ones too.
  for (int i = 1; taken.contains(unique); ++i) unique = name + '_' + QString::number(i);
  taken.insert(unique);
  return unique;
}

BoundSelect& Binder::BindSelect(Select& select, Scope* outer, Member* recursive) {
  const size_t members = members_.size();
  // Kept by reference while nested queries add their own entries, so Selects must not move its
  // elements when it grows.
  BoundSelect& bound = result_.Selects[&select];
  for (WithMember& member : select.With) BindMember(member, outer, bound);

  Scope scope;
  scope.Outer = outer;
  BindBlock(select, scope);
  for (const OutputColumn& output : bound.Outputs) bound.Types.push_back(output.Column.Type);
  // A recursive member comes in sight here: its columns are known from the first block, and the
  // blocks below may read it.
  if (recursive) members_.push_back(Finished(*recursive, bound, select));

  for (Select::Combined& more : select.Rest) {
    Scope beside;
    beside.Outer = outer;
    const BoundSelect& other = BindBlock(*more.Query, beside);
    if (other.Outputs.size() != bound.Outputs.size()) ThrowOra(1789, more.Query->Offset);
    for (size_t i = 0; i < bound.Types.size(); ++i) {
      const CatalogueColumn& theirs = other.Outputs[i].Column;
      CatalogueColumn& ours = bound.Outputs[i].Column;
      ours.Type = bound.Types[i] = CommonType(bound.Types[i], theirs.Type);
      // Sizes 10 and 20 give 20, but 10 and 0 give 0. A column stays NOT NULL only if it is so in
      // all the blocks.
      ours.Size = ours.Size && theirs.Size ? std::max(ours.Size, theirs.Size) : 0;
      ours.NotNull &= theirs.NotNull;
    }
  }
  BindOrder(select, scope, bound);
  if (bound.Grouped && !select.OrderBy.empty()) CheckGrouping(select, bound);  // now with the keys of the order
  if (select.FetchFirst) Bind(*select.FetchFirst, scope);
  if (select.SkipFirst) Bind(*select.SkipFirst, scope);
  for (ExprPtr& column : select.LockOf) Bind(*column, scope);
  // The WITH members of this query go out of sight with its end.
  members_.resize(members);
  return bound;
}

Binder::Member Binder::Finished(Member member, const BoundSelect& query, const Select& written) const {
  // Names listed behind the member replace those of the query, one for one, so the counts have to
  // match.
  if (!member.Names.isEmpty() && member.Names.size() != qsizetype(query.Outputs.size()))
    ThrowOra(32038, written.Offset);
  for (size_t i = 0; i < query.Outputs.size(); ++i) {
    member.Columns.push_back(query.Outputs[i].Column);
    if (!member.Names.isEmpty()) member.Columns.back().Name = member.Names[qsizetype(i)];
  }
  return member;
}

void Binder::BindMember(WithMember& written, Scope* outer, BoundSelect& bound) {
  // The number keeps members of the same name apart in nested queries: T can become T~w1 and
  // another T T~w2, each followed by Mark.
  Member member{ written.Name, written.Name + "~w" + QString::number(++aliases_["~w"]) + Mark, written.Columns };
  bound.Members.append(member.EngineName);
  // A member with named columns may read itself behind UNION ALL; any other reads the table of its own name.
  const size_t before = members_.size();
  const bool recursive = !written.Columns.isEmpty() && !written.Query->Rest.empty();
  const BoundSelect& query = BindSelect(*written.Query, outer, recursive ? &member : nullptr);
  members_.resize(before);
  // Finished again from the whole query: the copy used for the recursion had the columns of the
  // first block alone, before the others could change types and sizes.
  members_.push_back(Finished(member, query, *written.Query));
}

BoundSelect& Binder::BindBlock(Select& select, Scope& scope) {
  BoundSelect& bound = result_.Selects[&select];
  scope.Written = &select;
  scope.Block = &bound;
  for (TableSource& source : select.From) AddSource(source, scope);
  if (select.Where) Bind(*select.Where, scope);
  bound.Rownum = false;  // in a WHERE it only limits
  if (select.StartWith) Bind(*select.StartWith, scope);
  if (select.ConnectBy) Bind(*select.ConnectBy, scope);
  Bind(select.GroupBy, scope);
  // HAVING without GROUP BY makes the whole result one group.
  bound.Grouped = !select.GroupBy.empty() || select.Having;
  // Turned on only now, so WHERE and GROUP BY are bound without it; it stays on for the order.
  scope.Aggregates = true;
  if (select.Having) Bind(*select.Having, scope);
  for (SelectItem& item : select.Items) AddOutputs(item, scope);

  QSet<QString> taken;
  taken.reserve(qsizetype(bound.Outputs.size()));
  // Outputs called ID and ID become ID and ID_1, so an outer query can name both.
  for (size_t i = 0; i < bound.Outputs.size(); ++i) {
    CatalogueColumn& column = bound.Outputs[i].Column;
    column.Name = UniqueName(column.Name, taken);
    column.Position = int(i);
  }
  if (bound.Grouped) CheckGrouping(select, bound);
  return bound;
}

void Binder::AddOutput(int source, const CatalogueColumn& column, Scope& scope) {
  BoundSource& bound = result_.Sources[size_t(source)];
  OutputColumn& output = scope.Block->Outputs.emplace_back();
  output.Column = column;
  output.Source = source;
  output.Origin = column.Name;
  output.Column.NotNull &= !bound.Nullable;
  if (bound.Stored()) {
    output.Column.SourceTable = bound.Table->Name;
    output.Column.SourceColumn = column.Name;
  }
  bound.Used[size_t(column.Position)] = true;
}

void Binder::AddOutputs(SelectItem& item, Scope& scope) {
  if (item.What->What != Expr::Star) {
    Bind(*item.What, scope);
    OutputColumn& output = scope.Block->Outputs.emplace_back();
    output.Column = Describe(*item.What);
    output.What = item.What.get();
    if (!item.Alias.isEmpty()) {
      output.Column.Name = item.Alias;
    } else if (item.What->What == Expr::Name) {
      output.Column.Name = item.What->Path.last();
    } else {
      // Oracle calls it as it was written, in capitals and without spaces.
      QString name = written_.mid(item.Offset, item.Length).toUpper();
      name.removeIf([](QChar c) { return c.isSpace(); });
      output.Column.Name = name;
    }
    return;
  }

  const QStringList& path = item.What->Path;
  bool found = false;
  // A bare star gives the columns merged by the join first and once: tables (ID, X) and (ID, Y)
  // merged on ID give ID, X, Y. T.* skips this part and gives all of T's own columns that are not
  // Secret.
  if (path.isEmpty()) {
    for (const QString& name : scope.MergedNames) {
      const MergedColumn merged = scope.Merged[name];
      if (merged.Second < 0) {
        AddOutput(merged.Source, *result_.Sources[size_t(merged.Source)].Find(name), scope);
        continue;
      }
      // Both sides have a part in the value, so a name is bound for it. The star's Args own it,
      // because the output keeps a mere pointer.
      Expr& either = *item.What->Args.emplace_back(std::make_unique<Expr>(Expr::Name, item.Offset));
      either.Path = QStringList{ name };
      BindName(either, scope);
      OutputColumn& output = scope.Block->Outputs.emplace_back();
      output.Column = Describe(either);
      output.Column.Name = name;
      output.What = &either;
    }
  }
  for (int source : scope.Sources) {
    const BoundSource& bound = result_.Sources[size_t(source)];
    if (!path.isEmpty() && bound.Name != path.last()) continue;
    found = true;
    for (const CatalogueColumn& column : bound.Columns()) {
      if (column.Secret) continue;
      if (!path.isEmpty() || !scope.Merged.contains(column.Name)) AddOutput(source, column, scope);
    }
  }
  if (!found) Unknown(*item.What, scope);
}

// A key that names an output becomes its number: the engine needs that behind DISTINCT and UNION.
void Binder::BindOrder(Select& select, Scope& scope, BoundSelect& bound) {
  const auto byNumber = [&](Expr& key, size_t output) {
    key.What = Expr::NumberValue;
    key.Text = QString::number(output + 1);
    key.Type = bound.Outputs[output].Column.Type;
  };
  scope.Aliases = true;
  for (SortKey& key : select.OrderBy) {
    Expr& what = *key.What;
    if (what.What == Expr::NumberValue) {
      const int number = what.Text.toInt();
      // Among three outputs 0 and 4 are refused, and so is 1.5, which toInt turns into 0.
      if (number < 1 || number > int(bound.Outputs.size())) ThrowOra(1785, what.Offset);
      byNumber(what, size_t(number - 1));
      continue;
    }
    std::vector<size_t> named;
    for (size_t i = 0; i < bound.Outputs.size() && what.What == Expr::Name; ++i) {
      const OutputColumn& output = bound.Outputs[i];
      // Without UNION a key of one part can match an output written in the select list; a column
      // brought by a star is left to Bind. Behind UNION the last part of the name decides,
      // whatever the output is.
      const bool same = output.Column.Name == what.Path.last() && (what.Path.size() == 1 || !select.Rest.empty());
      if (same && (output.What || !select.Rest.empty())) named.push_back(i);
    }
    if (named.size() == 1) {
      byNumber(what, named[0]);
      continue;
    }
    // Behind UNION the sources are out of reach, so a key has to be an output.
    if (!select.Rest.empty()) ThrowOra(1785, what.Offset);
    Bind(what, scope);
  }
  scope.Aliases = false;
}

// The word DEFAULT arrives as a plain name; callers test for it so that it is not looked up as a
// column.
bool IsDefault(const Expr& value) { return value.What == Expr::Name && value.Path == QStringList{ "DEFAULT" }; }

void Binder::BindDefinition(Definition& define, const Statement& statement) {
  if (define.Query) {
    BindSelect(*define.Query, nullptr);
    return;
  }
  // Checks, defaults and the keys of an index read the columns of the table that they belong to.
  Scope scope;
  BoundSource source;
  const QStringList& table =
      define.Of == Definition::Index && define.What == Definition::Create ? define.IndexTable : statement.Table;
  source.Name = table.value(table.size() - 1);
  // A table being created is not in the catalogue yet, so its columns come from the definition; an
  // altered table or the one under a new index is looked up.
  if (define.What == Definition::Create && define.Of == Definition::Table) {
    for (const ColumnDefinition& column : define.Columns)
      source.Own.push_back({ .Name = column.Name, .Type = column.Type.Type, .Position = int(source.Own.size()) });
  } else if (define.Of == Definition::Table || (define.Of == Definition::Index && define.What == Definition::Create)) {
    source.Table = FindTable(table, statement.Offset);
  }
  Keep(std::move(source), scope);
  for (ColumnDefinition& column : define.Columns) {
    for (ExprPtr* expr : { &column.Default, &column.Check, &column.Computed }) {
      if (*expr) Bind(**expr, scope);
    }
  }
  Bind(define.Checks, scope);
  Bind(define.IndexBy, scope);
}

void Binder::BindInsert(Statement& statement) {
  const CatalogueTable& table = *result_.Sources[size_t(result_.Target)].Table;
  for (const QString& name : statement.Columns) {
    const CatalogueColumn* column = table.Find(name);
    if (!column) UnknownColumn(name, statement.Offset, table);
    if (std::find(result_.Columns.begin(), result_.Columns.end(), column) != result_.Columns.end())
      ThrowOra(957, statement.Offset);
    result_.Columns.push_back(column);
  }
  if (statement.Columns.isEmpty()) {
    for (const CatalogueColumn& column : table.Columns()) result_.Columns.push_back(&column);
  }
  // The scope is empty because VALUES has no row to read columns from.
  Scope none;
  for (ExprPtr& value : statement.Values) {
    if (!IsDefault(*value)) Bind(*value, none);
  }
  const size_t brought =
      statement.Select ? BindSelect(*statement.Select, nullptr).Outputs.size() : statement.Values.size();
  // For three columns, two values give ORA-00947 and four ORA-00913.
  if (brought != result_.Columns.size()) ThrowOra(brought < result_.Columns.size() ? 947 : 913, statement.Offset);
}

void Binder::BindUpdate(Statement& statement, Scope& scope) {
  const CatalogueTable& table = *result_.Sources[size_t(result_.Target)].Table;
  for (Assignment& assignment : statement.Set) {
    for (const QString& name : assignment.Columns) {
      const CatalogueColumn* column = table.Find(name);
      if (!column) UnknownColumn(name, statement.Offset, table);
      if (std::find(result_.Columns.begin(), result_.Columns.end(), column) != result_.Columns.end())
        ThrowOra(957, statement.Offset);
      result_.Columns.push_back(column);
    }
    if (!IsDefault(*assignment.Value)) Bind(*assignment.Value, scope);
    // SET (A, B) = (SELECT …) must bring two outputs, and their count is there once Bind has gone
    // through the subquery. Anything else, DEFAULT too, counts as one.
    const size_t brought =
        assignment.Value->What == Expr::Subquery ? result_.Selects[assignment.Value->Query.get()].Outputs.size() : 1;
    if (brought != size_t(assignment.Columns.size()))
      ThrowOra(brought < size_t(assignment.Columns.size()) ? 947 : 913, assignment.Value->Offset);
  }
}

void Binder::BindReturning(Statement& statement, Scope& scope) {
  for (size_t i = 0; i < statement.Returning.size(); ++i) {
    Expr& value = *statement.Returning[i];
    Bind(value, scope);
    OutputColumn& output = result_.Returning.emplace_back();
    output.Column = Describe(value);
    // An expression as the second value is called COLUMN2.
    output.Column.Name = value.What == Expr::Name ? value.Path.last() : "COLUMN" + QString::number(i + 1);
    output.What = &value;
  }
}
