/*
 * Runs a parsed PL/SQL block by walking its tree of steps. RunBlock parses the whole text first;
 * RunStep then picks the method for a step, and compound steps come back to it through RunSteps.
 * EXIT, CONTINUE and RETURN travel upwards as a Flow value, PL/SQL errors as C++ exceptions.
 * Variables, cursors and exceptions live in Scopes, where guards pair Enter with Leave, so an
 * error or early return leaves no scope behind. Steps hold places in the token list, so the list
 * and the tree must outlive the run.
 */
#include "platform/sql/block_interpreter.h"

#include "platform/sql/block_evaluator.h"
#include "platform/sql/ora_errors.h"

namespace {

// All of these carry the number 6510, so handlers can tell them apart only by Name.
struct UserException : DbError {  // RAISE of a declared exception that has no number
  QString Name;
  explicit UserException(const QString& name) : DbError(OraError(6510)), Name(name) {}
};

const std::pair<const char16_t*, int> knownExceptions[] = {
  { u"NO_DATA_FOUND", 1403 },          { u"TOO_MANY_ROWS", 1422 },
  { u"DUP_VAL_ON_INDEX", 1 },          { u"ZERO_DIVIDE", 1476 },
  { u"INVALID_NUMBER", 1722 },         { u"VALUE_ERROR", 6502 },
  { u"INVALID_CURSOR", 1001 },         { u"CURSOR_ALREADY_OPEN", 6511 },
  { u"COLLECTION_IS_NULL", 6531 },     { u"SUBSCRIPT_OUTSIDE_LIMIT", 6532 },
  { u"SUBSCRIPT_BEYOND_COUNT", 6533 }, { u"CASE_NOT_FOUND", 6592 },
};

class Interpreter : BlockEvaluator {
 public:
  Interpreter(Connection& database, const TokenList& tokens, ParamList& binds)
      : BlockEvaluator(database, tokens, binds), database_(database), tokens_(tokens) {}

  void Run(const BlockStep& program) { RunStep(program); }

 private:
  // Anything but Onward stops RunSteps and climbs until GoesOn lets a loop take it. No loop takes
  // Return, so it ends the run.
  enum Flow { Onward, Exit, Continue, Return };

  // ---- statements

  SqlResult RunSql(const TokenRange& range, const TokenRange& cut = {}) {
    // Both halves fill one parameter list. For SELECT A INTO X FROM T the cut is INTO X, and the
    // database gets SELECT A FROM T.
    ParamList params;
    QString sql = Compose({ range.First, cut.IsEmpty() ? range.Last : cut.First }, params, true);
    if (!cut.IsEmpty()) sql += ' ' + Compose({ cut.Last, range.Last }, params, true);
    return database_.RunInBlock(sql, params);
  }

  void Select(const BlockStep& step) {
    const SqlResult result = RunSql(step.Value, step.Cut);
    Take(step, *result.Rows);
  }

  void Take(const BlockStep& step, const RowSet& rows) {
    // Set before the checks, so a handler for 1403 or 1422 sees this query's count. With BULK
    // COLLECT any number of rows will do, even none.
    Changed = rows.Count();
    if (step.Bulk) return AssignRows(step.More, rows, 0, rows.Count());
    if (rows.Count() == 0) ThrowOra(1403);
    if (rows.Count() > 1) ThrowOra(1422);
    AssignRow(step.More, rows, 0);
  }

  // RETURNING … INTO: the database gives the values back in the parameters that stand there.
  void Write(const BlockStep& step) {
    // INTO counts only after RETURNING, since INSERT INTO has one of its own. The range starts
    // behind the word, so the composed SQL still ends with INTO, and two targets add :OUT0_,
    // :OUT1_ to it.
    TokenRange into;
    bool isReturning = false;
    for (int i = step.Value.First; i < step.Value.Last; ++i) {
      isReturning |= tokens_[i].Is(u"RETURNING");
      if (isReturning && tokens_[i].Is(u"INTO")) into = { i + 1, step.Value.Last };
    }
    ParamList params;
    QString sql = Compose({ step.Value.First, into.IsEmpty() ? step.Value.Last : into.First }, params, true);
    QStringList names;
    for (size_t i = 0; !into.IsEmpty() && i < Split(into).size(); ++i) {
      names << "OUT" + QString::number(i) + '_';
      params.push_back({ .Name = names.last(), .Direction = ParamDirection::Out });
    }
    if (!names.isEmpty()) sql += " :" + names.join(", :");
    Changed = database_.RunInBlock(sql, params).Changed;
    // When no row was changed, the targets keep their old values.
    for (qsizetype i = 0; i < names.size() && Changed > 0; ++i) Assign(Split(into)[size_t(i)], params[names[i]].Value);
  }

  // A text with placeholders, which take the values of USING by their order; in a block equal names are one.
  SqlResult RunText(const TokenRange& text, const TokenRange& values) {
    const QString sql = Value(text).toString();
    const TokenList tokens(sql);
    const bool isBlock = tokens[0].Is(u"BEGIN") || tokens[0].Is(u"DECLARE");
    const std::vector<TokenRange> list = Split(values);
    ParamList params;
    std::vector<TokenRange> targets;
    QString numbered;
    int copied = 0;
    for (int i = 0; i < tokens.Count(); ++i) {
      if (tokens[i].What != Token::Bind) continue;
      // Outside a block :A, :A becomes :U1, :U2 and takes two values. Inside one both stay :A, and
      // the second finds the parameter of the first, so one value serves both.
      const QString name = isBlock ? tokens[i].Text.toString() : 'U' + QString::number(params.size() + 1);
      numbered += QStringView(sql).mid(copied, tokens[i].Offset - copied);
      numbered += ':' + name;
      copied = tokens[i].Finish;
      if (params.Find(name)) continue;
      // Too few values end here with 1008, values left over with 1006 below, both before the
      // statement runs.
      if (params.size() >= list.size()) ThrowOra(1008);
      TokenRange value = list[params.size()];
      // Matches OUT X and IN OUT X; the words are then skipped, so that the rest can be both read
      // as a value and assigned to.
      const bool isOut = tokens_[value.First].Is(u"OUT") || tokens_[value.First + 1].Is(u"OUT");
      while (tokens_[value.First].Is(u"IN") || tokens_[value.First].Is(u"OUT")) ++value.First;
      // Grows together with params, so one index serves both after the run; an empty range marks a
      // plain IN value.
      targets.push_back(isOut ? value : TokenRange());
      params.push_back(
          { .Name = name, .Value = Value(value), .Direction = isOut ? ParamDirection::InOut : ParamDirection::In });
    }
    if (params.size() < list.size()) ThrowOra(1006);
    numbered += QStringView(sql).mid(copied);
    const SqlResult result = database_.Run(numbered, params);
    for (size_t i = 0; i < targets.size(); ++i) {
      if (!targets[i].IsEmpty()) Assign(targets[i], params[i].Value);
    }
    return result;
  }

  void Execute(const BlockStep& step) {
    const SqlResult result = RunText(step.Value, step.Using);
    Changed = result.Changed;
    if (!step.More.IsEmpty() && result.Rows) Take(step, *result.Rows);
  }

  // ---- cursors

  BlockVariable& CursorNamed(const QString& name) {
    BlockVariable* cursor = Scopes.Find(name);
    if (!cursor || cursor->What != BlockVariable::Cursor)
      ThrowPls(tokens_, 0, "PLS-00201: identifier '" + name + "' must be declared");
    return *cursor;
  }

  // Runs a declared cursor's query with its parameters.
  std::shared_ptr<RowSet> RowsOf(const BlockVariable& cursor, const TokenRange& arguments) {
    const std::vector<TokenRange> list = Split(arguments);
    QVariantList values;
    for (size_t i = 0; i < cursor.Declared->Params.size(); ++i) {
      const TokenRange value = i < list.size() ? list[i] : cursor.Declared->Params[i].Value;
      if (value.IsEmpty()) ThrowOra(6553, -1, cursor.Declared->Name);
      values.append(Value(value));
    }
    // Entered only after the arguments are computed: in C(N) the N is the caller's, even if the
    // parameter is called N too.
    Scopes.Enter();
    const auto leave = qScopeGuard([this] { Scopes.Leave(); });
    for (qsizetype i = 0; i < values.size(); ++i) {
      const BlockDeclaration& param = cursor.Declared->Params[size_t(i)];
      Scopes.Declare(param.Name, NewVariable(param.Type)).Set(values[i]);
    }
    return RunSql(cursor.Declared->Value).Rows;
  }

  void Open(const BlockStep& step) {
    BlockVariable& cursor = CursorNamed(step.Name);
    // Rows also tells whether the cursor is open: Close resets it, and Fetch refuses to work
    // without it.
    if (cursor.Rows) ThrowOra(6511);
    cursor.Fetched = 0;
    if (step.More.IsEmpty()) {
      if (!cursor.Declared) ThrowOra(1001);
      cursor.Rows = RowsOf(cursor, step.Value);
    } else {
      // After FOR stands either a query written in the block or an expression that gives its text;
      // USING goes only to the text.
      const bool isQuery = tokens_[step.More.First].Is(u"SELECT") || tokens_[step.More.First].Is(u"WITH");
      cursor.Rows = isQuery ? RunSql(step.More).Rows : RunText(step.More, step.Using).Rows;
    }
  }

  void Fetch(const BlockStep& step) {
    BlockVariable& cursor = CursorNamed(step.Name);
    if (!cursor.Rows) ThrowOra(1001);
    const int count = cursor.Rows->Count();
    if (step.Bulk) {
      // Of 250 rows, LIMIT 100 takes 0 to 100, 100 to 200 and 200 to 250. The last fetch sets
      // Fetched to 251, and one more gets the empty range 250 to 250.
      const int to = step.Value.IsEmpty() ? count : std::min(count, cursor.Fetched + Value(step.Value).toInt());
      AssignRows(step.More, *cursor.Rows, std::min(cursor.Fetched, count), to);
      cursor.Fetched = to == count ? count + 1 : to;
      return;
    }
    // Fetched counts the rows read, and count + 1 means past the end. With two rows it goes 1, 2,
    // 3 and stays at 3; the third fetch assigns nothing.
    cursor.Fetched = std::min(cursor.Fetched + 1, count + 1);
    if (cursor.Found()) AssignRow(step.More, *cursor.Rows, cursor.Fetched - 1);
  }

  // ---- steps

  void Declare(const BlockDeclaration& declaration) {
    switch (declaration.What) {
      case BlockDeclaration::Variable: {
        BlockVariable& variable = Scopes.Declare(declaration.Name, NewVariable(declaration.Type));
        if (!declaration.Value.IsEmpty()) SetVariable(variable, declaration.Value);
        break;
      }
      case BlockDeclaration::Cursor:
        // The cursor points into the parsed tree, which must not move or change while the block
        // runs.
        Scopes.Declare(declaration.Name, { .What = BlockVariable::Cursor, .Declared = &declaration });
        break;
      case BlockDeclaration::Exception:
        Scopes.Declare(declaration.Name, { .What = BlockVariable::Exception });
        break;
      case BlockDeclaration::ExceptionNumber:
        // Errors are compared by positive numbers, so EXCEPTION_INIT(E, -20001) stores 20001.
        if (BlockVariable* exception = Scopes.Find(declaration.Name))
          exception->Ora = std::abs(Value(declaration.Value).toInt());
        break;
      case BlockDeclaration::NewType:
        break;  // the variables know that they are collections
    }
  }

  Flow Block(const BlockStep& step) {
    // The guard covers the handlers too, so they still see the block's variables, while the scopes
    // opened deeper are gone by then.
    Scopes.Enter();
    const auto leave = qScopeGuard([this] { Scopes.Leave(); });
    try {
      for (const BlockDeclaration& declaration : step.Declarations) Declare(declaration);
      return RunSteps(step.Branches[0].Steps);
    } catch (const DbError& error) {
      // Branch 0 is the body, the rest are handlers, and the first that fits wins. An error raised
      // in a handler leaves the block without trying the others.
      for (size_t i = 1; i < step.Branches.size(); ++i) {
        if (!Handles(step.Branches[i].Exceptions, error)) continue;
        // The pointer is valid only until this catch ends, so the guard must remove it before
        // that.
        Errors.push_back(&error);
        const auto back = qScopeGuard([this] { Errors.pop_back(); });
        return RunSteps(step.Branches[i].Steps);
      }
      // Passes on the same object, so a UserException keeps its type and name for the blocks
      // outside.
      throw;
    }
  }

  bool Handles(const QStringList& names, const DbError& error) {
    const auto* user = dynamic_cast<const UserException*>(&error);
    return std::any_of(names.begin(), names.end(), [&](const QString& name) {
      if (name == "OTHERS") return true;
      if (user) return user->Name == name;
      const int number = NumberOf(name);
      // Zero stands for a declared exception without a number, which is matched by name above and
      // must not fit an error here.
      return number != 0 && number == error.Ora;
    });
  }

  int NumberOf(const QString& exception) {
    // A name declared in the block hides the predefined exception of the same name.
    if (const BlockVariable* declared = Scopes.Find(exception)) return declared->Ora;
    for (const auto& [name, number] : knownExceptions) {
      if (exception == QStringView(name)) return number;
    }
    ThrowPls(tokens_, 0, "PLS-00201: identifier '" + exception + "' must be declared");
  }

  void Raise(const BlockStep& step) {
    if (step.Value.IsEmpty()) {
      if (Errors.empty())
        ThrowPls(tokens_, step.First,
                 "PLS-00367: a RAISE statement with no exception name must be inside an exception handler");
      // Repeats the error of the innermost running handler as a copy. Copying a UserException as a
      // DbError would lose its name, hence the check of the type first.
      if (const auto* user = dynamic_cast<const UserException*>(Errors.back())) throw UserException(*user);
      throw DbError(*Errors.back());
    }
    // Only the last part counts: PKG.E is looked up as E, just as the parser shortens the names
    // after WHEN.
    const QString name = tokens_[step.Value.Last - 1].Text.toString();
    if (const int number = NumberOf(name)) ThrowOra(number);
    throw UserException(name);
  }

  Flow RunSteps(const std::vector<BlockStep>& steps) {
    for (const BlockStep& step : steps) {
      if (const Flow flow = RunStep(step); flow != Onward) return flow;
    }
    return Onward;
  }

  // Whether the loop goes on after its body; `flow` is what the loop gives when it does not.
  bool GoesOn(const BlockStep& loop, Flow& flow) {
    // On EXIT OUTER an inner loop sees a label that is not its own and returns Exit; the outer
    // loop then clears the label and ends with Onward, so the steps after it run. CONTINUE OUTER
    // climbs the same way but starts the outer loop's next round. An empty label means the nearest
    // loop.
    const bool isMine = label_.isEmpty() || label_ == loop.Label;
    if (flow == Onward) return true;
    if (flow == Return || !isMine) return false;
    label_.clear();
    const bool goesOn = flow == Continue;
    flow = Onward;
    return goesOn;
  }

  Flow Loop(const BlockStep& step) {
    const BlockBranch& body = step.Branches[0];
    while (body.Condition.IsEmpty() || IsTrue(body.Condition)) {
      Flow flow = RunSteps(body.Steps);
      if (!GoesOn(step, flow)) return flow;
    }
    return Onward;
  }

  Flow ForRange(const BlockStep& step) {
    // The bounds are computed once, before the scope is entered, so the body cannot move them and
    // the new counter is not visible in them.
    const QVariant first = Value(step.Value), last = Value(step.More);
    if (first.isNull() || last.isNull()) ThrowOra(6502);
    const qint64 from = first.toLongLong(), to = last.toLongLong();
    Scopes.Enter();
    const auto leave = qScopeGuard([this] { Scopes.Leave(); });
    // Counts the distance from the start: 1..3 gives 1, 2, 3, or 3, 2, 1 with REVERSE, while 3..1
    // has the distance -2 and runs no round. Assigning to the declared counter does not touch i.
    for (qint64 i = 0; i <= to - from; ++i) {
      Scopes.Declare(step.Name, { .Type = { .Type = DataType::Number }, .Value = step.Reverse ? to - i : from + i });
      Flow flow = RunSteps(step.Branches[0].Steps);
      if (!GoesOn(step, flow)) return flow;
    }
    return Onward;
  }

  Flow ForRows(const BlockStep& step) {
    TokenRange query = step.Value;
    // Removes only parentheses around the whole query; in (SELECT …) UNION (SELECT …) the first
    // one closes too early, so they stay.
    while (tokens_[query.First].Is(u"(") && Closing(query.First) == query.Last - 1)
      query = { query.First + 1, query.Last - 1 };
    std::shared_ptr<RowSet> rows;
    if (const BlockVariable* cursor = VariableAt(query.First)) {
      if (cursor->What != BlockVariable::Cursor || !cursor->Declared) ThrowOra(1001);
      // In C(5) the tokens are C, (, 5 and ), so leaving out two in front and one behind keeps the
      // 5. The loop has rows of its own and does not open the cursor.
      rows = RowsOf(*cursor, { query.First + 2, query.Last - 1 });
    } else {
      rows = RunSql(query).Rows;
    }
    Scopes.Enter();
    const auto leave = qScopeGuard([this] { Scopes.Leave(); });
    for (int row = 0; row < rows->Count(); ++row) {
      Scopes.Declare(step.Name).SetRow(*rows, row);
      Flow flow = RunSteps(step.Branches[0].Steps);
      if (!GoesOn(step, flow)) return flow;
    }
    return Onward;
  }

  Flow Choose(const BlockStep& step) {
    const QVariant operand = step.Value.IsEmpty() ? QVariant() : Value(step.Value);
    for (const BlockBranch& branch : step.Branches) {
      // An empty condition is ELSE, which the parser puts last.
      bool fits = branch.Condition.IsEmpty();
      if (!fits && step.Value.IsEmpty()) {
        fits = IsTrue(branch.Condition);
      } else if (!fits) {
        // The database compares, so its rules for NULL hold: a NULL operand fits no WHEN, not even
        // WHEN NULL.
        ParamList params = { { .Name = "OPERAND", .Value = operand },
                             { .Name = "CASE_", .Value = Value(branch.Condition) } };
        fits = Ask("CASE WHEN :OPERAND = :CASE_ THEN 1 ELSE 0 END", params).toInt() != 0;
      }
      if (fits) return RunSteps(branch.Steps);
    }
    // Only CASE demands that a branch fits; IF just goes on.
    if (step.What == BlockStep::Case) ThrowOra(6592);
    return Onward;
  }

  Flow RunStep(const BlockStep& step) {
    switch (step.What) {
      case BlockStep::Block:
        return Block(step);
      case BlockStep::If:
      case BlockStep::Case:
        return Choose(step);
      case BlockStep::Loop:
        return Loop(step);
      case BlockStep::ForRange:
        return ForRange(step);
      case BlockStep::ForRows:
        return ForRows(step);
      case BlockStep::Exit:
      case BlockStep::Continue:
        if (!step.Value.IsEmpty() && !IsTrue(step.Value)) return Onward;
        label_ = step.Name;
        return step.What == BlockStep::Exit ? Exit : Continue;
      case BlockStep::Return:
        return Return;
      case BlockStep::Nothing:
        break;
      case BlockStep::Raise:
        Raise(step);
        break;
      case BlockStep::Assign: {
        // A lone variable that is no record gets the expression itself; records, elements and
        // fields get a value computed beforehand.
        BlockVariable* variable = step.Value.Last - step.Value.First == 1 ? VariableAt(step.Value.First) : nullptr;
        if (variable && variable->What != BlockVariable::Record) {
          SetVariable(*variable, step.More);
        } else {
          Assign(step.Value, Value(step.More));
        }
        break;
      }
      case BlockStep::Select:
        Select(step);
        break;
      case BlockStep::Write:
        Write(step);
        break;
      case BlockStep::Execute:
        Execute(step);
        break;
      case BlockStep::Open:
        Open(step);
        break;
      case BlockStep::Fetch:
        Fetch(step);
        break;
      case BlockStep::Close:
        if (!CursorNamed(step.Name).Rows) ThrowOra(1001);
        CursorNamed(step.Name).Rows.reset();
        break;
      case BlockStep::Commit:
      case BlockStep::Rollback:  // what follows belongs to a new transaction, which the caller ends
        step.What == BlockStep::Commit ? database_.Commit() : database_.Rollback();
        database_.Begin();
        break;
      case BlockStep::Call:
        Call(step.Value);
        break;
    }
    return Onward;
  }

  Connection& database_;
  const TokenList& tokens_;
  QString label_;  // the loop that EXIT or CONTINUE names
};

}  // namespace

void RunBlock(Connection& database, const QString& block, ParamList& params) {
  const TokenList tokens(block);
  // Parsing ends before the first step runs, so a syntax error changes no data.
  const BlockStep program = ParseBlock(tokens);
  Interpreter(database, tokens, params).Run(program);
}
