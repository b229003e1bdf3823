/*
 * Parses the tokens of a PL/SQL block into a tree of steps by recursive descent. Only the
 * structure is checked here: expressions, types and SQL stay as ranges of token places, with the
 * end excluded, and are worked out when the block runs. The parsing methods share the position
 * at_; each starts at its first word and leaves at_ behind what it has read. Whole reads the outer
 * block, Steps and Step call each other for nested statements, and the first mistake ends the
 * parse with an exception.
 */
#include "platform/sql/block_program.h"

#include "platform/sql/ora_errors.h"

void ThrowPls(const TokenList& tokens, int token, const QString& text) {
  const int offset = tokens[token].Offset;
  const QString before = tokens.Sql().left(offset);
  ThrowOra(6550, offset,
           QString("line %1, column %2:\n%3")
               .arg(before.count('\n') + 1)
               .arg(before.size() - before.lastIndexOf('\n'))
               .arg(text));
}

namespace {

using Words = std::initializer_list<const char16_t*>;

class BlockParser {
 public:
  explicit BlockParser(const TokenList& tokens) : tokens_(tokens) {}

  BlockStep Whole() {
    BlockStep block = Block();
    // One slash may follow the block, as in scripts; anything else is an error.
    if (At().Is(u"/")) ++at_;
    if (At().What != Token::End) Unexpected();
    return block;
  }

 private:
  const Token& At(int ahead = 0) const { return tokens_[at_ + ahead]; }

  [[noreturn]] void Unexpected() const {
    const Token& token = At();
    const QString symbol =
        token.What == Token::End ? "end-of-file" : tokens_.Sql().mid(token.Offset, token.Finish - token.Offset);
    ThrowPls(tokens_, at_, "PLS-00103: Encountered the symbol \"" + symbol + '"');
  }

  bool Take(const char16_t* word) {
    if (!At().Is(word)) return false;
    ++at_;
    return true;
  }
  void Need(const char16_t* word) {
    if (!Take(word)) Unexpected();
  }
  QString TakeName() {
    if (At().What != Token::Name && At().What != Token::QuotedName) Unexpected();
    return tokens_[at_++].Text.toString();
  }

  // Up to one of the words outside parentheses and CASE expressions; the word itself is not taken.
  TokenRange Until(Words ends) {
    // The end words are tested before the counting, so a closing parenthesis can be an end itself:
    // from 1 + F(2)) the inner pair is passed and the last one stops the range. In IF CASE WHEN A
    // THEN 1 END = 1 THEN the first THEN is passed too, because the CASE is still open. A
    // semicolon that is not an end is an error even inside parentheses.
    const int first = at_;
    for (int open = 0, cases = 0;; ++at_) {
      const Token& token = At();
      if (token.What == Token::End) Unexpected();
      if (open == 0 && cases == 0 &&
          std::any_of(ends.begin(), ends.end(), [&](const char16_t* word) { return token.Is(word); }))
        break;
      open += token.Is(u"(") - token.Is(u")");
      cases += token.Is(u"CASE") - token.Is(u"END");
      if (open < 0 || cases < 0 || token.Is(u";")) Unexpected();
    }
    return { first, at_ };
  }
  // For parts that must not be empty. Thanks to this an empty range later means that the part was
  // left out.
  TokenRange Some(Words ends) {
    const TokenRange range = Until(ends);
    if (range.IsEmpty()) Unexpected();
    return range;
  }

  BlockStep Block() {
    BlockStep block = Begin(BlockStep::Block);
    if (Take(u"DECLARE")) {
      while (!At().Is(u"BEGIN")) block.Declarations.push_back(Declaration());
    }
    Need(u"BEGIN");
    // The body must be branch 0 and the handlers must follow it, since the interpreter tells them
    // apart by place.
    block.Branches.push_back({ {}, {}, Steps({ u"END", u"EXCEPTION" }) });
    if (Take(u"EXCEPTION")) {
      while (Take(u"WHEN")) {
        BlockBranch handler;
        do {
          // Of a qualified name only the last part is kept.
          QString name = TakeName();
          while (Take(u".")) name = TakeName();
          handler.Exceptions << name;
        } while (Take(u"OR"));
        Need(u"THEN");
        handler.Steps = Steps({ u"END", u"WHEN" });
        block.Branches.push_back(std::move(handler));
      }
    }
    Need(u"END");
    if (At().What == Token::Name) ++at_;
    Need(u";");
    return block;
  }

  BlockDeclaration Declaration() {
    BlockDeclaration declaration;
    if (Take(u"CURSOR")) {
      declaration.What = BlockDeclaration::Cursor;
      declaration.Name = TakeName();
      if (Take(u"(")) {
        do {
          BlockDeclaration param{ .Name = TakeName() };
          Take(u"IN");
          // Commas inside parentheses do not end the type, so NUMBER(10, 2) stays whole.
          param.Type = Some({ u",", u")", u":=", u"DEFAULT" });
          if (Take(u":=") || Take(u"DEFAULT")) param.Value = Some({ u",", u")" });
          declaration.Params.push_back(param);
        } while (Take(u","));
        Need(u")");
      }
      Need(u"IS");
      declaration.Value = Some({ u";" });
    } else if (Take(u"TYPE") || Take(u"SUBTYPE")) {
      declaration.What = BlockDeclaration::NewType;
      declaration.Name = TakeName();
      declaration.Type = Some({ u";" });
    } else if (Take(u"PRAGMA")) {
      declaration.What = BlockDeclaration::ExceptionNumber;
      const bool isNumber = At().Is(u"EXCEPTION_INIT");
      ++at_;
      if (isNumber) {
        Need(u"(");
        declaration.Name = TakeName();
        Need(u",");
        declaration.Value = Some({ u")" });
        Need(u")");
      } else {
        Until({ u";" });
      }
    } else {
      declaration.Name = TakeName();
      Take(u"CONSTANT");
      if (Take(u"EXCEPTION")) declaration.What = BlockDeclaration::Exception;
      // May be empty, since nothing follows the word EXCEPTION.
      declaration.Type = Until({ u";", u":=", u"DEFAULT" });
      if (Take(u":=") || Take(u"DEFAULT")) declaration.Value = Some({ u";" });
    }
    Need(u";");
    return declaration;
  }

  std::vector<BlockStep> Steps(Words ends) {
    std::vector<BlockStep> steps;
    // The end word is left for the caller. If the text runs out, Step throws at the end token, so
    // the loop cannot run on.
    while (std::none_of(ends.begin(), ends.end(), [&](const char16_t* word) { return At().Is(word); }))
      steps.push_back(Step());
    if (steps.empty()) Unexpected();
    return steps;
  }

  // Must be called before any word of the step is taken, because First is the place that errors
  // point to.
  BlockStep Begin(BlockStep::Kind kind) const {
    BlockStep step;
    step.What = kind;
    step.First = at_;
    return step;
  }

  BlockStep Step() {
    constexpr int kDeepest = 200;  // the limit keeps hostile text from using up the stack
    // Each step inside another adds a level, and so does a label; the guard gives it back on
    // errors too.
    if (++depth_ > kDeepest) ThrowPls(tokens_, at_, "PLS-00123: program too large (nested too deeply)");
    const auto leave = qScopeGuard([this] { --depth_; });
    if (Take(u"<<")) {
      const QString label = TakeName();
      Need(u">>");
      BlockStep step = Step();
      step.Label = label;
      return step;
    }
    if (At().Is(u"DECLARE") || At().Is(u"BEGIN")) return Block();
    if (At().Is(u"IF")) return If();
    if (At().Is(u"CASE")) return Case();
    if (At().Is(u"LOOP") || At().Is(u"WHILE")) return Loop();
    if (At().Is(u"FOR")) return For();
    // Simple statements leave their semicolon to this method, while the compound ones above take
    // their own after END.
    BlockStep step = Simple();
    Need(u";");
    return step;
  }

  BlockStep If() {
    BlockStep step = Begin(BlockStep::If);
    do {
      ++at_;  // IF or ELSIF
      const TokenRange condition = Some({ u"THEN" });
      Need(u"THEN");
      step.Branches.push_back({ condition, {}, Steps({ u"ELSIF", u"ELSE", u"END" }) });
    } while (At().Is(u"ELSIF"));
    // ELSE is a branch with an empty condition. Conditions after IF and ELSIF cannot be empty, so
    // the two are never confused.
    if (Take(u"ELSE")) step.Branches.push_back({ {}, {}, Steps({ u"END" }) });
    Need(u"END");
    Need(u"IF");
    Need(u";");
    return step;
  }

  BlockStep Case() {
    BlockStep step = Begin(BlockStep::Case);
    // CASE must be taken first, or Until would count it as an open expression and run past WHEN.
    // An empty Value then means that each WHEN holds a condition of its own; in CASE N WHEN 1 it
    // is N.
    ++at_;
    step.Value = Until({ u"WHEN" });
    while (Take(u"WHEN")) {
      const TokenRange condition = Some({ u"THEN" });
      Need(u"THEN");
      step.Branches.push_back({ condition, {}, Steps({ u"WHEN", u"ELSE", u"END" }) });
    }
    if (Take(u"ELSE")) step.Branches.push_back({ {}, {}, Steps({ u"END" }) });
    Need(u"END");
    Need(u"CASE");
    Need(u";");
    return step;
  }

  void LoopBody(BlockStep& step, const TokenRange& condition = {}) {
    Need(u"LOOP");
    step.Branches.push_back({ condition, {}, Steps({ u"END" }) });
    Need(u"END");
    Need(u"LOOP");
    if (At().What == Token::Name) ++at_;
    Need(u";");
  }

  BlockStep Loop() {
    BlockStep step = Begin(BlockStep::Loop);
    // WHILE gives the loop a condition; a bare LOOP gets an empty one and runs until its body
    // leaves it.
    LoopBody(step, Take(u"WHILE") ? Some({ u"LOOP" }) : TokenRange());
    return step;
  }

  BlockStep For() {
    BlockStep step = Begin(BlockStep::ForRows);
    ++at_;
    step.Name = TakeName();
    Need(u"IN");
    step.Reverse = Take(u"REVERSE");
    // The two dots decide the kind: 1..10 gives Value 1 and More 10. Without them Value is a
    // query, still in its parentheses, or a cursor.
    step.Value = Some({ u"..", u"LOOP" });
    if (Take(u"..")) {
      step.What = BlockStep::ForRange;
      step.More = Some({ u"LOOP" });
    }
    LoopBody(step);
    return step;
  }

  BlockStep Simple() {
    BlockStep step = Begin(BlockStep::Nothing);
    const Token& word = At();
    if (word.Is(u"NULL")) {
      ++at_;
    } else if (word.Is(u"EXIT") || word.Is(u"CONTINUE")) {
      step.What = word.Is(u"EXIT") ? BlockStep::Exit : BlockStep::Continue;
      ++at_;
      if (!At().Is(u"WHEN") && !At().Is(u";")) step.Name = TakeName();
      if (Take(u"WHEN")) step.Value = Some({ u";" });
    } else if (word.Is(u"RETURN") || word.Is(u"RAISE")) {
      step.What = word.Is(u"RETURN") ? BlockStep::Return : BlockStep::Raise;
      ++at_;
      // Empty after a bare RAISE, which then repeats the current error.
      step.Value = Until({ u";" });
    } else if (word.Is(u"SELECT") || word.Is(u"WITH")) {
      Select(step);
    } else if (word.Is(u"INSERT") || word.Is(u"UPDATE") || word.Is(u"DELETE") || word.Is(u"LOCK") || word.Is(u"SET")) {
      step.What = BlockStep::Write;
      // RETURNING … INTO stays in the range; the interpreter separates it when the statement runs.
      step.Value = Until({ u";" });
    } else if (word.Is(u"EXECUTE") && At(1).Is(u"IMMEDIATE")) {
      at_ += 2;
      step.What = BlockStep::Execute;
      step.Value = Some({ u"INTO", u"USING", u"BULK", u"RETURNING", u";" });
      Targets(step);
      if (Take(u"USING")) step.Using = Some({ u";", u"RETURNING" });
      if (Take(u"RETURNING")) Targets(step);
    } else if (word.Is(u"OPEN")) {
      Open(step);
    } else if (word.Is(u"FETCH")) {
      ++at_;
      step.What = BlockStep::Fetch;
      step.Name = CursorName();
      Targets(step);
      if (Take(u"LIMIT")) step.Value = Some({ u";" });
    } else if (word.Is(u"CLOSE")) {
      ++at_;
      step.What = BlockStep::Close;
      step.Name = CursorName();
    } else if ((word.Is(u"COMMIT") || word.Is(u"ROLLBACK")) && !At(1).Is(u"TO")) {
      step.What = word.Is(u"COMMIT") ? BlockStep::Commit : BlockStep::Rollback;
      ++at_;
      Take(u"WORK");
    } else {
      // Only the word behind the first part tells the two apart: A(1) := 5 is an assignment with
      // the target A(1), while P(1); is a call.
      step.Value = Some({ u":=", u";" });
      step.What = Take(u":=") ? BlockStep::Assign : BlockStep::Call;
      if (step.What == BlockStep::Assign) step.More = Some({ u";" });
    }
    return step;
  }

  // A bind keeps its colon, so :C and C remain two different names.
  QString CursorName() { return At().What == Token::Bind ? ':' + tokens_[at_++].Text.toString() : TakeName(); }

  void Targets(BlockStep& step) {
    if (Take(u"BULK")) {
      Need(u"COLLECT");
      step.Bulk = true;
    }
    // Without INTO nothing is taken and More stays empty, which lets callers use this for an
    // optional part.
    if (Take(u"INTO")) step.More = Some({ u"USING", u"FROM", u"LIMIT", u";" });
  }

  void Select(BlockStep& step) {
    step.What = BlockStep::Select;
    // Value covers the whole statement and Cut the part to leave out, with BULK COLLECT if
    // present. SELECT A INTO X FROM T has the places 0 to 5, so Value is 0 to 6, Cut 2 to 4 and
    // More 3 to 4.
    step.Value = { at_, 0 };
    Some({ u"INTO", u"BULK", u";" });
    step.Cut.First = at_;
    Targets(step);
    step.Cut.Last = at_;
    if (step.More.IsEmpty()) Unexpected();  // the answer must go somewhere
    Until({ u";" });
    step.Value.Last = at_;
  }

  void Open(BlockStep& step) {
    ++at_;
    step.What = BlockStep::Open;
    step.Name = CursorName();
    if (Take(u"(")) {
      // Until and not Some, because the parentheses may be empty.
      step.Value = Until({ u")" });
      Need(u")");
    }
    if (!Take(u"FOR")) return;
    step.More = Some({ u"USING", u";" });
    if (Take(u"USING")) step.Using = Some({ u";" });
  }

  const TokenList& tokens_;
  int at_ = 0, depth_ = 0;
};

}  // namespace

// The ranges are places in this very list, so the result can be read only together with the same
// tokens.
BlockStep ParseBlock(const TokenList& tokens) { return BlockParser(tokens).Whole(); }
