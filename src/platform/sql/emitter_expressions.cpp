// Values: literals, columns, arithmetic, and the conversions between texts, numbers and dates.
#include "platform/sql/binder_functions.h"
#include "platform/sql/emitter.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/server/server_catalogue.h"
#include "platform/sql/server/server_values.h"

QString Emitter::Function(const QString& name, DataType result, const QStringList& arguments) const {
  return (server_ ? ServerFunctionName(name, result) : name) + '(' + arguments.join(", ") + ')';
}

QString Emitter::Typed(const QString& value, DataType type) const {
  return server_ ? '(' + value + ")::" + ServerTypeName(type) : value;
}

// The server has a type of its own for conditions and needs the cast to give 1 or 0; the other
// engine's conditions are numbers already.
QString Emitter::AsValue(const QString& condition) const {
  return server_ ? '(' + condition + ")::integer" : condition;
}

QString Emitter::Converted(const QString& text, DataType from, DataType to) const {
  // On the server a value without a type counts as a text and is converted like one; elsewhere it
  // passes through unchanged.
  if (server_ && from == NoType) from = DataType::Text;
  if (to == NoType || from == NoType || from == to) return text;
  if (to == DataType::Blob || from == DataType::Blob) return server_ ? Function("ora_value", to, { text }) : text;
  if (IsText(to)) return IsText(from) ? text : Function("ora_to_char", to, { text });
  // Blobs, texts and equal types have left by now, so this is a number where a date is wanted or
  // the reverse, which has no implicit conversion.
  if (!IsText(from)) ThrowOra(932, -1, to == DataType::Date ? "DATE got NUMBER" : "NUMBER got DATE");
  return Function(to == DataType::Date ? "ora_to_date" : "ora_to_number", to, { text });
}

// Whether its value comes from elsewhere in a type of its own, and cannot be written in the wanted one.
static bool IsGiven(const Expr& expr) {
  const FunctionRule* rule = expr.What == Expr::Call ? FindFunction(expr.Path) : nullptr;
  if (rule) return rule->What != FunctionRule::Plain;
  return expr.What == Expr::Name || expr.What == Expr::Subquery || expr.What == Expr::Unary;
}

QString Emitter::Value(const Expr& expr, DataType wanted) {
  // Looked up by the address of the expression, not by its content: an equal expression elsewhere
  // in the tree is not found. What is stored has the expression's own type and still needs
  // converting.
  if (!known_.empty()) {
    if (const auto known = known_.find(&expr); known != known_.end())
      return Converted(known->second, expr.Type, wanted);
  }
  switch (expr.What) {
    case Expr::NullValue:
      return Typed("NULL", wanted);
    case Expr::TextValue: {
      if (expr.Text.isEmpty()) return Typed("NULL", wanted);
      if (wanted != DataType::Number && wanted != DataType::Date) {
        return Converted(Typed(TextLiteral(expr.Text), DataType::Text), DataType::Text, wanted);
      }
      // A literal is read while the SQL is written, so a bad one fails before anything runs. The
      // reader does not know where the literal stood, so its place is added to the error here.
      try {
        const QString value = ReadAs(expr.Text, wanted);
        return wanted == DataType::Number ? value : Typed(TextLiteral(value), wanted);
      } catch (DbError& error) {
        error.Offset = expr.Offset;
        throw;
      }
    }
    case Expr::NumberValue: {
      if (wanted == DataType::Date) ThrowOra(932, expr.Offset, "DATE got NUMBER");
      bool whole = false;
      const qint64 exact = expr.Text.toLongLong(&whole);
      // Whole numbers within 64 bits are exact and pass. Any other literal must survive as a
      // double, or ORA-01426 is thrown rather than digits lost silently.
      if (!whole && LosesDigits(expr.Text.toStdString())) ThrowOra(1426, expr.Offset);
      if (!IsText(wanted)) return expr.Text;
      return Typed(TextLiteral(whole ? QString::number(exact) : NumberText(expr.Text.toDouble())), wanted);
    }
    case Expr::Bind:
      return Bind(expr.Text, server_ && wanted == NoType ? expr.Type : wanted);
    default:
      break;
  }
  // What has no type of its own is written in the wanted one.
  if (expr.Type == NoType && !(server_ && IsGiven(expr))) return Plain(expr, wanted);
  return Converted(Plain(expr, expr.Type), expr.Type, wanted);
}

// One place serves each pair of name and type. :a used as a number, then as a date, then as a
// number again gives the places 1, 2 and 1. Values must be bound in the order of binds_. The
// number is taken before push_back, which makes the iterator invalid.
QString Emitter::Bind(const QString& name, DataType type) {
  const std::optional<DataType> wanted = type == NoType ? std::nullopt : std::optional(type);
  const auto found = std::find_if(binds_.begin(), binds_.end(),
                                  [&](const BindPlace& bind) { return bind.Name == name && bind.Type == wanted; });
  const auto number = found - binds_.begin() + 1;
  if (found == binds_.end()) binds_.push_back({ name, wanted });
  return (server_ ? '$' : '?') + QString::number(number);
}

// The engine allows a call some hundred arguments and little nesting, but sums and texts of any length occur.
static QString CallOfMany(const QString& function, QStringList parts) {
  // 200 parts become three calls of 90, 90 and 20, and one call joins these. This is right only
  // for functions that may be grouped freely and that accept a single argument, as the last group
  // of 91 parts has.
  while (parts.size() > 90) {
    QStringList groups;
    for (qsizetype i = 0; i < parts.size(); i += 90) groups.append(function + '(' + parts.mid(i, 90).join(", ") + ')');
    parts = groups;
  }
  return function + '(' + parts.join(", ") + ')';
}

// A server finds the key of a group in an expression only as a whole call.
QString Emitter::Concatenated(const Expr& expr) {
  const auto isGrouped = [](const auto& select) { return !select.first->GroupBy.empty(); };
  // Normally a || b || c becomes one call with three arguments. If any select of the statement is
  // grouped, the server gets a call for each || instead, so that a key a || b stays recognisable
  // inside a longer text.
  const bool flat = !server_ || std::ranges::none_of(binding_.Selects, isGrouped);
  QStringList parts;
  bool texts = true;
  const std::function<void(const Expr&)> add = [&](const Expr& part) {
    if (part.What == Expr::Binary && part.Text == "||" && (flat || &part == &expr)) {
      add(*part.Args[0]);
      add(*part.Args[1]);
    } else {
      parts.append(Value(part, part.Type == NoType ? DataType::Text : NoType));
      texts &= part.Type == DataType::Text;
    }
  };
  add(expr);
  if (server_ && texts) return "NULLIF(" + CallOfMany("concat", parts) + ", '')";  // its own is the faster
  return CallOfMany(server_ ? ServerFunctionName("ora_concat", DataType::Text) : "ora_concat", parts);
}

QString Emitter::Plain(const Expr& expr, DataType type) {
  switch (expr.What) {
    case Expr::DateValue:
      return Typed(TextLiteral(expr.Text), DataType::Date);
    case Expr::IntervalValue:
      return QString::number(IntervalDays(expr), 'g', 15);
    case Expr::Name:
      // The name stands for another expression, which is written out in its place.
      if (const auto stands = binding_.Stands.find(&expr); stands != binding_.Stands.end())
        return Value(*stands->second, type);
      if (expr.Source >= 0) return Column(expr.Source, expr.Text);
      if (expr.Text == "ROWNUM") {
        if (rownum_.isEmpty()) ThrowOra(976, expr.Offset);
        return rownum_;
      }
      return HierarchyValue(expr);
    case Expr::Unary:
      if (expr.Text == "PRIOR" || expr.Text == "CONNECT_BY_ROOT") return HierarchyValue(expr);
      if (expr.Text == "NOT") return AsValue(Condition(expr));
      if (expr.Text == "+") return Value(*expr.Args[0], DataType::Number);
      // The blank after the minus matters: a negated -5 becomes (- -5), while two minus signs side
      // by side would begin a comment in SQL.
      return expr.Args[0]->What == Expr::NumberValue ? "-" + expr.Args[0]->Text
                                                     : "(- " + Value(*expr.Args[0], DataType::Number) + ')';
    case Expr::Binary:
      if (expr.Text == "||") return Concatenated(expr);
      return QString("+-*/").contains(expr.Text) ? Sum(expr, type) : AsValue(Condition(expr));
    case Expr::Call:
      return Call(expr, type);
    case Expr::Case:
      return Case(expr, type);
    case Expr::Cast:
      return Function("ora_cast", type, { Value(*expr.Args[0]), Typed(TextLiteral(expr.Text), DataType::Text) });
    case Expr::Subquery:
      if (binding_.Selects.at(expr.Query.get()).Outputs.size() > 1) ThrowOra(913, expr.Offset);
      return SingleRow(*expr.Query);
    case Expr::Star:
    case Expr::RowValue:
    case Expr::Quantified:
    case Expr::NamedArgument:
    case Expr::Member:
    case Expr::Attribute:
      ThrowOra(936, expr.Offset);
    default:
      // Condition and Plain hand over to each other what they have no case for. A new kind of
      // expression therefore needs a case in one of them or in Value, or the two call each other
      // without end.
      return AsValue(Condition(expr));
  }
}

// INTERVAL '3' DAY and its like in days; months and years are not days and give 0.
double Emitter::IntervalDays(const Expr& interval) {
  static const QHash<QString, double> units = {
    { "DAY", 1 }, { "HOUR", 1 / 24.0 }, { "MINUTE", 1 / 1440.0 }, { "SECOND", 1 / 86400.0 }
  };
  const QString text = interval.Text.trimmed();
  const double sign = text.startsWith('-') ? -1 : 1;
  QString rest = text;
  rest.remove('-').remove('+');
  if (interval.Path.size() < 2) return sign * rest.toDouble() * units.value(interval.Path[0]);
  // "1 12:30:00" DAY TO SECOND: each part is one of the units that follow the first.
  static const QStringList order = { "DAY", "HOUR", "MINUTE", "SECOND" };
  double days = 0;
  // '1 12:30:00' from DAY gives 1 + 12/24 + 30/1440 + 0, about 1.5208 days. Parts beyond SECOND
  // find no unit and count 0.
  qsizetype unit = order.indexOf(interval.Path[0]);
  for (const QString& part : rest.replace(' ', ':').split(':'))
    days += part.toDouble() * units.value(order.value(unit++));
  return sign * days;
}

static int IntervalMonths(const Expr& interval) {
  const QString unit = interval.Path[0];
  if (unit != "MONTH" && unit != "YEAR") return 0;
  const QString text = interval.Text.trimmed();
  // Only a leading sign is cut off, because a later minus parts years from months: '-1-6' YEAR is
  // 1 * 12 + 6 months, negated to -18.
  QStringList parts = QString(text).remove(0, text.startsWith('-') || text.startsWith('+') ? 1 : 0).split('-');
  const int months = unit == "YEAR" ? parts[0].toInt() * 12 + parts.value(1).toInt() : parts[0].toInt();
  return text.startsWith('-') ? -months : months;
}

// Counts and whole literals, which the engine itself adds exactly.
static bool IsWhole(const Expr& expr) {
  static const QSet<QString> whole = {
    "COUNT", "LENGTH", "INSTR", "ROW_NUMBER", "RANK", "DENSE_RANK", "SIGN", "EXTRACT"
  };
  // At most nine characters, so that sums of such literals stay far inside the engine's integers.
  if (expr.What == Expr::NumberValue)
    return !expr.Text.contains('.') && !expr.Text.contains('E', Qt::CaseInsensitive) && expr.Text.size() < 10;
  // Only the pseudocolumns count: a real column named LEVEL has a source and may hold fractions.
  if (expr.What == Expr::Name) return expr.Source < 0 && (expr.Text == "ROWNUM" || expr.Text == "LEVEL");
  if (expr.What == Expr::Call) return whole.contains(expr.Path.last());
  return expr.What == Expr::Binary && (expr.Text == "+" || expr.Text == "-") && IsWhole(*expr.Args[0]) &&
         IsWhole(*expr.Args[1]);
}

QString Emitter::Sum(const Expr& expr, DataType type) {
  const Expr &left = *expr.Args[0], &right = *expr.Args[1];
  const bool minus = expr.Text == "-";
  if (left.Type == DataType::Date && right.Type == DataType::Date)
    return Function("ora_days", DataType::Number, { Value(left), Value(right) });
  if (type == DataType::Date) {
    // The left side is the date unless only the right one is known to be: in 1 + SYSDATE the sides
    // are swapped, while a left side without a type is taken for the date.
    const bool leftDate = left.Type == DataType::Date || right.Type != DataType::Date;
    const Expr &date = leftDate ? left : right, &days = leftDate ? right : left;
    const QString start = Value(date, DataType::Date);
    // Months differ in length and cannot be counted in days, so they have a function of their own.
    if (days.What == Expr::IntervalValue && IntervalMonths(days))
      return Function("ora_add_months", type, { start, QString::number((minus ? -1 : 1) * IntervalMonths(days)) });
    const QString count = Value(days, DataType::Number);
    return Function("ora_date_add", type, { start, minus ? "-(" + count + ')' : count });
  }
  if (server_) return ServerArithmetic(expr, type);
  const auto isSum = [](const Expr& part) {
    return part.What == Expr::Binary && (part.Text == "+" || part.Text == "-") && part.Type != DataType::Date;
  };
  // A chain is nested to the left, one level for each sign, and is flattened to keep the depth
  // small: a + b - c becomes ora_add(a, b, ora_negate(c)).
  if (isSum(expr) && isSum(left) && !IsWhole(expr)) {  // a + b - c + …
    QStringList parts;
    const Expr* rest = &expr;
    // Walks down the left operands and puts each right one in front, which restores the written
    // order. It stops at a difference of dates, as in d1 - d2 + 3, which Value then writes as
    // days.
    for (; isSum(*rest) && rest->Args[0]->Type != DataType::Date; rest = rest->Args[0].get()) {
      const QString part = Value(*rest->Args[1], DataType::Number);
      parts.prepend(rest->Text == "-" ? "ora_negate(" + part + ')' : part);
    }
    parts.prepend(Value(*rest, DataType::Number));
    return CallOfMany("ora_add", parts);
  }
  const QString a = Value(left, DataType::Number), b = Value(right, DataType::Number);
  if ((expr.Text == "+" || minus) && IsWhole(left) && IsWhole(right)) return '(' + a + ' ' + expr.Text + ' ' + b + ')';
  static const QHash<QString, QString> functions = {
    { "+", "ora_add" }, { "-", "ora_subtract" }, { "*", "ora_multiply" }, { "/", "ora_divide" }
  };
  return functions[expr.Text] + '(' + a + ", " + b + ')';
}

QString Emitter::Case(const Expr& expr, DataType type) {
  if (expr.HasOperand) return Choice(expr, type);
  QString text = "CASE";
  for (size_t i = 0; i + 1 < expr.Args.size(); i += 2)
    text += " WHEN " + Condition(*expr.Args[i]) + " THEN " + Value(*expr.Args[i + 1], type);
  if (expr.HasElse) text += " ELSE " + Value(*expr.Args.back(), type);
  return text + " END";
}

// CASE x WHEN … and DECODE(x, …): x, then keys and results in turn, then what else there is. DECODE finds NULL equal
// to NULL.
QString Emitter::Choice(const Expr& expr, DataType type) {
  const Expr& what = *expr.Args[0];
  const bool nullsMeet = expr.What == Expr::Call;
  const auto isLiteral = [](const Expr& key) {
    return key.What == Expr::NumberValue || key.What == Expr::DateValue ||
           (key.What == Expr::TextValue && !key.Text.isEmpty());
  };
  // What costs more than a column is computed once, when its type is that of all keys.
  bool once = what.What == Expr::Call || what.What == Expr::Subquery || what.What == Expr::Binary;
  // A single key of another type, or one that is no literal, rules out the short form, since each
  // key may then need its own conversion.
  for (size_t i = 1; i + 1 < expr.Args.size(); i += 2)
    once &= isLiteral(*expr.Args[i]) && expr.Args[i]->Type == what.Type;
  QString text = once ? "CASE " + Value(what) : "CASE";
  for (size_t i = 1; i + 1 < expr.Args.size(); i += 2) {
    const Expr& key = *expr.Args[i];
    const bool isNull = key.What == Expr::NullValue || (key.What == Expr::TextValue && key.Text.isEmpty());
    // In the short form the key stands alone after WHEN. Otherwise a literal key is never NULL and
    // = will do; a NULL key of DECODE asks IS NULL, and its other keys use a comparison in which
    // two NULLs are equal. CASE x WHEN NULL keeps = and so never matches.
    const QString condition = once                  ? Value(key)
                              : nullsMeet && isNull ? Value(what) + " IS NULL"
                                                    : Compare(what,
                                                              !nullsMeet || isLiteral(key) ? "="
                                                              : server_                    ? "IS NOT DISTINCT FROM"
                                                                                           : "IS",
                                                              key);
    text += " WHEN " + condition + " THEN " + Value(*expr.Args[i + 1], type);
  }
  // The operand and the pairs make an odd count, so an even one means a last result without a key:
  // DECODE(x, 1, 'a', 'b') has four arguments and ends in ELSE 'b'.
  if (expr.Args.size() % 2 == 0) text += " ELSE " + Value(*expr.Args.back(), type);
  return text + " END";
}

QString Emitter::Subquery(const Select& select, const std::vector<DataType>* types) {
  return '(' + Query(select, false, types).Text() + ')';
}
