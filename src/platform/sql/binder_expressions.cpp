// Names and types of expressions.
#include "platform/sql/binder.h"
#include "platform/sql/binder_functions.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser.h"
#include "platform/sql/stored_code.h"

// A NULL or a bind has no say: NoType with Number gives Number. Two known types that differ meet
// in a text, so Number with Date gives Text, and a Memo on either side makes the result a Memo.
DataType CommonType(DataType a, DataType b) {
  if (a == NoType || a == b) return b;
  if (b == NoType) return a;
  return a == DataType::Memo || b == DataType::Memo ? DataType::Memo : DataType::Text;
}

void Binder::Bind(std::vector<ExprPtr>& exprs, Scope& scope) {
  for (ExprPtr& expr : exprs) Bind(*expr, scope);
}

void Binder::Bind(std::vector<SortKey>& keys, Scope& scope) {
  for (SortKey& key : keys) Bind(*key.What, scope);
}

// Works from the leaves up, because the type of an operator or a CASE is computed from the types
// of its arguments. Literals, names, calls and scalar subqueries are finished inside the switch;
// all other kinds go on to the shared part below it.
void Binder::Bind(Expr& expr, Scope& scope) {
  switch (expr.What) {
    case Expr::TextValue:
      // Oracle takes '' for NULL, so an empty text gets no type of its own and yields to what it
      // meets.
      expr.Type = expr.Text.isEmpty() ? NoType : DataType::Text;
      return;
    case Expr::NumberValue:
    case Expr::IntervalValue:
      expr.Type = DataType::Number;
      return;
    case Expr::DateValue:
      expr.Type = DataType::Date;
      return;
    case Expr::NullValue:
    case Expr::Bind:
    case Expr::Star:
      expr.Type = NoType;
      return;
    case Expr::Name:
      BindName(expr, scope);
      return;
    case Expr::Call:
      BindCall(expr, scope);
      return;
    case Expr::Subquery: {
      // This scope becomes the outer one of the subquery, so the inner query may name columns of
      // this one. As a value the subquery has the type of its first output.
      const BoundSelect& query = BindSelect(*expr.Query, &scope);
      expr.Type = query.Types.front();
      return;
    }
    case Expr::Member:
    case Expr::Attribute:
      // Does not return, so there is no fall into the default branch.
      Unknown(expr, scope);
    default:
      break;
  }

  Bind(expr.Args, scope);
  if (expr.Query) BindSelect(*expr.Query, &scope);
  expr.Type = DataType::Number;  // also of conditions
  if (expr.What == Expr::Cast) {
    expr.Type = ParseType(expr.Text).Type;
  } else if (expr.What == Expr::NamedArgument || expr.What == Expr::RowValue) {
    expr.Type = expr.Args.empty() ? NoType : expr.Args[0]->Type;
  } else if (expr.What == Expr::Unary) {
    if (expr.Text == "PRIOR" || expr.Text == "CONNECT_BY_ROOT") expr.Type = expr.Args[0]->Type;
  } else if (expr.What == Expr::Binary) {
    // Date minus date is a number of days and keeps Number; a date with anything else gives a
    // date; two dates cannot be added. With no date on either side, an untyped left operand leaves
    // the sum open: :b + 1 is NoType, while 1 + :b stays Number.
    const DataType left = expr.Args[0]->Type, right = expr.Args[1]->Type;
    const bool leftDate = left == DataType::Date, rightDate = right == DataType::Date;
    if (expr.Text == "||") {
      expr.Type = left == DataType::Memo || right == DataType::Memo ? DataType::Memo : DataType::Text;
    } else if (expr.Text == "+" || expr.Text == "-") {
      if (leftDate && rightDate && expr.Text == "+") ThrowOra(975, expr.Offset);
      if (leftDate != rightDate) expr.Type = DataType::Date;
      // A bind may bring a date: what the sum meets decides.
      if (!leftDate && !rightDate && left == NoType) expr.Type = NoType;
    }
  } else if (expr.What == Expr::Case) {
    expr.Type = NoType;
    // Args holds the operand if there is one, then pairs of condition and result, then the ELSE.
    // For CASE x WHEN 1 THEN 'a' ELSE 'b' END that is x, 1, 'a', 'b': last is 3, the loop reads
    // only place 2, and the ELSE is added after it.
    const size_t last = expr.Args.size() - (expr.HasElse ? 1 : 0);
    for (size_t i = expr.HasOperand ? 2 : 1; i < last; i += 2) expr.Type = CommonType(expr.Type, expr.Args[i]->Type);
    if (expr.HasElse) expr.Type = CommonType(expr.Type, expr.Args.back()->Type);
  }
}

// Looks in this one scope and leaves the outer ones to BindName. An empty Place means that the
// column is not here; a plain name that two sources know is an error.
Binder::Place Binder::FindColumn(const Expr& name, Scope& scope) {
  const QString& column = name.Path.last();
  if (name.Path.size() > 1) {
    // Only the part just before the column counts, so in A.B.C it is B that must be the name of a
    // source. Parts further left are not compared.
    const QString& table = name.Path[name.Path.size() - 2];
    for (int source : scope.Sources) {
      const BoundSource& bound = result_.Sources[size_t(source)];
      if (bound.Name != table) continue;
      if (const CatalogueColumn* found = bound.Find(column)) return { source, found };
    }
    return {};
  }
  // Has to come before the search through the sources: a column of USING stands in both tables,
  // and the loop below would call it ambiguous.
  if (const auto merged = scope.Merged.constFind(column); merged != scope.Merged.constEnd())
    return { merged->Source, result_.Sources[size_t(merged->Source)].Find(column) };
  Place place;
  for (int source : scope.Sources) {
    const CatalogueColumn* found = result_.Sources[size_t(source)].Find(column);
    if (!found) continue;
    if (place.Column) ThrowOra(918, name.Offset);
    place = { source, found };
  }
  return place;
}

// Ties the name to its column and notes on the source that the column is read. Position is used as
// the index into Used, so it must be the column's place in Columns(). The place must hold a
// column.
void Binder::Take(Expr& name, const Place& place) {
  name.Source = place.Source;
  name.Text = place.Column->Name;
  name.Type = place.Column->Type;
  BoundSource& source = result_.Sources[size_t(place.Source)];
  source.Used[size_t(place.Column->Position)] = true;
  // A column marked with (+) may come from a missing row, so its whole source counts as nullable
  // from here on; Describe then drops NOT NULL.
  source.Nullable |= name.OuterMark;
}

// Tries the scopes from the inside out, so an inner column hides an outer one of the same name.
// Pseudo columns and functions come only after all scopes, and variables last: a real column named
// LEVEL wins over the pseudo column, and any column wins over a variable.
void Binder::BindName(Expr& name, Scope& scope) {
  for (Scope* at = &scope; at; at = at->Outer) {
    if (at->Aliases && name.Path.size() == 1) {
      const Expr* output = nullptr;
      int found = 0;
      for (const SelectItem& item : at->Written->Items) {
        // An output without an alias answers to its column name: SELECT t.a is found by ORDER BY
        // a. With an alias only the alias counts.
        const bool named = item.Alias.isEmpty()
                               ? item.What->What == Expr::Name && item.What->Path.last() == name.Path[0]
                               : item.Alias == name.Path[0];
        if (!named) continue;
        output = item.What.get();
        ++found;
      }
      // With no match or several, the name is looked up as a column of the FROM instead. The type
      // is copied from the output, so the select list must be bound before its ORDER BY.
      if (found == 1) {
        name.Type = output->Type;
        result_.Stands[&name] = output;
        return;
      }
    }
    if (const Place place = FindColumn(name, *at); place.Column) {
      Take(name, place);
      // Only a plain name can mean the merged column; t.a stays the column of t. Second is
      // negative unless both sides have to be asked.
      const MergedColumn merged = name.Path.size() == 1 ? at->Merged.value(name.Path[0], { -1 }) : MergedColumn{ -1 };
      if (merged.Second < 0) return;
      // FULL JOIN … USING: whichever side has a row.
      auto one = std::make_unique<Expr>(Expr::Name, name.Offset),
           other = std::make_unique<Expr>(Expr::Name, name.Offset);
      // Both sides go through Take so that both columns are marked as read. The name is then
      // turned into the call in place; it keeps the type it took above, as BindCall does not see
      // it. Path is overwritten only after its last use as the column's name.
      Take(*one, place);
      Take(*other, { merged.Second, result_.Sources[size_t(merged.Second)].Find(name.Path[0]) });
      name.What = Expr::Call;
      name.Path = QStringList{ "COALESCE" };
      name.Args.push_back(std::move(one));
      name.Args.push_back(std::move(other));
      return;
    }
  }
  if (BindSpecial(name, scope)) return;
  // A date variable keeps its type, which matters for date arithmetic. Others become untyped binds
  // and adapt to what they meet.
  if (const std::optional<DataType> variable = isVariable_ ? (*isVariable_)(name.Path.join('.')) : std::nullopt) {
    name.What = Expr::Bind;
    name.Text = name.Path.join('.');
    name.Type = *variable == DataType::Date ? DataType::Date : NoType;
    return;
  }
  Unknown(name, scope);
}

// What looks like a column and is none: pseudo columns, sequences, functions without parentheses.
bool Binder::BindSpecial(Expr& name, Scope& scope) {
  const QString last = name.Path.last();
  const bool plain = name.Path.size() == 1;
  if ((last == "NEXTVAL" || last == "CURRVAL") && !plain) {
    const QString sequence = name.Path[name.Path.size() - 2];
    if (!catalogue_.HasSequence(sequence)) ThrowOra(2289, name.Offset);
    // Oracle gives a row one number, however often and in whatever order it asks. Here each call stands alone.
    const bool next = last == "NEXTVAL";
    const QString current = sequence + ".CURRVAL";
    // The set keeps the plain sequence name for NEXTVAL and the name with .CURRVAL for CURRVAL.
    // Within one block a NEXTVAL therefore refuses any second use in either order, while CURRVAL
    // may be repeated as long as no NEXTVAL joins it.
    if (numbered_.contains({ scope.Block, sequence }) || (next && numbered_.contains({ scope.Block, current })))
      ThrowOra(3001, name.Offset, "NEXTVAL beside another use of its sequence");
    numbered_.emplace(scope.Block, next ? sequence : current);
    name.What = Expr::Call;
    name.Path = QStringList{ last };
    name.Text = sequence;
    name.Type = DataType::Number;
    if (next) result_.Writes = true;
    return true;
  }
  if (last == "ROWID") {
    // The innermost scope with a fitting source decides. A plain ROWID fits every source, so with
    // two tables in the FROM it is ambiguous and needs a qualifier.
    for (Scope* at = &scope; at; at = at->Outer) {
      int found = -1;
      for (int source : at->Sources) {
        const BoundSource& bound = result_.Sources[size_t(source)];
        if (plain ? false : bound.Name != name.Path[name.Path.size() - 2]) continue;
        if (found >= 0) ThrowOra(918, name.Offset);
        found = source;
      }
      if (found < 0) continue;
      BoundSource& source = result_.Sources[size_t(found)];
      // Only a stored table has rows with an id; views, subqueries and WITH members are refused.
      // The use is noted in RowidUsed, because ROWID has no place in Used.
      if (!source.Stored()) ThrowOra(1446, name.Offset);
      source.RowidUsed = true;
      name.Source = found;
      name.Text = last;
      name.Type = DataType::Number;
      return true;
    }
  }
  if (plain && last == "ROWNUM") {
    if (scope.Block) scope.Block->Rownum = true;
    name.Text = last;
    name.Type = DataType::Number;
    return true;
  }
  if (plain && (last == "LEVEL" || last == "CONNECT_BY_ISLEAF" || last == "CONNECT_BY_ISCYCLE")) {
    // These exist only in a select with its own CONNECT BY; one in an outer query does not help.
    if (!scope.Written || !scope.Written->ConnectBy) ThrowOra(1788, name.Offset);
    name.Text = last;
    name.Type = DataType::Number;
    return true;
  }
  const FunctionRule* rule = FindFunction(name.Path);
  const Routine* routine = rule ? nullptr : FindRoutine(name.Path, Routine::Function);
  // A built-in may stand without parentheses if it takes no arguments, as SYSDATE, or if it is
  // qualified and needs none, as DBMS_RANDOM.VALUE. A stored function may if all its parameters
  // are optional. Anything else, such as a bare UPPER, is left to the caller as unknown.
  const bool function = rule ? rule->Most == 0 || (!plain && rule->Least == 0)
                             : routine && std::all_of(routine->Params.begin(), routine->Params.end(),
                                                      [](const RoutineParam& param) { return param.Optional; });
  if (!function) return false;
  name.What = Expr::Call;
  BindCall(name, scope);
  return true;
}

// Puts the arguments into the order of the parameters and unwraps the named ones, so that
// afterwards Args is purely positional. They must be bound already, as BindCall does, since
// nothing here binds them.
void Binder::BindStored(Expr& call, const Routine& routine) {
  call.Text = routine.Name;
  call.Type = routine.Result;
  std::vector<ExprPtr> ordered(routine.Params.size());
  size_t next = 0, needed = 0;
  for (ExprPtr& argument : call.Args) {
    size_t place = next++;
    if (argument->What == Expr::NamedArgument) {
      const auto named = std::find_if(routine.Params.begin(), routine.Params.end(), [&](const RoutineParam& param) {
        return param.Name.compare(argument->Text, Qt::CaseInsensitive) == 0;
      });
      // A name that no parameter has gives the place past the end, which the next check refuses
      // together with surplus arguments.
      place = size_t(named - routine.Params.begin());
    }
    if (place >= ordered.size()) ThrowOra(6553, call.Offset, routine.Name);
    ordered[place] = argument->What == Expr::NamedArgument ? std::move(argument->Args[0]) : std::move(argument);
    needed = std::max(needed, place + 1);
  }
  // Optional parameters after the last given one are cut off, and gaps before it become NULL. With
  // a required and b, c optional, f(1) keeps one argument, while f(1, c => 3) becomes 1, NULL, 3.
  ordered.resize(std::max(needed, size_t(std::count_if(routine.Params.begin(), routine.Params.end(),
                                                       [](const RoutineParam& param) { return !param.Optional; }))));
  for (size_t i = 0; i < ordered.size(); ++i) {
    if (ordered[i]) continue;
    if (!routine.Params[i].Optional) ThrowOra(6553, call.Offset, routine.Name);
    ordered[i] = std::make_unique<Expr>(Expr::NullValue, call.Offset);
    ordered[i]->Type = NoType;
  }
  call.Args = std::move(ordered);
}

// Built-in functions come before stored ones of the same name. For a built-in the number of
// arguments is checked first, because the choice of type below relies on it: DECODE reads its
// third argument without asking.
void Binder::BindCall(Expr& call, Scope& scope) {
  const FunctionRule* rule = FindFunction(call.Path);
  if (!rule) {
    Bind(call.Args, scope);
    const Routine* routine = FindRoutine(call.Path, Routine::Function);
    if (!routine) Unknown(call, scope);
    BindStored(call, *routine);
    return;
  }
  const int count = int(call.Args.size());
  if (count < rule->Least) ThrowOra(rule->What == FunctionRule::Plain ? 938 : 909, call.Offset);
  if (count > rule->Most) ThrowOra(939, call.Offset);

  // With OVER an aggregate works on a window, so it neither makes the query grouped nor needs a
  // place where aggregates are allowed.
  if (call.Over) {
    if (scope.Block) scope.Block->Windows = true;
    Bind(call.Over->PartitionBy, scope);
    Bind(call.Over->OrderBy, scope);
  } else if (rule->What == FunctionRule::Analytic) {
    ThrowOra(30484, call.Offset, "missing window specification for this function");
  } else if (rule->What == FunctionRule::Aggregate) {
    // Refuses aggregates where the clause does not admit them. A scope that sets Aggregates must
    // also have a Block, which is used here without a test.
    if (!scope.Aggregates) ThrowOra(934, call.Offset);
    scope.Block->Grouped = true;
    scope.Block->Nested |= scope.Inside;
    scope.Block->Keeps |= !call.Keep.empty();
  }
  const bool allowed = scope.Aggregates, inside = scope.Inside;
  if (rule->What == FunctionRule::Aggregate && !call.Over) {
    // One further level is allowed, and only under GROUP BY. In MAX(SUM(x)) the MAX leaves
    // Aggregates on and sets Inside; SUM then marks the block as Nested and turns Aggregates off,
    // so a third aggregate within it is refused.
    scope.Aggregates = !inside && scope.Written && !scope.Written->GroupBy.empty();
    scope.Inside = true;
  }
  Bind(call.Args, scope);
  Bind(call.WithinGroup, scope);
  Bind(call.Keep, scope);
  // The scope is shared with the neighbouring expressions: without this, the second half of SUM(a)
  // + SUM(b) would be taken for a nested aggregate.
  scope.Aggregates = allowed;
  scope.Inside = inside;

  const auto type = [&](int i) { return i < count ? call.Args[size_t(i)]->Type : NoType; };
  const auto firstTyped = [&](int from, int step) {
    for (int i = from; i < count; i += step) {
      if (type(i) != NoType) return type(i);
    }
    return NoType;
  };
  switch (rule->Result) {
    case 't':
      call.Type = DataType::Text;
      break;
    case 'n':
      call.Type = DataType::Number;
      break;
    case 'd':
      call.Type = DataType::Date;
      break;
    case 'm':
      call.Type = DataType::Memo;
      break;
    case 'b':
      call.Type = DataType::Blob;
      break;
    case '1':
      // TRUNC and ROUND follow their first argument alone, and a text there is read as a number.
      // The others take the first argument that has a type, so NVL(:b, 5) is a Number.
      call.Type = rule->Arguments[0] == '1' ? type(0) : firstTyped(0, 1);
      if (rule->Arguments[0] == '1' && IsText(call.Type)) call.Type = DataType::Number;
      // NVL(number, '-'): the code '-' is no number, so all become texts.
      for (const ExprPtr& argument : call.Args) {
        if (rule->Arguments[0] == 'c' && argument->What == Expr::TextValue && call.Type != NoType &&
            !ReadsAs(argument->Text, call.Type))
          call.Type = DataType::Text;
      }
      break;
    case '2':
      call.Type = type(1) != NoType ? type(1) : type(2);
      break;
    case 'c':
      call.Type = NoType;
      // Unlike NVL, all arguments count: a number beside a date makes the result Text.
      for (int i = 0; i < count; ++i) call.Type = CommonType(call.Type, type(i));
      break;
    default:  // DECODE: the first result decides, and NULL there makes texts of all
      // Results stand at places 2, 4, 6 and so on. An even count means a default at the end, which
      // these steps miss: in DECODE(x, 1, :b, 5) place 2 has no type, so the default at place 3
      // makes it a Number.
      call.Type = call.Args[2]->What == Expr::NullValue || call.Args[2]->What == Expr::TextValue ? DataType::Text
                                                                                                 : firstTyped(2, 2);
      if (call.Type == NoType && count % 2 == 0) call.Type = type(count - 1);
      break;
  }
}

static DbError UnknownName(const QStringList& path, int offset, const QStringList& known) {
  const QStringList near = path.isEmpty() ? QStringList() : NearestNames(path.last(), known);
  const DbError plain = OraError(904, offset, '"' + path.join("\".\"") + '"');
  // The new error is made from its text alone, so the number and the offset have to be carried
  // over by hand.
  DbError error(plain.Text + (near.isEmpty() ? "" : " (podobné: " + near.join(", ") + ')'));
  error.Ora = plain.Ora;
  error.Offset = plain.Offset;
  return error;
}

void Binder::UnknownColumn(const QString& name, int offset, const CatalogueTable& table) {
  QStringList known;
  for (const CatalogueColumn& column : table.Columns()) known.append(column.Name);
  throw UnknownName({ name }, offset, known);
}

// Collects what could have been meant, for the suggestions in the message: functions for a call,
// otherwise the columns visible from here outwards. A qualified name gets only the columns of the
// source it names, and secret columns are left out.
void Binder::Unknown(const Expr& name, Scope& scope) const {
  QStringList known;
  if (name.What == Expr::Call) {
    known = FunctionNames();
    for (const Routine* routine : AllRoutines()) known.append(routine->Name);
  } else {
    for (const Scope* at = &scope; at; at = at->Outer) {
      for (int source : at->Sources) {
        const BoundSource& bound = result_.Sources[size_t(source)];
        if (name.Path.size() > 1 && bound.Name != name.Path[name.Path.size() - 2]) continue;
        for (const CatalogueColumn& column : bound.Columns()) {
          if (!column.Secret) known.append(column.Name);
        }
      }
    }
  }
  throw UnknownName(name.Path, name.Offset, known);
}

// What the answer tells of a column: lengths and the place where its values come from.
CatalogueColumn Binder::Describe(const Expr& expr) const {
  // A name in ORDER BY that means an output has no source of its own, so the output's expression
  // is described instead.
  if (const auto stands = result_.Stands.find(&expr); stands != result_.Stands.end()) return Describe(*stands->second);
  CatalogueColumn column;
  column.Type = expr.Type;
  const auto longest = [&](size_t from, size_t step, bool last) {
    for (size_t i = from; i < expr.Args.size(); i += step)
      column.Size = std::max(column.Size, Describe(*expr.Args[i]).Size);
    if (last) column.Size = std::max(column.Size, Describe(*expr.Args.back()).Size);
  };
  if (expr.What == Expr::Name && expr.Source >= 0) {
    const BoundSource& source = result_.Sources[size_t(expr.Source)];
    const CatalogueColumn* found = source.Find(expr.Text);
    if (!found) return column;  // ROWID
    column = *found;
    if (source.Stored()) {
      // Only a stored table is entered as the origin; for other sources the copied column keeps
      // the origin it already carries.
      column.SourceTable = source.Table->Name;
      column.SourceColumn = found->Name;
    }
    // Reads the state of the source at this moment, so an outer join bound later would not be seen
    // here.
    column.NotNull &= !source.Nullable;
  } else if (expr.What == Expr::TextValue) {
    column.Size = int(expr.Text.size());
  } else if (expr.What == Expr::Cast) {
    const SqlType type = ParseType(expr.Text);
    column.Size = type.Size;
    column.Precision = type.Precision;
    column.Scale = type.Scale;
  } else if (expr.What == Expr::Case && IsText(expr.Type)) {
    longest(expr.HasOperand ? 2 : 1, 2, expr.HasElse);
  } else if (expr.What == Expr::Subquery) {
    // The query must have been bound before, or at() throws.
    column = result_.Selects.at(expr.Query.get()).Outputs.front().Column;
  } else if (expr.What == Expr::Call && IsText(expr.Type)) {
    // The result of these is taken to be as long as their first argument.
    static const QSet<QString> keepLength = { "UPPER", "LOWER",  "INITCAP", "TRIM", "LTRIM",
                                              "RTRIM", "SUBSTR", "MIN",     "MAX" };
    const QString& name = expr.Path.last();
    if (name == "NVL" || name == "COALESCE") longest(0, 1, false);
    if (name == "NVL2") longest(1, 1, false);
    // As in BindCall, an even number of arguments means that the last one is the default and
    // counts too.
    if (name == "DECODE") longest(2, 2, expr.Args.size() % 2 == 0);
    if (keepLength.contains(name)) column.Size = Describe(*expr.Args[0]).Size;
  }
  if (!IsText(column.Type)) column.Size = 0;
  return column;
}
