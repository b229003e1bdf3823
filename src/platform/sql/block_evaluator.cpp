/*
 * Works out the expressions, assignments and calls of a PL/SQL block straight from its tokens.
 * Value answers single words and stored routines itself; for the rest Compose turns the tokens
 * into SQL, replacing what the block knows by parameters, and Ask runs it as a SELECT from DUAL.
 * Results go back through Assign and SetVariable into the variables in Scopes, and through Assign
 * into the binds. A TokenRange runs from First up to but not including Last, and the helpers that
 * take a position by reference leave it behind what they have read.
 */
#include "platform/sql/block_evaluator.h"

#include "platform/sql/binder_functions.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser.h"
#include "platform/sql/stored_calls.h"

// Cuts at commas outside parentheses: A, F(B, C) gives A and F(B, C). The exchange closes a part
// at the comma and starts the next one behind it; an empty list gives no parts.
std::vector<TokenRange> BlockEvaluator::Split(const TokenRange& list) const {
  std::vector<TokenRange> parts;
  int open = 0, first = list.First;
  for (int i = list.First; i < list.Last; ++i) {
    open += tokens_[i].Is(u"(") - tokens_[i].Is(u")");
    if (open == 0 && tokens_[i].Is(u",")) parts.push_back({ std::exchange(first, i + 1), i });
  }
  if (first < list.Last) parts.push_back({ first, list.Last });
  return parts;
}

// Expects to start on an opening parenthesis; on a token that is no parenthesis the depth is 0 at
// once and that token comes back. The End token stops the walk when a parenthesis is not closed.
int BlockEvaluator::Closing(int open) const {
  for (int depth = 0;; ++open) {
    depth += tokens_[open].Is(u"(") - tokens_[open].Is(u")");
    if (depth == 0 || tokens_[open].What == Token::End) return open;
  }
}

BlockVariable* BlockEvaluator::VariableAt(int token) {
  return tokens_[token].What == Token::Name ? Scopes.Find(tokens_[token].Text.toString()) : nullptr;
}

// Whether all of it is NAME.NAME or NAME.NAME(…).
bool BlockEvaluator::IsCall(const TokenRange& range, QStringList& path, TokenRange& arguments) const {
  int i = range.First;
  path.clear();
  while (i < range.Last && tokens_[i].What == Token::Name) {
    path << tokens_[i++].Text.toString();
    if (i == range.Last || !tokens_[i].Is(u".")) break;
    ++i;
  }
  if (path.isEmpty()) return false;
  arguments = { i, i };
  if (i == range.Last) return true;
  // The parenthesis must close on the last token: F(1) + G(2) begins like a call but is none.
  if (!tokens_[i].Is(u"(") || Closing(i) != range.Last - 1) return false;
  arguments = { i + 1, range.Last - 1 };
  return true;
}

CollectionKey BlockEvaluator::KeyOf(const TokenRange& expression) {
  const QVariant key = Value(expression);
  // Text keys and numbers share one key type: 'AB' becomes { 0, AB } and 5 becomes { 5, empty }. A
  // null key is an error.
  if (key.isNull()) ThrowOra(6502);
  return key.typeId() == QMetaType::QString ? CollectionKey{ 0, key.toString() }
                                            : CollectionKey{ key.toLongLong(), {} };
}

// C%FOUND, SQL%ROWCOUNT
std::optional<BlockEvaluator::Known> BlockEvaluator::Attribute(int& at, const BlockVariable* cursor) {
  const Token& attribute = tokens_[at + 2];
  at += 3;
  // Fetched is capped by the number of rows: a count of 4 over 3 rows gives 3. A closed cursor
  // gives 0, and SQL%ROWCOUNT gives Changed.
  if (attribute.Is(u"ROWCOUNT"))
    return Known{ cursor ? std::min(cursor->Fetched, cursor->Rows ? cursor->Rows->Count() : 0) : Changed };
  if (attribute.Is(u"ISOPEN")) return Known{ int(cursor && cursor->Rows), true };
  // ISOPEN is answered above, since a closed cursor may be asked for it; FOUND and NOTFOUND need
  // an open one.
  if (cursor && !cursor->Rows) ThrowOra(1001);
  // Before the first fetch both FOUND and NOTFOUND are null.
  if (cursor && cursor->Fetched == 0) return Known{ {}, true };
  return Known{ int((cursor ? cursor->Found() : Changed > 0) == attribute.Is(u"FOUND")), true };
}

// V(1), V.COUNT, V.EXISTS(1)
std::optional<BlockEvaluator::Known> BlockEvaluator::Element(int& at, const BlockVariable& collection) {
  const auto& items = collection.Items;
  const auto keyOf = [&](auto item) {
    if (item == items.end()) return Known();
    return Known{ item->first.second.isEmpty() ? QVariant(item->first.first) : QVariant(item->first.second) };
  };
  if (tokens_[at + 1].Is(u"(")) {
    const int close = Closing(at + 1);
    const auto found = items.find(KeyOf({ at + 2, close }));
    if (found == items.end()) ThrowOra(collection.IsList ? 6533 : 1403);
    at = close + 1;
    return Known{ found->second };
  }
  if (!tokens_[at + 1].Is(u".")) return {};
  const Token& method = tokens_[at + 2];
  at += 3;
  if (method.Is(u"COUNT")) return Known{ qint64(items.size()) };
  if (method.Is(u"FIRST")) return keyOf(items.begin());
  if (method.Is(u"LAST")) return keyOf(items.empty() ? items.end() : std::prev(items.end()));
  const int close = Closing(at);
  const CollectionKey key = KeyOf({ at + 1, close });
  at = close + 1;
  if (method.Is(u"EXISTS")) return Known{ int(items.contains(key)), true };
  // The key itself need not exist: with keys 1, 5 and 9, NEXT(3) gives 5, NEXT(5) gives 9 and
  // PRIOR(3) gives 1.
  if (method.Is(u"NEXT")) return keyOf(items.upper_bound(key));
  const auto next = items.lower_bound(key);
  return keyOf(next == items.begin() ? items.end() : std::prev(next));  // PRIOR
}

// What the database cannot compute; `at` comes back behind it.
std::optional<BlockEvaluator::Known> BlockEvaluator::ValueOfBlock(int& at) {
  const Token& token = tokens_[at];
  const BlockVariable* variable = VariableAt(at);
  if (tokens_[at + 1].Is(u"%") && (variable || token.Is(u"SQL"))) return Attribute(at, variable);
  if (variable && variable->What == BlockVariable::Collection) return Element(at, *variable);
  // A boolean is handed on as a condition, so Compose writes it as a comparison and not as a bare
  // value.
  if (variable && variable->IsBoolean) return ++at, Known{ variable->Value, true };
  if (variable) return {};
  if (token.Is(u"TRUE") || token.Is(u"FALSE")) return Known{ int(tokens_[at++].Is(u"TRUE")), true };
  const DbError* error = Errors.empty() ? nullptr : Errors.back();
  // No data found, 1403, is reported as 100; other errors turn negative, 6502 into -6502. The last
  // entry of Errors counts.
  if (token.Is(u"SQLCODE")) return ++at, Known{ !error ? 0 : error->Ora == 1403 ? 100 : -error->Ora };
  if (token.Is(u"SQLERRM"))
    return ++at, Known{ error ? error->Text : QString("ORA-0000: normal, successful completion") };
  return {};
}

BlockVariable BlockEvaluator::NewVariable(const TokenRange& type) {
  BlockVariable variable;
  const bool isDerived = tokens_[type.Last - 2].Is(u"%");
  if (isDerived && tokens_[type.Last - 1].Is(u"ROWTYPE")) {
    variable.What = BlockVariable::Record;
    const QString name = tokens_.Between(type.First, type.Last - 2);
    if (Scopes.Find(name.toUpper())) return variable;  // a cursor: FETCH tells its columns
    for (const ResultColumn& column : database_.Describe("SELECT * FROM " + name))
      variable.Fields.emplace_back(column.Name, QVariant());
  } else if (const BlockVariable* like = isDerived ? VariableAt(type.First) : nullptr) {
    variable.Type = like->Type;
    variable.IsWhole = like->IsWhole;
    variable.IsBoolean = like->IsBoolean;
  } else if (isDerived) {
    // OWNER.T.C%TYPE is read from its end: three tokens before Last is C, and what stands before
    // the dot is OWNER.T.
    const QString column = tokens_[type.Last - 3].Text.toString(), table = tokens_.Between(type.First, type.Last - 4);
    const ResultColumn found = database_.Describe("SELECT " + column + " FROM " + table).at(0);
    variable.Type = {
      .Text = {}, .Type = found.Type, .Size = found.Size, .Precision = found.Precision, .Scale = found.Scale
    };
  } else {
    int at = type.First;
    variable.Type = ParseType(tokens_, at);
    // The name is saved first because Type is replaced below: BOOLEAN is kept as a number, 1 or 0,
    // and endsWith also takes PLS_INTEGER and BINARY_INTEGER.
    const QString name = variable.Type.Text;
    variable.IsBoolean = name == "BOOLEAN";
    variable.IsWhole = name.endsWith("INTEGER") || name == "INT" || name == "NATURAL" || name == "POSITIVE";
    if (variable.IsBoolean || variable.IsWhole) variable.Type = { .Type = DataType::Number };
    if (name == "XMLTYPE") variable.Type = { .Type = DataType::Memo };
    // Must come after the replacements above; a name still unknown here is taken for a collection,
    // except SYS_REFCURSOR.
    if (!variable.Type.Known)
      variable.What = name == "SYS_REFCURSOR" ? BlockVariable::Cursor : BlockVariable::Collection;
  }
  return variable;
}

// In an expression the value of a variable becomes a parameter of its own at each use. In a
// statement the variable stays in the text under its name, and params gets it once, however often
// it appears.
QString BlockEvaluator::Compose(const TokenRange& range, ParamList& params, bool isStatement) {
  const auto bind = [&](const QVariant& value) {
    const QString name = 'B' + QString::number(params.size() + 1) + '_';
    params.push_back({ .Name = name, .Value = value });
    const int type = value.typeId();  // the database must know it: a date plus 1 is no number
    // IsWhole recognises these three forms by their text, so the two have to change together.
    return type == QMetaType::QDateTime                     ? "TO_DATE(:" + name + ')'
           : type == QMetaType::QString || !value.isValid() ? ':' + name
                                                            : "TO_NUMBER(:" + name + ')';
  };
  const auto variable = [&](const QString& path, const QVariant& value) {
    if (!isStatement) return bind(value);
    const bool isDate = value.typeId() == QMetaType::QDateTime;
    if (!params.Find(path))
      params.push_back({ .Name = path, .Value = value, .Type = isDate ? DataType::Date : DataType::Text });
    return path;
  };
  QString sql;
  for (int i = range.First; i < range.Last;) {
    const Token& token = tokens_[i];
    // A word behind a dot is part of a longer name: in T.V the V is not the variable V.
    const bool isName = token.What == Token::Name && (i == range.First || !tokens_[i - 1].Is(u"."));
    if (i > range.First) sql += ' ';
    if (token.What == Token::Bind) {
      const Param* known = binds_.Find(token.Text.toString());
      sql += bind(known ? known->Value : QVariant());
      ++i;
      continue;
    }
    if (const std::optional<Known> known = isName ? ValueOfBlock(i) : std::nullopt) {
      // ValueOfBlock has already moved i. A condition is compared with 1 because SQL takes no bare
      // value in its place: TRUE becomes (TO_NUMBER(:B1_) = 1).
      sql += known->IsCondition ? "(" + bind(known->Value) + " = 1)" : bind(known->Value);
      continue;
    }
    const BlockVariable* found = isName ? VariableAt(i) : nullptr;
    const bool hasPart = tokens_[i + 1].Is(u".");
    // Followed by a dot or parenthesis the name may be a table or function, so a scalar of the
    // same name does not replace it.
    if (found && found->What == BlockVariable::Scalar && !hasPart && !tokens_[i + 1].Is(u"(")) {
      sql += variable(token.Text.toString(), found->Value);
      ++i;
    } else if (const QVariant* field = found && hasPart ? found->Field(tokens_[i + 2].Text) : nullptr) {
      sql += variable(token.Text.toString() + '.' + tokens_[i + 2].Text.toString(), *field);
      i += 3;
    } else {
      // Copied from the source text, so quotes and case stay as written; a dotted name that is no
      // record field ends up here too.
      sql += QStringView(tokens_.Sql()).mid(token.Offset, token.Finish - token.Offset);
      ++i;
    }
  }
  return sql;
}

QVariant BlockEvaluator::Ask(const QString& expression, ParamList& params) {
  return CellValue(*database_.Run("SELECT " + expression + " FROM DUAL", params).Rows, 0, 0);
}

// Whether nothing is left to compute: the expression was one value of the block.
static bool IsWhole(const QString& sql, const QString& bind) {
  return sql == ':' + bind || sql == "TO_NUMBER(:" + bind + ')' || sql == "TO_DATE(:" + bind + ')' ||
         sql == "(TO_NUMBER(:" + bind + ") = 1)";
}

QVariant BlockEvaluator::Value(const TokenRange& expression) {
  if (expression.Last - expression.First == 1) {  // most are a single word
    const Token& token = tokens_[expression.First];
    if (token.What == Token::Literal) return token.Value();
    if (token.Is(u"NULL")) return {};
    if (const BlockVariable* variable = VariableAt(expression.First))
      return variable->What == BlockVariable::Collection ? variable->ItemValues() : variable->Value;
  }
  QStringList path;
  TokenRange arguments;
  const bool isCall = IsCall(expression, path, arguments);
  if (isCall && !Scopes.Find(path[0]) && FindRoutine(path, Routine::Procedure))
    return CallProcedure(path, arguments, expression.First);
  // Inside a query a function may only read; called from here it may also write, in the block's transaction.
  const Routine* function = isCall && !Scopes.Find(path[0]) ? FindRoutine(path, Routine::Function) : nullptr;
  // A function Oracle brings itself is left to the database even if a stored one has its name.
  if (function && !FindFunction(path)) return CallFunction(*function, arguments);
  ParamList params;
  const QString sql = Compose(expression, params, false);
  // Sparing the query also keeps the value's own type: C%ROWCOUNT composes to TO_NUMBER(:B1_), and
  // the number is returned as it is.
  if (params.size() == 1 && IsWhole(sql, params[0].Name)) return params[0].Value;
  try {
    return Ask(sql, params);
  } catch (const DbError& error) {  // what is no function makes a collection
    if (!isCall || error.Ora != 904) throw;
    return Values(arguments);
  }
}

QVariantList BlockEvaluator::Values(const TokenRange& list) {
  QVariantList values;
  for (const TokenRange& part : Split(list)) values.append(Value(part));
  return values;
}

bool BlockEvaluator::IsTrue(const TokenRange& condition) {
  ParamList params;
  // SELECT cannot return a condition, so CASE turns it into 1 or 0. A null condition falls to ELSE
  // and counts as not true.
  return Ask("CASE WHEN " + Compose(condition, params, false) + " THEN 1 ELSE 0 END", params).toInt() != 0;
}

void BlockEvaluator::SetVariable(BlockVariable& variable, const TokenRange& value) {
  QStringList path;
  TokenRange arguments;
  const bool isCall = IsCall(value, path, arguments);
  if (variable.IsBoolean && !isCall && value.Last - value.First > 1) {
    ParamList params;
    const QString condition = Compose(value, params, false);
    // Unlike IsTrue this keeps null apart: with A null, A > 1 meets neither WHEN and the variable
    // becomes null. The condition stands twice in the text but uses the same named parameters.
    variable.Set(Ask("CASE WHEN " + condition + " THEN 1 WHEN NOT (" + condition + ") THEN 0 END", params));
  } else if (variable.What == BlockVariable::Collection && isCall && !Scopes.Find(path[0]) &&
             !FindRoutine(path, Routine::Procedure)) {
    variable.SetItems(Values(arguments));  // its constructor
  } else if (variable.What == BlockVariable::Collection) {
    variable.SetItems(Value(value).toList());
  } else {
    variable.Set(Value(value));
  }
}

void BlockEvaluator::Assign(const TokenRange& target, const QVariant& value) {
  const Token& token = tokens_[target.First];
  if (token.What == Token::Bind) {
    binds_[token.Text.toString()].Value = value;
    return;
  }
  BlockVariable* variable = VariableAt(target.First);
  if (!variable)
    ThrowPls(tokens_, target.First, "PLS-00201: identifier '" + token.Text.toString() + "' must be declared");
  if (target.Last - target.First == 1) {
    if (variable->What == BlockVariable::Collection) return variable->SetItems(value.toList());
    if (variable->What != BlockVariable::Scalar)
      ThrowPls(tokens_, target.First, "PLS-00382: expression is of wrong type");
    variable->Set(value);
  } else if (tokens_[target.First + 1].Is(u"(")) {
    const CollectionKey key = KeyOf({ target.First + 2, target.Last - 1 });
    // A list takes values just at places it already has, so EXTEND comes first; other collections
    // gain the element by the assignment.
    if (variable->IsList && !variable->Items.contains(key)) ThrowOra(6533);
    variable->Items[key] = value;
  } else {
    QVariant* field = variable->Field(tokens_[target.First + 2].Text);
    if (!field)
      ThrowPls(tokens_, target.First + 2,
               "PLS-00302: component '" + tokens_[target.First + 2].Text.toString() + "' must be declared");
    *field = value;
  }
}

void BlockEvaluator::AssignRow(const TokenRange& targets, const RowSet& rows, int row) {
  const std::vector<TokenRange> list = Split(targets);
  if (list.size() == 1 && list[0].Last - list[0].First == 1) {
    BlockVariable* variable = VariableAt(list[0].First);
    if (variable && variable->What == BlockVariable::Record) return variable->SetRow(rows, row);
  }
  // Two targets for three columns raise 913, three targets for two columns 947.
  if (list.size() != rows.Columns.size()) ThrowOra(list.size() < rows.Columns.size() ? 913 : 947);
  for (size_t i = 0; i < list.size(); ++i) Assign(list[i], CellValue(rows, row, int(i)));
}

void BlockEvaluator::AssignRows(const TokenRange& targets, const RowSet& rows, int first, int last) {
  const std::vector<TokenRange> list = Split(targets);
  if (list.size() != rows.Columns.size()) ThrowOra(list.size() < rows.Columns.size() ? 913 : 947);
  // Turns rows into columns: each target gets one list with its column from row first up to but
  // not including last. An empty span still assigns, with an empty list.
  for (size_t i = 0; i < list.size(); ++i) {
    QVariantList values;
    for (int row = first; row < last; ++row) values.append(CellValue(rows, row, int(i)));
    Assign(list[i], values);
  }
}

void BlockEvaluator::Call(const TokenRange& call) {
  QStringList path;
  TokenRange arguments;
  if (!IsCall(call, path, arguments))
    ThrowPls(tokens_, call.First, "PLS-00103: Encountered the symbol \"" + tokens_[call.First].Text.toString() + '"');
  // Before the routines, so that V.EXTEND changes the collection V and is not looked up as a
  // procedure of a package V.
  if (BlockVariable* variable = Scopes.Find(path[0]); variable && path.size() == 2)
    return ChangeCollection(*variable, path[1], arguments);
  if (path.last() == "RAISE_APPLICATION_ERROR") {
    const QVariantList values = Values(arguments);
    // The number is written negative and stored positive: -20001 becomes 20001, and SQLCODE turns
    // it back.
    throw OraError(-values.value(0).toInt(), -1, values.value(1).toString());
  }
  CallProcedure(path, arguments, call.First);
}

QVariant BlockEvaluator::CallProcedure(const QStringList& path, const TokenRange& arguments, int place) {
  const Routine* routine = FindRoutine(path, Routine::Procedure);
  if (!routine) ThrowPls(tokens_, place, "PLS-00201: identifier '" + path.join('.') + "' must be declared");
  // A copy, because the result parameter is taken out of it: the block does not write it, and it
  // must not shift the positions.
  std::vector<RoutineParam> declared = routine->Params;
  const auto result = std::find_if(declared.begin(), declared.end(),
                                   [](const RoutineParam& param) { return param.Direction == ParamDirection::Result; });
  const QString resultName = result == declared.end() ? QString() : result->Name;
  if (result != declared.end()) declared.erase(result);

  ParamList params;
  std::vector<std::pair<QString, TokenRange>> out;
  size_t position = 0;
  for (TokenRange argument : Split(arguments)) {
    QString name = position < declared.size() ? declared[position].Name : QString();
    if (tokens_[argument.First + 1].Is(u"=>")) {
      name = tokens_[argument.First].Text.toString();
      argument.First += 2;
    }
    ++position;
    const auto param =
        std::find_if(declared.begin(), declared.end(), [&](const RoutineParam& known) { return known.Name == name; });
    // An argument too many has an empty name and ends here, like a wrong name.
    if (param == declared.end()) ThrowOra(6553, -1, path.join('.'));
    // The target is remembered for after the call. A pure OUT parameter goes in as null, its old
    // value unread, while IN OUT is evaluated.
    if (param->Direction != ParamDirection::In) out.emplace_back(name, argument);
    params.push_back({ .Name = name, .Value = param->Direction == ParamDirection::Out ? QVariant() : Value(argument) });
  }
  try {
    database_.Call(routine->Name, params);
  } catch (const DbError&) {
    throw;
  } catch (const Error& error) {  // EXCEPTION WHEN OTHERS takes what the routine itself refuses
    throw DbError(error.Text);
  }
  for (const auto& [name, target] : out) {
    if (tokens_[target.First].What == Token::Bind || VariableAt(target.First)) Assign(target, params[name].Value);
  }
  return resultName.isEmpty() ? QVariant() : params[resultName].Value;
}

QVariant BlockEvaluator::CallFunction(const Routine& function, const TokenRange& arguments) {
  const auto typed = [](const QVariant& value, DataType type) {
    BlockVariable variable{ .Type = { .Type = type } };
    variable.Set(value);
    return variable.Value;
  };
  ParamList params;
  for (TokenRange argument : Split(arguments)) {
    // The index is capped at the end, so an argument too many meets the check below and raises
    // 6553.
    auto declared = function.Params.begin() + qsizetype(std::min(params.size(), function.Params.size()));
    if (tokens_[argument.First + 1].Is(u"=>")) {
      declared = std::ranges::find(function.Params, tokens_[argument.First].Text.toString(), &RoutineParam::Name);
      argument.First += 2;
    }
    if (declared == function.Params.end()) ThrowOra(6553, -1, function.Name);
    params.push_back({ .Name = declared->Name, .Value = typed(Value(argument), declared->Type) });
  }
  try {
    database_.Call(function.Name, params);
  } catch (const DbError&) {
    throw;
  } catch (const Error& error) {
    throw Refusal(error);
  }
  return typed(params["RESULT"].Value, function.Result);
}

void BlockEvaluator::ChangeCollection(BlockVariable& collection, const QString& method, const TokenRange& arguments) {
  auto& items = collection.Items;
  const std::vector<TokenRange> list = Split(arguments);
  if (method == "EXTEND") {
    const qint64 count = list.empty() ? 1 : Value(list[0]).toLongLong();
    const QVariant value = list.size() > 1 ? items[KeyOf(list[1])] : QVariant();
    // A new element goes behind the highest key: after 1 and 5 comes 6, and an empty collection
    // starts at 1.
    for (qint64 i = 0; i < count; ++i)
      items[{ items.empty() ? 1 : std::prev(items.end())->first.first + 1, {} }] = value;
  } else if (method == "TRIM") {
    for (qint64 i = list.empty() ? 1 : Value(list[0]).toLongLong(); i > 0 && !items.empty(); --i)
      items.erase(std::prev(items.end()));
  } else if (method == "DELETE") {
    // A key that is missing is ignored. The others keep their keys: DELETE(2) on 1, 2, 3 leaves 1
    // and 3.
    list.empty() ? items.clear() : void(items.erase(KeyOf(list[0])));
  } else {
    ThrowPls(tokens_, arguments.First, "PLS-00302: component '" + method + "' must be declared");
  }
}
