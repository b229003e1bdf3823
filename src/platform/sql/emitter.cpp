/*
 * Turns a bound SELECT into the engine's SQL, kept in pieces until Text joins them. Query writes
 * the WITH members first, then a Block for the select and one for each query combined with it, and
 * adds the order and limit last. Block asks Sources for FROM and WHERE before it writes the
 * values, because grouping, KEEP and ROWNUM may first need a derived table that the values then
 * read. hierarchy_ and rownum_ belong to the block being written, so Query puts them back for the
 * query around it.
 */
#include "platform/sql/emitter.h"

#include <QCryptographicHash>

#include "platform/sql/ora_errors.h"

// An expression is called as it was written, but a server takes no empty name and cuts those beyond 63 bytes.
QString QuotedName(const QString& name) {
  constexpr int kLongest = 63;
  if (name.isEmpty()) return "\"~\"";
  // One UTF-16 unit takes at most 3 bytes in UTF-8, so up to 21 units always fit and need no
  // conversion; 22 units could already be 66 bytes.
  if (name.size() > kLongest / 3 && name.toUtf8().size() > kLongest) {
    // The hash depends on the name alone, so a column and all references to it are shortened
    // alike. With the tilde it is 33 bytes long.
    return "\"~" + QString::fromLatin1(QCryptographicHash::hash(name.toUtf8(), QCryptographicHash::Md5).toHex()) + '"';
  }
  return '"' + QString(name).replace('"', "\"\"") + '"';
}

QString TextLiteral(const QString& text) { return '\'' + QString(text).replace('\'', "''") + '\''; }

// `needed` goes by the place of a column and must cover all columns of each block. Members of a
// UNION ALL lose the same places and so keep the same width.
QString SelectText::Text(const std::vector<bool>* needed, bool numbered) const {
  QString text = With;
  for (const Block& block : Blocks) {
    text += block.Joint + block.Head;
    const qsizetype start = text.size();
    for (size_t i = 0; i < block.Columns.size(); ++i) {
      if (!Whole && needed && !(*needed)[i]) continue;
      const Column& column = block.Columns[i];
      if (text.size() > start) text += ", ";
      text += column.Value;
      // "T"."NAME" already brings the name "NAME", so AS would say nothing new. Name has its
      // quotes here.
      if (!column.Name.isEmpty() && !column.Value.endsWith('.' + column.Name)) text += " AS " + column.Name;
    }
    // A reader that wants no column still needs the rows, for example to count them, and SELECT
    // needs something to select.
    if (text.size() == start) text += '1';
    // Numbers must not be empty here, which is what HasNumbers tells the caller.
    if (numbered) text += ", " + block.Numbers.first() + " AS \"~row\"";
    if (!block.From.isEmpty()) text += " FROM " + block.From;
    if (!block.Where.isEmpty()) text += " WHERE " + block.Where.join(" AND ");
    text += block.Group;
  }
  return text + Order + Limit;
}

void SelectText::Wrap() {
  // The text has to be taken before the pieces are cleared. Everything goes inside the
  // parentheses, WITH, ORDER BY and LIMIT too. Whole is set afterwards because "*" stands for all
  // columns and cannot be dropped by place.
  const QString inside = Text();
  *this = {};
  Blocks.push_back({ {}, "SELECT ", { { "*" } }, '(' + inside + ") AS \"~\"" });
  Whole = true;
}

SelectText Emitter::Query(const Select& select, bool named, const std::vector<DataType>* types,
                          const QStringList& hidden) {
  const BoundSelect& bound = binding_.Selects.at(&select);
  const std::vector<DataType>& wanted = types ? *types : bound.Types;
  // A subquery is written in the middle of its outer block and sets its own ROWNUM and hierarchy.
  // The guard restores the outer ones, also when an ORA error is thrown.
  const auto back = qScopeGuard([this, hierarchy = hierarchy_, rownum = rownum_] {
    hierarchy_ = hierarchy;
    rownum_ = rownum;
  });
  QStringList members;
  for (size_t i = 0; i < select.With.size(); ++i) {
    const WithMember& member = select.With[i];
    QStringList names;
    for (const QString& name : member.Columns) names.append(QuotedName(name));
    members.append(QuotedName(bound.Members[qsizetype(i)]) + (names.isEmpty() ? "" : '(' + names.join(", ") + ')') +
                   " AS (" + Query(*member.Query, true).Text() + ')');
  }

  SelectText text;
  QString with, limit;
  text.Blocks.push_back(Block(select, wanted, named || server_ || !select.Rest.empty(), with, limit));
  // mid(9) cuts off "ROW LOCK ", so "ROW LOCK 2" gives the source at place 2.
  for (const QString& name : hidden)
    text.Blocks.back().Columns.push_back(
        { Column(name == "ROW NUMBER" ? bound.Sources[0] : name.mid(9).toInt(), "ROWID"), QuotedName(name) });
  // Without its only column, SELECT count(*) FROM T would become SELECT 1 FROM T and give a row
  // for each row of T instead of one. A DISTINCT over fewer columns would merge more rows.
  text.Whole = select.Distinct || (bound.Grouped && select.GroupBy.empty());
  if (!select.Rest.empty()) {
    // Finishes the last block as a member of the combination. The exchange leaves `with` and
    // `limit` empty, so the next member starts afresh and the code below does not write them
    // again. The joint is set last, else it would land inside the parentheses that Alone may add.
    const auto alone = [&](const char* joint) {
      for (size_t i = 0; i < wanted.size(); ++i) {
        QString& value = text.Blocks.back().Columns[i].Value;
        value = Typed(value, wanted[i]);
      }
      text.Whole |= !with.isEmpty() || !limit.isEmpty();
      text.Blocks.back() = Alone(text.Blocks.back(), std::exchange(with, {}), std::exchange(limit, {}));
      text.Blocks.back().Joint = joint;
    };
    alone("");
    for (const Select::Combined& more : select.Rest) {
      // On a server INTERSECT would bind closer than what stands before it.
      if (server_ && more.How == Select::Combined::Intersect && text.Blocks.size() > 1) text.Wrap();
      text.Blocks.push_back(Block(*more.Query, wanted, false, with, limit));
      // Indexed by How, so the order must be that of the enum.
      static const char* const joints[] = { " UNION ", " UNION ALL ", " EXCEPT ", " INTERSECT " };
      alone(joints[more.How]);
      // Only UNION ALL leaves rows uncompared; the others compare whole rows, so no column may be
      // dropped.
      text.Whole |= more.How != Select::Combined::UnionAll || more.Query->Distinct ||
                    (binding_.Selects.at(more.Query.get()).Grouped && more.Query->GroupBy.empty());
    }
    // Align finds the members by their place in Blocks, so it has to run before Wrap makes one
    // block of them.
    if (!server_) Align(text, select);
    // Sorted in Czech, equal rows might not stand side by side, and the engine would leave them double.
    if (!select.OrderBy.empty()) text.Wrap();
  }
  if (!with.isEmpty()) members.append(with);
  if (!members.isEmpty()) text.With = "WITH RECURSIVE " + members.join(", ") + ' ';

  if (!select.OrderBy.empty() && !select.Siblings && server_) {
    SortOnServer(text, select);
  } else if (!select.OrderBy.empty() && !select.Siblings) {
    text.Order = " ORDER BY " + SortKeys(select.OrderBy, &bound);
    text.Whole = true;
  }
  text.Limit = limit;
  if (select.FetchFirst || select.SkipFirst) {
    // A LIMIT that came from ROWNUM counts first and FETCH takes from its rows. One query has room
    // for one LIMIT, so the first goes inside.
    if (!limit.isEmpty()) text.Wrap();
    text.Limit = Limit(select);
  }
  return text;
}

// The engine looks into the members of a UNION ALL with their indexes only when a column has one affinity in all of
// them, and what is computed has none.
void Emitter::Align(SelectText& text, const Select& select) const {
  std::vector<const BoundSelect*> blocks{ &binding_.Selects.at(&select) };
  for (const Select::Combined& more : select.Rest) blocks.push_back(&binding_.Selects.at(more.Query.get()));
  const auto isStored = [&](size_t block, size_t i) {
    return !blocks[block]->Outputs[i].Column.SourceColumn.isEmpty();
  };
  for (size_t i = 0; i < blocks[0]->Outputs.size(); ++i) {
    // The first member decides the type. If it reads a text column and the second gives 'x', the
    // latter becomes CAST('x' AS TEXT).
    const DataType type = blocks[0]->Types[i];
    bool any = false;
    for (size_t block = 0; block < blocks.size(); ++block) any |= isStored(block, i);
    for (size_t block = 0; any && block < blocks.size(); ++block) {
      if (isStored(block, i) || text.Blocks[block].Columns.size() != blocks[0]->Outputs.size()) continue;
      QString& value = text.Blocks[block].Columns[i].Value;
      if (IsText(type)) value = "CAST(" + value + " AS TEXT)";
      if (type == DataType::Number || (type == DataType::Date && value == "NULL"))
        value = "CAST(" + value + " AS NUMERIC)";
    }
  }
}

// A member of a UNION that ends with a LIMIT or begins with a WITH needs a query around it.
SelectText::Block Emitter::Alone(const SelectText::Block& block, const QString& with, const QString& limit) {
  if (with.isEmpty() && limit.isEmpty()) return block;
  SelectText text{ with.isEmpty() ? "" : "WITH RECURSIVE " + with + ' ', { block }, {}, limit, true };
  text.Wrap();
  return text.Blocks.front();
}

SelectText::Block Emitter::Block(const Select& select, const std::vector<DataType>& types, bool named, QString& with,
                                 QString& limit) {
  const BoundSelect& bound = binding_.Selects.at(&select);
  Rows rows = Sources(select, bound);
  rownum_ = "ROW_NUMBER() OVER ()";
  // ROWNUM counts before anything is sorted or grouped.
  const bool later = bound.Grouped || select.Distinct || bound.Windows || !select.OrderBy.empty();
  const QStringList ranks = bound.Keeps ? RanksToKeep(select) : QStringList();
  // WHERE ROWNUM <= 5 ORDER BY NAME takes five rows and sorts those. A LIMIT behind the ORDER BY
  // would sort all rows first and keep other ones, so the limited rows go into a derived table.
  if ((later && (!rows.Limits.isEmpty() || (bound.Rownum && bound.Grouped))) || !ranks.isEmpty())
    Derive(bound, rows, ranks);

  QString group;
  QStringList keys;
  if (!select.GroupBy.empty()) {
    // A bare number would mean a column of the answer.
    for (const ExprPtr& key : select.GroupBy) keys.append((key->What == Expr::NumberValue ? "0 + " : "") + Value(*key));
    group = " GROUP BY " + keys.join(", ");
  }
  if (select.Having) group += " HAVING " + Condition(*select.Having);
  if (bound.Nested) GroupBefore(select, std::exchange(group, {}), rows);
  // Read only now, since Derive and GroupBefore may change `rows`.
  with = rows.With;
  limit = rows.Limit(server_);

  SelectText::Block block;
  block.Head = select.Distinct ? "SELECT DISTINCT " : "SELECT ";
  for (size_t i = 0; i < bound.Outputs.size(); ++i) {
    const OutputColumn& output = bound.Outputs[i];
    QString text;
    if (output.What) {
      text = Value(*output.What, types[i]);
    } else {
      text = Converted(Column(output.Source, output.Origin), output.Column.Type, types[i]);
    }
    // A condition may move into WHERE only if it gives the same rows there. It would change what
    // windows and LIMIT count. In a grouped block only a key qualifies: a condition on DEPT drops
    // whole groups, one on count(*) cannot be tested before grouping.
    const bool filters = !bound.Windows && !bound.Nested && limit.isEmpty() && !select.ConnectBy &&
                         (!bound.Grouped || keys.contains(text));
    block.Columns.push_back({ text, named ? QuotedName(output.Column.Name) : QString(), filters });
  }
  block.From = rows.From;
  block.Where = rows.Where;
  block.Group = group;
  if (server_) block.Numbers = RowNumbers(select, bound);
  if (server_ && !select.Distinct && !bound.Nested) block.Keys = keys;
  return block;
}

// With `outputs` a number means a column of the answer.
QString Emitter::SortKeys(const std::vector<SortKey>& keys, const BoundSelect* outputs) {
  QStringList texts;
  for (const SortKey& key : keys) {
    const Expr& what = *key.What;
    bool notNull = false;
    QString text;
    // Places count from 1, so ORDER BY 2 reads Outputs[1]. The number must lie within the answer;
    // it is not checked here.
    if (outputs && what.What == Expr::NumberValue) {
      text = what.Text;
      notNull = outputs->Outputs[size_t(what.Text.toInt() - 1)].Column.NotNull;
    } else {
      text = Value(what);
      const CatalogueColumn* column =
          what.What == Expr::Name && what.Source >= 0 ? binding_.Sources[size_t(what.Source)].Find(what.Text) : nullptr;
      // A NOT NULL column can still be NULL when its source is Nullable.
      notNull = column && column->NotNull && !binding_.Sources[size_t(what.Source)].Nullable;
    }
    texts.append(Sorted(text, what.Type, key.Descending,
                        key.Nulls == SortKey::Default ? key.Descending : key.Nulls == SortKey::First, notNull));
  }
  return texts.join(", ");
}

QString Emitter::Sorted(const QString& text, const SortKey& key) const {
  const bool nullsFirst = key.Nulls == SortKey::Default ? key.Descending : key.Nulls == SortKey::First;
  return Sorted(text, key.What->Type, key.Descending, nullsFirst, false);
}

QString Emitter::Sorted(QString text, DataType type, bool descending, bool nullsFirst, bool notNull) const {
  // The collation belongs to the expression, so it has to precede DESC.
  if (IsText(type)) text = server_ ? Function("ora_nlssort", DataType::Blob, { text }) : text + " COLLATE CZECH";
  if (descending) text += " DESC";
  // PostgreSQL has Oracle's defaults, NULL last and first when descending, so only a departure
  // from them is written.
  if (server_) return nullsFirst == descending ? text : text + (nullsFirst ? " NULLS FIRST" : " NULLS LAST");
  // Oracle puts NULL last, and first when descending; the engine does the opposite.
  if (!notNull && nullsFirst == descending) text += nullsFirst ? " NULLS FIRST" : " NULLS LAST";
  return text;
}

QString Emitter::Limit(const Select& select) {
  if (select.FetchPercent || select.FetchTies) ThrowOra(3001, select.Offset, "FETCH … PERCENT, WITH TIES");
  const auto number = [&](const Expr& count) {
    return count.What == Expr::NumberValue ? count.Text : "CAST(" + Value(count, DataType::Number) + " AS INTEGER)";
  };
  // The file's engine takes no OFFSET without a LIMIT; -1 there and ALL on a server mean no limit.
  QString text = " LIMIT " + (select.FetchFirst ? number(*select.FetchFirst) : server_ ? "ALL" : "-1");
  if (select.SkipFirst) text += " OFFSET " + number(*select.SkipFirst);
  return text;
}
