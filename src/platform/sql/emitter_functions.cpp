// Calls of Oracle's functions and of stored code, aggregates and analytic functions.
#include "platform/sql/binder_functions.h"
#include "platform/sql/emitter.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/stored_code.h"

// Writes a bound function call as the SQL text of the engine in use, the server's or the file's.
// Call takes sequences first, then names without a rule as stored functions, then rules without an
// Engine, which are spelled out in place, and last those with one, whose arguments follow the
// letters of the rule. Aggregates on the server branch off to ServerAggregate. For an aggregate
// with KEEP, ranks_ has to be filled before the call is written, since the rank is looked up here.
DataType Emitter::ArgumentType(char letter, const Expr& call, DataType type) {
  switch (letter) {
    case 't':
      return DataType::Text;
    case 'n':
      return DataType::Number;
    case 'd':
      return DataType::Date;
    case 'c':
      return type;
    case '1':
      return call.Args[0]->Type == NoType ? type : call.Args[0]->Type;
    default:
      return NoType;
  }
}

// The functions read any value by themselves, but a literal, a bind and a text for a date are converted before.
QString Emitter::Argument(const Expr& argument, DataType wanted) {
  const bool convert = argument.Type == NoType || argument.What == Expr::TextValue || wanted == DataType::Date;
  return Value(argument, convert ? wanted : NoType);
}

// With a format there are two arguments, and the format would be lost if the text were passed on
// alone.
static bool IsTextAsNumber(const Expr& expr) {
  return expr.What == Expr::Call && expr.Path.last() == "TO_NUMBER" && expr.Args.size() == 1 &&
         IsText(expr.Args[0]->Type);
}

QString Emitter::Call(const Expr& call, DataType type) {
  const QString& name = call.Path.last();
  if (name == "NEXTVAL" || name == "CURRVAL") {
    // The server reads the text as an identifier and would fold a bare name to lower case, so the
    // quotes go inside the literal: nextval('"S"').
    if (server_) return name.toLower() + '(' + TextLiteral(QuotedName(call.Text)) + ')';
    return "ora_" + name.toLower() + '(' + TextLiteral(call.Text) + ')';
  }
  QStringList arguments;
  const FunctionRule* rule = FindFunction(call.Path);
  // The result is dereferenced at once, so a name without a rule must already be known to be a
  // stored function.
  if (!rule) return StoredCall(call, *FindRoutine({ call.Text }, Routine::Function));

  const auto value = [&](size_t i, DataType wanted) { return Value(*call.Args[i], wanted); };
  if (!rule->Engine) {
    if (name == "NVL") return "COALESCE(" + value(0, type) + ", " + value(1, type) + ')';
    // The first value is only tested for null and so is asked for in no type, while both branches
    // take the type of the result.
    if (name == "NVL2")
      return "CASE WHEN " + value(0, NoType) + " IS NOT NULL THEN " + value(1, type) + " ELSE " + value(2, type) +
             " END";
    if (name == "NULLIF") return "NULLIF(" + value(0, type) + ", " + value(1, type) + ')';
    // IS NOT TRUE holds for false and for unknown alike, so the outcome is never null.
    if (name == "LNNVL") return AsValue("((" + Condition(*call.Args[0]) + ") IS NOT TRUE)");
    if (name == "EMPTY_CLOB" || name == "EMPTY_BLOB") return Typed("NULL", type);
    if (name == "DECODE") return Choice(call, type);
    if (name == "LISTAGG") return server_ ? ServerListAggregate(call) : ListAggregate(call);
    if (name == "SYS_CONNECT_BY_PATH") return HierarchyValue(call);
    if (name == "RATIO_TO_REPORT") {
      const QString part = value(0, DataType::Number);
      // The same part is summed over the window and divides each row's own value: 1 and 3 in one
      // partition give 1 / 4 and 3 / 4.
      const QString whole = (server_ ? "sum(" : "ora_sum(") + part + ") OVER (" + Over(*call.Over) + ')';
      return Function("ora_divide", type, { part, whole });
    }
    for (size_t i = 0; i < call.Args.size(); ++i) arguments.append(value(i, type));
    return name + '(' + arguments.join(", ") + ')';
  }

  // A date is read as its text, which has no time of day.
  if (name == "TO_DATE" && call.Args[0]->Type == DataType::Date)
    return Function("ora_trunc", type, { value(0, NoType) });
  if (name == "MOD" && IsTextAsNumber(*call.Args[0])) {  // as a text it keeps all its digits
    return Function("ora_mod", type, { Value(*call.Args[0]->Args[0]), value(1, DataType::Number) });
  }

  // A text of blanks only is trimmed to '', which must become null because Oracle has no empty
  // text.
  if (server_ && name == "TRIM" && call.Args.size() == 1 && call.Args[0]->Type == DataType::Text)
    return "NULLIF(btrim(" + value(0, NoType) + "), '')";

  if (call.IgnoreNulls) ThrowOra(3001, call.Offset, "IGNORE NULLS");
  if (server_ && rule->What != FunctionRule::Plain) return ServerAggregate(call, rule->Engine);

  // The last letter serves all further arguments: with "tn" and three arguments the letters are t,
  // n, n. A rule whose calls have arguments needs at least one letter, or letters - 1 wraps
  // around.
  const size_t letters = std::strlen(rule->Arguments);
  for (size_t i = 0; i < call.Args.size(); ++i) {
    if (call.Args[i]->What == Expr::Star) {
      arguments.append("*");
    } else {
      arguments.append(Argument(*call.Args[i], ArgumentType(rule->Arguments[std::min(i, letters - 1)], call, type)));
    }
  }
  if (name.startsWith("NLS_")) arguments = arguments.mid(0, 1);  // the session's language holds
  if (rule->What == FunctionRule::Plain) return Function(rule->Engine, type, arguments);
  // Rows of another rank turn into null, which the aggregate skips. A star cannot stand in a CASE,
  // so COUNT(*) counts a 1 for each row of rank 1.
  if (const auto rank = ranks_.find(&call); rank != ranks_.end()) {
    arguments =
        QStringList{ "CASE WHEN " + rank->second + " = 1 THEN " + (arguments[0] == "*" ? "1" : arguments[0]) + " END" };
  }
  const QString text = QString(rule->Engine) + '(' + (call.Distinct ? "DISTINCT " : "") + arguments.join(", ") + ')';
  return call.Over ? text + " OVER (" + Over(*call.Over) + ')' : text;
}

// Each argument is written in the type of its parameter, so there must be no more arguments than
// parameters. On the server the parameters left out at the end are filled up: one argument for
// three parameters is followed by two NULLs.
QString Emitter::StoredCall(const Expr& call, const Routine& routine) {
  QStringList arguments;
  for (size_t i = 0; i < call.Args.size(); ++i) arguments.append(Value(*call.Args[i], routine.Params[i].Type));
  for (size_t i = call.Args.size(); server_ && i < routine.Params.size(); ++i) arguments.append("NULL");
  return QuotedName(routine.Name) + '(' + arguments.join(", ") + ')';
}

// SQL demands this order of the parts. Without any of them the text is empty, which gives a valid
// OVER ().
QString Emitter::Over(const WindowClause& window) {
  QStringList parts, keys;
  for (const ExprPtr& key : window.PartitionBy) keys.append(Value(*key));
  if (!keys.isEmpty()) parts.append("PARTITION BY " + keys.join(", "));
  if (!window.OrderBy.empty()) parts.append("ORDER BY " + SortKeys(window.OrderBy, nullptr));
  if (!window.Frame.isEmpty()) parts.append(window.Frame);
  return parts.join(' ');
}

// The sort order travels as a text with one letter for each key: a or d for the direction, in
// upper case when the nulls stand against Oracle's default (last for ascending, first for
// descending). A leading u stands for DISTINCT. ORDER BY a, b DESC NULLS LAST gives 'aD', and the
// key values follow in the same order.
QString Emitter::ListAggregate(const Expr& call) {
  QString order = call.Distinct ? "u" : "", keys;
  for (const SortKey& key : call.WithinGroup) {
    const bool first = key.Nulls == SortKey::Default ? key.Descending : key.Nulls == SortKey::First;
    const QChar letter = key.Descending ? 'd' : 'a';
    order += first == key.Descending ? letter : letter.toUpper();
    keys += ", " + Value(*key.What);
  }
  const QString separator = call.Args.size() > 1 ? Value(*call.Args[1], DataType::Text) : "NULL";
  const QString text = "ora_listagg(" + Value(*call.Args[0], call.Args[0]->Type == NoType ? DataType::Text : NoType) +
                       ", " + separator + ", " + TextLiteral(order) + keys + ')';
  return call.Over ? text + " OVER (" + Over(*call.Over) + ')' : text;
}
