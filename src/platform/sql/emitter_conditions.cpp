// Conditions. Of a text and a number the number counts, of a date and a text the date, as in Oracle; a column stays
// bare wherever the other side can be converted instead, so that the engine finds its index.
#include <QRegularExpression>

#include "platform/sql/emitter.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

// Date is tried before Number: a text yields to either, and a number beside a date gives Date,
// which the number then fails with ORA-00932. Of two other types the left one stands, unless it is
// NoType.
static DataType ComparedAs(DataType a, DataType b) {
  for (DataType type : { DataType::Date, DataType::Number }) {
    if (a == type || b == type) return type;
  }
  return a == NoType ? b : a;
}

static bool IsColumn(const Expr& expr) { return expr.What == Expr::Name && expr.Source >= 0 && expr.Text != "ROWID"; }

QString Emitter::Condition(const Expr& expr) {
  const QString negated = expr.Negated ? "NOT " : "";
  // A value used as a condition. The server takes no number for a truth value, hence the
  // comparison with 0; AsValue goes the other way and casts a condition to an integer there.
  const auto truth = [&] { return server_ ? '(' + Value(expr, DataType::Number) + " <> 0)" : Value(expr); };
  switch (expr.What) {
    case Expr::Binary: {
      if (expr.Text != "AND" && expr.Text != "OR") {
        if (QString("+-*/||").contains(expr.Text)) return truth();
        return Compare(*expr.Args[0], expr.Text, *expr.Args[1]);
      }
      const QString both = Condition(*expr.Args[0]) + ' ' + expr.Text + ' ' + Condition(*expr.Args[1]);
      return '(' + both + ')';  // also of AND: the engine's own depth is that of the brackets
    }
    case Expr::Unary:
      return expr.Text == "NOT" ? "NOT (" + Condition(*expr.Args[0]) + ')' : truth();
    case Expr::IsNull:
      return Value(*expr.Args[0]) + (expr.Negated ? " IS NOT NULL" : " IS NULL");
    case Expr::Exists: {
      // One false for each output: EXISTS asks only whether there is a row, so the values of the
      // outputs do not matter.
      const std::vector<bool> none(binding_.Selects.at(expr.Query.get()).Outputs.size());
      return negated + "EXISTS (" + Query(*expr.Query, false).Text(&none) + ')';
    }
    case Expr::Between: {
      // All three operands share one type, or the bounds would follow different orders: a text x
      // BETWEEN '5' AND 10 is compared as numbers throughout, since as a text '10' sorts before
      // '5'.
      const DataType type = ComparedAs(expr.Args[0]->Type, ComparedAs(expr.Args[1]->Type, expr.Args[2]->Type));
      return '(' + Value(*expr.Args[0], type) + ' ' + negated + "BETWEEN " + Value(*expr.Args[1], type) + " AND " +
             Value(*expr.Args[2], type) + ')';
    }
    case Expr::In:
      return In(expr);
    case Expr::Like:
      return Like(expr);
    default:
      return truth();
  }
}

// The ways to write a number that a text column has room for: '7', '07', '7.0'. Listed, they can use an index.
static QStringList NumberInText(const Expr& column, const Expr& number, const Binding& binding) {
  constexpr int kMostZeros = 30, kMostDecimalZeros = 6;
  const CatalogueColumn* found = IsColumn(column) ? binding.Sources[size_t(column.Source)].Find(column.Text) : nullptr;
  if (!found || !IsText(found->Type) || number.What != Expr::NumberValue) return {};
  bool whole = false;
  const qint64 exact = number.Text.toLongLong(&whole);
  const QString plain = whole ? QString::number(exact) : QString::fromLatin1(NumberText(number.Text.toDouble()));
  QStringList texts{ TextLiteral(plain) };
  // A text longer than the column cannot be stored there and is left out; a Size of 0 sets no
  // limit. For 7 and a size of 3 the list is '7', '07', '007', '7.0'. The first text skips this
  // test, so an empty list always means that the case does not apply.
  const auto add = [&](const QString& text) {
    if (found->Size == 0 || text.size() <= found->Size) texts.append(TextLiteral(text));
  };
  const QString withPoint = plain.contains('.') ? plain : plain + '.';
  for (int zeros = 1; zeros <= kMostZeros; ++zeros) add(QString(zeros, '0') + plain);
  for (int zeros = 1; zeros <= kMostDecimalZeros; ++zeros) add(withPoint + QString(zeros, '0'));
  if (plain.startsWith("0.")) add(plain.mid(1));
  return texts;
}

// Quantified and row operands must leave first, because they have no single value and Plain throws
// ORA-00936 for them. Choice also passes IS and IS NOT DISTINCT FROM as the sign; these skip the
// forms for = and <> and end in the last line.
QString Emitter::Compare(const Expr& left, const QString& sign, const Expr& right) {
  if (right.What == Expr::Quantified) return CompareAll(left, sign, right);
  if (left.What == Expr::RowValue) return CompareRows(left, sign, right);
  if (sign == "=" || sign == "<>") {
    for (const auto& [column, number] : { std::pair(&left, &right), std::pair(&right, &left) }) {
      const QStringList texts = NumberInText(*column, *number, binding_);
      if (texts.size() == 1) return Value(*column) + ' ' + sign + ' ' + texts[0];
      if (!texts.isEmpty()) return Value(*column) + (sign == "=" ? " IN (" : " NOT IN (") + texts.join(", ") + ')';
    }
    // Between two stored columns the engine itself reads the text as a number.
    const auto stored = [&](const Expr& expr) {
      return IsColumn(expr) && binding_.Sources[size_t(expr.Source)].Stored();
    };
    if (left.Type != DataType::Date && right.Type != DataType::Date && stored(left) && stored(right)) {
      // Only where exactly one side is a number does the server need help. The text side is then
      // wrapped, and the number column stays bare for its index.
      const bool mixed = server_ && (left.Type == DataType::Number) != (right.Type == DataType::Number);
      const auto side = [&](const Expr& column) {
        return mixed && IsText(column.Type) ? "\"~number_or_null\"(" + Value(column) + ')' : Value(column);
      };
      return side(left) + ' ' + sign + ' ' + side(right);
    }
  }
  const DataType type = ComparedAs(left.Type, right.Type);
  // <> also begins with < but asks for no order, so it is kept out. For two sides without a type
  // the function's result is compared with 0.
  if (server_ && type == NoType && sign != "<>" && (sign.startsWith('<') || sign.startsWith('>'))) {
    return "\"~compare\"(" + Value(left) + ", " + Value(right) + ") " + sign + " 0";
  }
  return Value(left, type) + ' ' + sign + ' ' + Value(right, type);
}

QString Emitter::CompareRows(const Expr& left, const QString& sign, const Expr& right) {
  std::vector<DataType> types;
  const bool query = right.What == Expr::Subquery;
  const std::vector<DataType> theirs = query ? binding_.Selects.at(right.Query.get()).Types : std::vector<DataType>();
  const size_t count = query ? theirs.size() : right.Args.size();
  // Too few values on the right give ORA-00947, too many ORA-00913, as for (a, b) = (1, 2, 3). The
  // loop below relies on equal counts when it indexes left.Args.
  if (count != left.Args.size()) ThrowOra(count < left.Args.size() ? 947 : 913, right.Offset);
  QStringList ours, others;
  for (size_t i = 0; i < count; ++i) {
    types.push_back(ComparedAs(left.Args[i]->Type, query ? theirs[i] : right.Args[i]->Type));
    ours.append(Value(*left.Args[i], types.back()));
    if (!query) others.append(Value(*right.Args[i], types.back()));
  }
  return '(' + ours.join(", ") + ") " + sign + ' ' +
         (query ? SingleRow(*right.Query, &types) : '(' + others.join(", ") + ')');
}

// x > ALL (SELECT …), x = ANY (1, 2): unknown where Oracle answers so.
QString Emitter::CompareAll(const Expr& left, const QString& sign, const Expr& right) {
  const bool all = right.Text == "ALL";
  if (!right.Query) {
    QStringList parts;
    for (const ExprPtr& value : right.Args) parts.append(Compare(left, sign, *value));
    return '(' + parts.join(all ? " AND " : " OR ") + ')';
  }
  const std::vector<DataType> types{ ComparedAs(left.Type, binding_.Selects.at(right.Query.get()).Types.front()) };
  const QString value = Value(left, types[0]), query = Subquery(*right.Query, &types);
  if (sign == "=" && !all) return value + " IN " + query;
  if (sign == "<>" && all) return value + " NOT IN " + query;
  if (server_) return value + ' ' + sign + (all ? " ALL " : " ANY ") + query;
  const QString name = QuotedName("~q" + QString::number(++made_));
  // A comparison is 0, 1 or NULL here, and min, max and count(x) pass over NULL. 5 > ALL (3, 7)
  // has the minimum 0 and gives 0. 5 > ALL (3, NULL) has the minimum 1, but counts 1 of 2 rows and
  // gives NULL. Without rows neither WHEN holds, so ALL gives 1 and ANY 0.
  return "(WITH " + name + "(\"X\") AS " + query + " SELECT CASE WHEN " + (all ? "min" : "max") + "(" + value + ' ' +
         sign + " \"X\") = " + (all ? '0' : '1') + " THEN " + (all ? '0' : '1') + " WHEN count(" + value + ' ' + sign +
         " \"X\") < count(*) THEN NULL ELSE " + (all ? '1' : '0') + " END FROM " + name + ')';
}

QString Emitter::In(const Expr& expr) {
  const Expr& left = *expr.Args[0];
  const QString in = expr.Negated ? " NOT IN " : " IN ";
  if (expr.Query) {
    const std::vector<DataType>& theirs = binding_.Selects.at(expr.Query.get()).Types;
    std::vector<DataType> types;
    QStringList values;
    const bool row = left.What == Expr::RowValue;
    if (theirs.size() != (row ? left.Args.size() : 1)) ThrowOra(theirs.size() > 1 ? 913 : 947, expr.Offset);
    for (size_t i = 0; i < theirs.size(); ++i) {
      const Expr& value = row ? *left.Args[i] : left;
      types.push_back(ComparedAs(value.Type, theirs[i]));
      values.append(Value(value, types.back()));
    }
    return (row ? '(' + values.join(", ") + ')' : values[0]) + in + Subquery(*expr.Query, &types);
  }

  if (left.What == Expr::RowValue) {
    QStringList rows;
    for (size_t i = 1; i < expr.Args.size(); ++i) rows.append(CompareRows(left, "=", *expr.Args[i]));
    return (expr.Negated ? "NOT (" : "(") + rows.join(" OR ") + ')';
  }
  DataType type = left.Type;
  QStringList values;
  // Stays true only while each item is a number literal against a text column; then the texts of
  // all items make one list.
  bool numbers = IsText(left.Type);
  for (size_t i = 1; i < expr.Args.size(); ++i) {
    const QStringList texts = NumberInText(left, *expr.Args[i], binding_);
    numbers &= !texts.isEmpty();
    values.append(texts);
    type = ComparedAs(type, expr.Args[i]->Type);
  }
  if (numbers) return Value(left) + in + '(' + values.join(", ") + ')';
  // Texts and numbers side by side: each is compared in its own way.
  const bool mixed = IsText(left.Type) && type == DataType::Number;
  // The texts gathered above are of no use once one item had none. Under a single type, code IN
  // ('A', 7) would have to read 'A' as a number and fail.
  values.clear();
  for (size_t i = 1; i < expr.Args.size(); ++i)
    values.append(mixed ? Compare(left, "=", *expr.Args[i]) : Value(*expr.Args[i], type));
  if (mixed) return (expr.Negated ? "NOT (" : "(") + values.join(" OR ") + ')';
  return Value(left, type) + in + '(' + values.join(", ") + ')';
}

QString Emitter::Like(const Expr& expr) {
  const Expr &left = *expr.Args[0], &pattern = *expr.Args[1];
  const QString value = Value(left, IsText(left.Type) ? left.Type : DataType::Text);
  const QString like = value + (expr.Negated ? " NOT LIKE " : " LIKE ") + Value(pattern, DataType::Text) +
                       (expr.Args.size() > 2 ? " ESCAPE " + Value(*expr.Args[2], DataType::Text)
                        : server_            ? " ESCAPE ''"
                                             : "");
  if (server_) return like;
  // The fixed beginning of a pattern is a range of the index.
  const qsizetype fixed = pattern.What == Expr::TextValue ? pattern.Text.indexOf(QRegularExpression("[%_]")) : 0;
  // fixed is -1 without a wildcard, and 0 when one comes first or the pattern is no literal. With
  // ESCAPE the beginning may hold escape characters, so its text is not what the column holds. A
  // negated LIKE accepts what lies outside the range, and only a bare text column has an index to
  // gain from it.
  if (fixed <= 0 || expr.Negated || expr.Args.size() > 2 || !IsColumn(left) || !IsText(left.Type)) return like;
  const QString start = pattern.Text.left(fixed);
  // 'AB%' becomes the range from 'AB' up to 'AB' with the highest code point behind it. That says
  // everything if only % follows; 'AB%C' needs the LIKE as well.
  const QString range = value + " >= " + TextLiteral(start) + " AND " + value + " < " +
                        TextLiteral(start + QString::fromUcs4(U"\U0010FFFF", 1));
  return '(' + range + (pattern.Text.mid(fixed) == "%" ? "" : " AND " + like) + ')';
}
