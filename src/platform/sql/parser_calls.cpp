// The parser's names, function calls with all that may follow them, and the forms that begin with a word of their
// own: CASE, CAST, DATE '…' and their like.
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser_reader.h"

// Reads names, calls and the forms with a word of their own into Expr nodes. Primary tries Keyword
// first; a null answer means that no token was used, and NameOrCall then reads the word as a name
// or a call. NameOrCall lets Arguments fill in what stands in the parentheses and AfterCall what
// may follow them, then wraps the result once for each member behind a dot. The methods share at_,
// the index of the current token, and on success leave it behind the last token they used.
ExprPtr Reader::Keyword() {
  const Token& token = Now();
  const QStringView word = token.Text;
  const int offset = token.Offset;
  const bool opens = Next().Is(u"(");
  const bool literal = Next().What == Token::Literal;
  if (word == u"NULL") {
    ++at_;
    return Make(Expr::NullValue, offset);
  }
  if (word == u"CASE") return Case();
  if (literal && (word == u"DATE" || word == u"TIMESTAMP")) {
    const QString text = Next().Value().trimmed();
    // Ten characters are a date alone and get midnight; longer text is cut to 19, which drops
    // fractions of a second. '2024-03-05' becomes 2024-03-05 00:00:00, and '2024-03-05
    // 07:08:09.123' becomes 2024-03-05 07:08:09.
    const QDateTime time =
        QDateTime::fromString(text.size() == 10 ? text + " 00:00:00" : text.left(19), "yyyy-MM-dd HH:mm:ss");
    if (!time.isValid()) ThrowOra(1861, Next().Offset);
    at_ += 2;
    return Make(Expr::DateValue, offset, time.toString("yyyy-MM-dd HH:mm:ss"));
  }
  if (literal && word == u"INTERVAL") return Interval();
  // The forms below need a parenthesis right behind the word. Without it at_ has not moved, so the
  // caller can still read the word as a name.
  if (!opens) return nullptr;
  if (word == u"EXISTS") {
    ExprPtr expr = Make(Expr::Exists, offset);
    if (!SeesSelect(2)) {
      // Fail is given no place, so at_ first moves past EXISTS and the parenthesis to the token
      // that should have begun a query.
      at_ += 2;
      Fail(928);
    }
    at_ += 2;
    expr->Query = Query();
    Expect(u")", 907);
    return expr;
  }
  if (word == u"CAST") {
    at_ += 2;
    ExprPtr expr = Make(Expr::Cast, offset);
    expr->Args.push_back(Value());
    Expect(u"AS", 905);
    // Type moves at_, so the index of its first token is kept for the error. A type such as
    // T.C%TYPE comes back with Known false and is refused here.
    const int type = at_;
    const SqlType known = Type();
    if (!known.Known) ThrowOra(902, tokens_[type].Offset);
    expr->Text = known.Text;
    Expect(u")", 907);
    return expr;
  }
  // In EXTRACT(YEAR FROM D) the four tokens up to FROM are stepped over at once. YEAR becomes a
  // text argument, so nothing later takes it for a column.
  if (word == u"EXTRACT" && Next(2).What == Token::Name && Next(3).Is(u"FROM")) {
    ExprPtr expr = Make(Expr::Call, offset);
    expr->Path = QStringList{ "EXTRACT" };
    expr->Args.push_back(Make(Expr::TextValue, Next(2).Offset, Next(2).Text.toString()));
    at_ += 4;
    expr->Args.push_back(Value());
    Expect(u")", 907);
    return expr;
  }
  if (word == u"TRIM") return Trim();
  return nullptr;
}

// Args is one flat list: the operand if HasOperand, then a pair for each WHEN, then the ELSE value
// if HasElse. CASE X WHEN 1 THEN 'a' ELSE 'b' END gives X, 1, 'a', 'b', so both flags are needed
// to tell the parts from each other.
ExprPtr Reader::Case() {
  const Nesting level(*this);
  ExprPtr expr = Make(Expr::Case, Now().Offset);
  ++at_;
  expr->HasOperand = !Sees(u"WHEN");
  if (expr->HasOperand) expr->Args.push_back(Value());
  // The loop below would also accept no branch at all, so the first WHEN is demanded here.
  if (!Sees(u"WHEN")) Fail(905);
  while (Takes(u"WHEN")) {
    expr->Args.push_back(expr->HasOperand ? Value() : Condition());
    Expect(u"THEN", 905);
    expr->Args.push_back(Value());
  }
  expr->HasElse = Takes(u"ELSE");
  if (expr->HasElse) expr->Args.push_back(Value());
  Expect(u"END", 905);
  return expr;
}

// INTERVAL '3' DAY, INTERVAL '1 12:30:00' DAY(2) TO SECOND(0)
ExprPtr Reader::Interval() {
  static const QStringList units = { "YEAR", "MONTH", "DAY", "HOUR", "MINUTE", "SECOND" };
  ExprPtr expr = Make(Expr::IntervalValue, Now().Offset, Next().Value());
  at_ += 2;
  // Path receives one unit or two, and a second TO is left unread because the size is then 2.
  // DAY(2) TO SECOND(0) gives DAY and SECOND; the precisions are read and dropped.
  do {
    if (Now().What != Token::Name || !units.contains(Now().Text.toString())) Fail(30089);
    expr->Path << Now().Text.toString();
    ++at_;
    if (Takes(u"(")) {
      Integer();
      if (Takes(u",")) Integer();
      Expect(u")", 907);
    }
  } while (expr->Path.size() == 1 && Takes(u"TO"));
  return expr;
}

// Rewrites the SQL form into a plain call with the text first and the characters second:
// TRIM(LEADING '0' FROM X) becomes LTRIM(X, '0'), and TRIM('0' FROM X) becomes TRIM(X, '0').
ExprPtr Reader::Trim() {
  ExprPtr expr = Make(Expr::Call, Now().Offset);
  at_ += 2;
  QString name = "TRIM";
  const bool side = Sees(u"LEADING") || Sees(u"TRAILING") || Sees(u"BOTH");
  if (side) {
    name = Sees(u"LEADING") ? "LTRIM" : Sees(u"TRAILING") ? "RTRIM" : "TRIM";
    ++at_;
  }
  expr->Path = QStringList{ name };
  // TRIM(LEADING FROM X) names no characters; `first` stays null and the call has X as its one
  // argument.
  ExprPtr first = side && Sees(u"FROM") ? nullptr : Value();
  if (Takes(u"FROM")) {
    expr->Args.push_back(Value());
  } else if (side) {
    Fail(905);
  }
  if (first) expr->Args.push_back(std::move(first));
  Expect(u")", 907);
  return expr;
}

ExprPtr Reader::NameOrCall() {
  ExprPtr expr = Make(Expr::Name, Now().Offset);
  expr->Path = PathOr(936);
  // The mark is matched as one token, so the test for an opening parenthesis below does not take
  // it for a call.
  if (Takes(u"(+)")) {
    expr->OuterMark = true;
    return expr;
  }
  if (Sees(u"%") && Next().What == Token::Name) {
    expr->What = Expr::Attribute;
    expr->Text = Next().Text.toString();
    at_ += 2;
    return expr;
  }
  if (!Sees(u"(")) return expr;
  const Nesting level(*this);
  expr->What = Expr::Call;
  Arguments(*expr);
  AfterCall(*expr);
  // Each member takes what was read so far as its first argument, and its own arguments follow:
  // F(1).G(2) is a Member G with F(1) and 2. The tree grows a level each time, hence the limit.
  for (int length = 0; Sees(u".") && (Next().What == Token::Name || Next().What == Token::QuotedName); ++length) {
    if (length > 100) ThrowOra(3001, Now().Offset, "expression is too long");
    ++at_;
    ExprPtr member = Make(Expr::Member, expr->Offset, Now().Text.toString());
    ++at_;
    member->Args.push_back(std::move(expr));
    if (Sees(u"(")) Arguments(*member);
    expr = std::move(member);
  }
  return expr;
}

// Starts on the opening parenthesis and ends behind the closing one. It appends to Args, so the
// object that a member already holds stays in front.
void Reader::Arguments(Expr& call) {
  ++at_;
  if (Takes(u")")) return;
  if (Sees(u"*") && Next().Is(u")")) {
    call.Args.push_back(Make(Expr::Star, Now().Offset));
    at_ += 2;
    return;
  }
  call.Distinct = Takes(u"DISTINCT") || Takes(u"UNIQUE");
  if (!call.Distinct) Takes(u"ALL");
  do {
    if ((Now().What == Token::Name || Now().What == Token::QuotedName) && Next().Is(u"=>")) {
      ExprPtr named = Make(Expr::NamedArgument, Now().Offset, Now().Text.toString());
      at_ += 2;
      named->Args.push_back(Value());
      call.Args.push_back(std::move(named));
    } else {
      call.Args.push_back(Value());
    }
  } while (Takes(u","));
  if (TakesAll({ u"IGNORE", u"NULLS" })) call.IgnoreNulls = true;
  TakesAll({ u"RESPECT", u"NULLS" });
  if (TakesAll({ u"ON", u"OVERFLOW" })) {  // LISTAGG has no limit here
    if (!Takes(u"ERROR")) {
      Expect(u"TRUNCATE", 905);
      if (Now().What == Token::Literal) ++at_;
      if (Takes(u"WITH") || Takes(u"WITHOUT")) Expect(u"COUNT", 905);
    }
  }
  // An order inside the parentheses goes to the same field as WITHIN GROUP, so LISTAGG(X, ','
  // ORDER BY Y) reads like LISTAGG(X, ',') WITHIN GROUP (ORDER BY Y).
  if (TakesAll({ u"ORDER", u"BY" })) call.WithinGroup = SortKeys();
  Expect(u")", 907);
}

void Reader::AfterCall(Expr& call) {
  if (TakesAll({ u"WITHIN", u"GROUP" })) {
    Expect(u"(", 906);
    Expect(u"ORDER", 30491);
    Expect(u"BY", 924);
    call.WithinGroup = SortKeys();
    Expect(u")", 907);
  }
  if (TakesAll({ u"KEEP", u"(" })) {
    Expect(u"DENSE_RANK", 905);
    // LAST is noted before it is taken, since Takes moves on.
    call.KeepLast = Sees(u"LAST");
    if (!Takes(u"LAST")) Expect(u"FIRST", 905);
    Expect(u"ORDER", 905);
    Expect(u"BY", 924);
    call.Keep = SortKeys();
    Expect(u")", 907);
  }
  if (TakesAll({ u"IGNORE", u"NULLS" })) call.IgnoreNulls = true;
  TakesAll({ u"RESPECT", u"NULLS" });
  if (TakesAll({ u"OVER", u"(" })) call.Over = Over();
}

// AfterCall has taken OVER and its parenthesis already; this reads through the closing one. OVER
// () gives a window without keys and with an empty Frame.
std::unique_ptr<WindowClause> Reader::Over() {
  auto window = std::make_unique<WindowClause>();
  if (Takes(u"PARTITION")) {
    Expect(u"BY", 924);
    window->PartitionBy = Values(936);
  }
  if (Takes(u"ORDER")) {
    Expect(u"BY", 924);
    window->OrderBy = SortKeys();
  }
  if (Sees(u"ROWS") || Sees(u"RANGE") || Sees(u"GROUPS")) {
    QStringList words = { Now().Text.toString() };
    ++at_;
    // Reads one limit of the frame and adds it to `words`, which become Frame with single spaces
    // between them. An offset must be a number token; an expression fails with 905.
    const auto bound = [&] {
      if (TakesAll({ u"CURRENT", u"ROW" })) {
        words << "CURRENT ROW";
        return;
      }
      if (!Sees(u"UNBOUNDED") && Now().What != Token::Number) Fail(905);
      words << Now().Text.toString();
      ++at_;
      if (!Sees(u"PRECEDING") && !Sees(u"FOLLOWING")) Fail(905);
      words << Now().Text.toString();
      ++at_;
    };
    if (Takes(u"BETWEEN")) {
      words << "BETWEEN";
      bound();
      Expect(u"AND", 905);
      words << "AND";
    }
    // The second limit after BETWEEN, or the single one without it.
    bound();
    window->Frame = words.join(' ');
  }
  Expect(u")", 907);
  return window;
}
