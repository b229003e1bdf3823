// What only PostgreSQL needs: an order for every answer, sort keys as expressions, and its own arithmetic and
// aggregates.
#include "platform/sql/emitter.h"

// Gives an answer from the server a definite order and writes the numeric expressions and
// aggregates that differ there. RowNumbers names the columns that stand for the stored order: a
// table's numeric key where that is its row number, else "~ROW". OrderAsFile either returns the
// columns by which the connection is to sort or puts an ORDER BY into the text, while SortOnServer
// turns the keys of the select into one. Both work on the first block of the SelectText and may
// add columns to it.
QString ServerRowNumber(const CatalogueTable& table) {
  return QuotedName(table.KeyIsRowNumber() ? table.PrimaryKey().first() : "~ROW");
}

// The file reads a table in the order of its row numbers, and lists lean on that. There are none where the rows are no
// rows of the first source, or come in an order of their own.
QStringList Emitter::RowNumbers(const Select& select, const BoundSelect& bound) const {
  constexpr int kMost = 3;
  QStringList numbers;
  // After DISTINCT or grouping a row no longer belongs to one row of a source.
  if (select.Distinct || bound.Grouped || bound.Rownum) return numbers;
  for (const int place : bound.Sources) {
    const BoundSource& source = binding_.Sources[size_t(place)];
    // Sources are taken in order, three numbers at most. One without numbers ends the search only
    // if it comes first; later it is skipped, so a table, an unnumbered query and another table
    // give the numbers of both tables.
    if (!source.Through.isEmpty() || numbers.size() == kMost) break;
    if (source.Stored()) {
      numbers.append(Column(place, "ROWID"));
    } else if (numbered_.contains(place)) {
      numbers.append(QuotedName(source.Alias) + ".\"~row\"");
    } else if (numbers.isEmpty()) {
      break;
    }
  }
  return numbers;
}

// In an ascending sort the server would put nulls last.
static QStringList NullsFirst(QStringList keys) {
  for (QString& key : keys) key += " NULLS FIRST";
  return keys;
}

// All rows of a plain query, sorted by columns.
bool Emitter::ConnectionCanSort(const SelectText& text, const Select& select) const {
  const auto isColumn = [](const SortKey& key) {
    const DataType type = key.What->Type;
    return (key.What->What == Expr::NumberValue || (key.What->What == Expr::Name && key.What->Source >= 0)) &&
           (type == DataType::Text || type == DataType::Number || type == DataType::Date);
  };
  // A limit has to cut rows that are sorted already, so with one the server must sort. Without row
  // numbers there would be nothing to decide between equal keys.
  return select.Rest.empty() && !select.ConnectBy && select.Lock == Select::None && text.Limit.isEmpty() &&
         !text.Blocks[0].Numbers.isEmpty() && std::ranges::all_of(select.OrderBy, isColumn);
}

// An empty result means that the connection sorts nothing and the text holds whatever order there
// is. An ORDER BY that the connection cannot take over is left as it stands.
std::vector<SortColumn> Emitter::OrderAsFile(SelectText& text, const Select& select) {
  std::vector<SortColumn> places;
  SelectText::Block& block = text.Blocks.front();
  const auto sortBy = [&](const QString& value, SortColumn how) {
    // The place is counted from 0 and must be taken before the column is added: behind four
    // columns it is 4.
    how.Place = int(block.Columns.size());
    places.push_back(how);
    block.Columns.push_back({ value, QuotedName("~n" + QString::number(places.size())) });
  };
  if (!text.Order.isEmpty()) {
    if (!ConnectionCanSort(text, select)) return places;
    text.Order.clear();
    for (const SortKey& key : select.OrderBy) {
      const bool nullsFirst = key.Nulls == SortKey::Default ? key.Descending : key.Nulls == SortKey::First;
      const SortColumn how{ .Type = key.What->Type, .Descending = key.Descending, .NullsFirst = nullsFirst };
      if (key.What->What == Expr::Name) {
        sortBy(Value(*key.What), how);
      } else {  // a column of the answer
        // ORDER BY 2 means place 1, and no column is added.
        places.emplace_back(how).Place = key.What->Text.toInt() - 1;
      }
    }
  }
  if (text.HasNumbers()) {
    // The numbers come after the keys and so decide only between rows with equal keys.
    for (const QString& number : block.Numbers) sortBy(number, {});
    return places;
  }
  QStringList keys = text.Blocks.size() == 1 ? block.Keys : QStringList();
  const auto dropsRows = [](const Select::Combined& more) { return more.How != Select::Combined::UnionAll; };
  // Where duplicates are dropped the rows are sorted by all outputs: two of them give ORDER BY 1
  // NULLS FIRST, 2 NULLS FIRST. Of several combined queries only the last operation is asked.
  if (select.Rest.empty() ? select.Distinct : dropsRows(select.Rest.back())) {
    for (size_t i = 1; i <= binding_.Selects.at(&select).Outputs.size(); ++i) keys.append(QString::number(i));
  }
  if (!keys.isEmpty()) text.Order = " ORDER BY " + NullsFirst(keys).join(", ");
  return places;
}

// The key of a text is an expression. That cannot be a position, nor stand behind DISTINCT or UNION: there the rows are
// sorted by a query around them.
void Emitter::SortOnServer(SelectText& text, const Select& select) {
  const BoundSelect& bound = binding_.Selects.at(&select);
  if (select.Rest.empty() && bound.Grouped && select.GroupBy.empty()) return;  // a single row
  const bool outside = select.Distinct || !select.Rest.empty();
  SelectText::Block& block = text.Blocks.front();
  const auto nameOf = [&](size_t output) { return "\"~\"." + QuotedName(bound.Outputs[output].Column.Name); };
  QStringList keys;
  for (const SortKey& key : select.OrderBy) {
    QString value;
    if (key.What->What == Expr::NumberValue) {
      const auto output = size_t(key.What->Text.toInt() - 1);
      // A number or a date can be sorted by its position. For a text the value of that column is
      // repeated, since its key is built from it.
      value = outside ? nameOf(output) : IsText(key.What->Type) ? block.Columns[output].Value : key.What->Text;
    } else if (outside) {
      // The key must be computed inside, where its sources can still be read, and is then known
      // outside only by this name.
      block.Columns.push_back({ Value(*key.What), QuotedName("~s" + QString::number(keys.size())) });
      value = "\"~\"." + block.Columns.back().Name;
    } else {
      value = key.What->What == Expr::Name ? Value(*key.What) : Typed(Value(*key.What), key.What->Type);
    }
    keys.append(Sorted(value, key));
  }
  text.Whole = true;
  if (!outside) {
    // Row numbers and group keys follow the wanted keys, so that ties come out in the same order
    // each time.
    keys << block.Numbers << NullsFirst(block.Keys);
  } else if (select.Rest.empty()) {
    text.Wrap();
    // The outer list is made anew from the outputs alone, so the added "~s…" columns serve the
    // sort without showing up in the answer.
    text.Blocks[0].Columns.clear();
    for (size_t i = 0; i < bound.Outputs.size(); ++i) text.Blocks[0].Columns.push_back({ nameOf(i) });
  }
  text.Order = " ORDER BY " + keys.join(", ");
}

// AVG counts as a quotient because it divides too.
static bool HasQuotient(const Expr& expr) {
  bool found = false;
  WalkExpr(expr, [&](const Expr& part) {
    found |= part.What == Expr::Call ? part.Path.last() == "AVG" : part.What == Expr::Binary && part.Text == "/";
  });
  return found;
}

// A quotient has 30 decimals, and what is computed from it 20: so 1 / 3 * 3 is 1.
QString Emitter::ServerArithmetic(const Expr& expr, DataType type) {
  const QString left = Value(*expr.Args[0], DataType::Number), right = Value(*expr.Args[1], DataType::Number);
  // The server keeps at least as many decimals in a quotient as the dividend has, so adding a zero
  // with 30 decimals sets the precision. 1 / 3 is then cut after 30 digits, times 3 it is 0.999…,
  // and rounding to 20 decimals gives 1.
  QString text = expr.Text == "/" ? "((" + left + " + 0." + QString(30, '0') + ") / " + right + ')'
                                  : '(' + Typed(left, DataType::Number) + ' ' + expr.Text + ' ' + right + ')';
  if (expr.Text == "*" && HasQuotient(expr)) text = "round(" + text + ", 20)";
  return type == DataType::Number ? text : Function("ora_value", type, { text });
}

// `function` is the file's name for it.
QString Emitter::ServerAggregate(const Expr& call, const QString& function) {
  // The prefix marks aggregates that compute with numbers: their arguments are made numbers, and
  // the rest of the name is the server's, so ora_sum becomes sum.
  const bool ofNumbers = function.startsWith("ora_");
  QStringList arguments;
  for (const ExprPtr& argument : call.Args) {
    // The server's ntile, lag and lead want an integer here, not a numeric. A third argument, the
    // default of LAG, takes the type of the first, because the two must agree.
    const bool count = function == "NTILE" || arguments.size() == 1;  // of tiles, or how far LAG and LEAD look
    if (argument->What == Expr::Star) {
      arguments.append("*");
    } else if (count) {
      arguments.append('(' + Value(*argument, DataType::Number) + ")::integer");
    } else {
      const DataType type = ofNumbers ? DataType::Number : call.Args[0]->Type;
      arguments.append(Typed(Value(*argument, type), type));
    }
  }
  // These are computed from all values together.
  static const QHash<QString, QString> ofArrays = { { "ora_median", "~median" },
                                                    { "ora_variance", "~variance" },
                                                    { "ora_stddev", "~deviation" } };
  const QString name = ofArrays.contains(function) ? "array_agg" : ofNumbers ? function.mid(4) : function;
  QString text = name + '(' + (call.Distinct ? "DISTINCT " : "") + arguments.join(", ") + ')';
  // SQL wants FILTER before OVER. It drops the rows of other ranks, so even a star can stay as it
  // is.
  if (const auto rank = ranks_.find(&call); rank != ranks_.end()) text += " FILTER (WHERE " + rank->second + " = 1)";
  if (call.Over) text += " OVER (" + Over(*call.Over) + ')';
  // The window belongs to array_agg, and the function around it gets the finished array:
  // "~median"(array_agg(x) OVER (…)).
  if (ofArrays.contains(function)) return QuotedName(ofArrays[function]) + '(' + text + ')';
  // The server returns these two as double precision.
  return function == "PERCENT_RANK" || function == "CUME_DIST" ? Typed(text, DataType::Number) : text;
}

QString Emitter::ServerListAggregate(const Expr& call) {
  const QString item = Value(*call.Args[0], DataType::Text);
  const QString separator = call.Args.size() > 1 ? Value(*call.Args[1], DataType::Text) : "NULL";
  const QString order = call.WithinGroup.empty() ? "" : " ORDER BY " + SortKeys(call.WithinGroup, nullptr);
  const auto gathered = [&](const QString& function, const QString& arguments) {
    if (!call.Over) return function + '(' + arguments + order + ')';
    // An aggregate used as a window function cannot have ORDER BY among its arguments, so the
    // order moves into the window. The full frame then gives every row the whole list instead of
    // one that grows. The window of the call must bring no order or frame of its own.
    return function + '(' + arguments + ") OVER (" + Over(*call.Over) + order +
           " ROWS BETWEEN UNBOUNDED PRECEDING AND UNBOUNDED FOLLOWING)";
  };
  if (!call.Distinct) return gathered("string_agg", item + ", " + separator);
  // The server allows no DISTINCT in a window function, and elsewhere only sort keys that are
  // arguments too. So all values are gathered in order first, and the function gets the array with
  // its repeats.
  return "\"~list_distinct\"(" + gathered("array_agg", Typed(item, DataType::Text)) + ", " + separator + ')';
}
