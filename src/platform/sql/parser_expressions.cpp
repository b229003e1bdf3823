// The parser's expressions and conditions, from OR down to literals and parentheses.
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser_reader.h"

// Reads expressions and conditions by recursive descent, a method for each strength of binding:
// Or, And, Not, Predicate, Sum, Product, Signed, Primary. Each reads its operands through the next
// stronger one, and Primary returns to the top for what stands in parentheses. Value and Condition
// are the entries that insist on a value or a comparison, while Anything sets loose_ and so turns
// these checks off. All of them move the shared at_, and a method that finds no operator of its
// own hands its operand up unchanged.
static ExprPtr MakeBinary(const QString& sign, ExprPtr left, ExprPtr right) {
  ExprPtr expr = Make(Expr::Binary, left->Offset, sign);
  expr->Args.reserve(2);
  expr->Args.push_back(std::move(left));
  expr->Args.push_back(std::move(right));
  return expr;
}

// Joins operands of an operator that may be grouped at will. Long chains become a low tree: conditions with
// thousands of members occur, and everything behind walks the tree by recursion.
static ExprPtr Chain(const QString& sign, std::vector<ExprPtr>& parts, size_t first, size_t last) {
  if (last - first == 1) return std::move(parts[first]);
  // The range ends before `last` and must hold at least one part. Up to 8 parts lean left, and
  // longer ranges are halved: 1000 parts take 7 halvings and then up to 7 levels, 14 in place of
  // 999.
  const size_t middle = last - first <= 8 ? last - 1 : (first + last) / 2;
  ExprPtr left = Chain(sign, parts, first, middle);
  return MakeBinary(sign, std::move(left), Chain(sign, parts, middle, last));
}

// Looks at the top node alone. REGEXP_LIKE is a call, yet it stands where a comparison may.
static bool IsCondition(const Expr& expr) {
  static const QStringList comparing = { "=", "<>", "<", ">", "<=", ">=", "AND", "OR" };
  switch (expr.What) {
    case Expr::In:
    case Expr::Between:
    case Expr::Like:
    case Expr::IsNull:
    case Expr::Exists:
      return true;
    case Expr::Unary:
      return expr.Text == u"NOT";
    case Expr::Binary:
      return comparing.contains(expr.Text);
    case Expr::Call:
      return expr.Path.last() == u"REGEXP_LIKE";
    default:
      return false;
  }
}

// loose_ stays set for what this reader reads afterwards, so inner values and conditions are not
// checked either.
ExprPtr Reader::Anything() {
  loose_ = true;
  return Or();
}

ExprPtr Reader::Value() {
  if (loose_) return Or();
  const int start = at_;
  ExprPtr value = Sum();
  // Sum itself stops before a comparison sign, but Parentheses reads with Or, so (A = 1) arrives
  // here as a condition. at_ goes back to let the error name the place where the value began. A
  // call is let through, for REGEXP_LIKE has the form of a value.
  if (IsCondition(*value) && value->What != Expr::Call) {  // a comparison in parentheses
    at_ = start;
    Fail(907);
  }
  return value;
}

ExprPtr Reader::Condition() {
  ExprPtr condition = Or();
  MustCompare(*condition);
  return condition;
}

void Reader::MustCompare(const Expr& expr) const {
  if (!loose_ && !IsCondition(expr)) Fail(920);
}

ExprPtr Reader::Or() {
  ExprPtr first = And();
  // A lone operand goes up unchecked, so a plain value can pass through here and through And.
  // Operands must be comparisons only once the operator is really there.
  if (!Sees(u"OR")) return first;
  MustCompare(*first);
  std::vector<ExprPtr> parts;
  parts.push_back(std::move(first));
  while (Takes(u"OR")) {
    parts.push_back(And());
    MustCompare(*parts.back());
  }
  return Chain("OR", parts, 0, parts.size());
}

ExprPtr Reader::And() {
  ExprPtr first = Not();
  if (!Sees(u"AND")) return first;
  MustCompare(*first);
  std::vector<ExprPtr> parts;
  parts.push_back(std::move(first));
  while (Takes(u"AND")) {
    parts.push_back(Not());
    MustCompare(*parts.back());
  }
  return Chain("AND", parts, 0, parts.size());
}

ExprPtr Reader::Not() {
  if (!Sees(u"NOT")) return Predicate();
  const Nesting level(*this);
  const int offset = Now().Offset;
  ++at_;
  ExprPtr inner = Not();
  MustCompare(*inner);
  // NOT EXISTS is kept as a flag of the node instead of a Unary above it. Flipping the flag also
  // makes NOT NOT EXISTS right.
  if (inner->What == Expr::Exists) {
    inner->Negated = !inner->Negated;
    return inner;
  }
  ExprPtr expr = Make(Expr::Unary, offset, "NOT");
  expr->Args.push_back(std::move(inner));
  return expr;
}

ExprPtr Reader::Predicate() {
  ExprPtr left = Sum();
  const Token& token = Now();
  if (token.What == Token::Symbol) {
    QString sign = token.Text.toString();
    static const QStringList signs = { "=", "<>", "<", ">", "<=", ">=" };
    if (!signs.contains(sign)) return left;
    ++at_;
    if ((sign == u"<" || sign == u">") && Takes(u"=")) sign += '=';  // also written apart
    if (sign == u"<" && Takes(u">")) sign = "<>";
    return MakeBinary(sign, std::move(left), RightSide());
  }
  if (token.What != Token::Name) return left;
  const int offset = left->Offset;
  // Moves `left` into the new node, so it may run once at most, and the return of `left` at the
  // end holds only where it has not run. The offset was copied beforehand for the same reason.
  const auto made = [&](Expr::Kind what) {
    ExprPtr expr = Make(what, offset);
    expr->Args.push_back(std::move(left));
    return expr;
  };
  if (Takes(u"IS")) {
    ExprPtr expr = made(Expr::IsNull);
    expr->Negated = Takes(u"NOT");
    Expect(u"NULL", 908);
    return expr;
  }
  // NOT is taken only together with the word it negates; otherwise it stays unread.
  const bool negated = Sees(u"NOT") && (Next().Is(u"IN") || Next().Is(u"LIKE") || Next().Is(u"BETWEEN"));
  if (negated) ++at_;
  if (Takes(u"IN")) {
    ExprPtr expr = made(Expr::In);
    expr->Negated = negated;
    // The tested value is the first argument. X IN (1, 2) gives X, 1, 2; a query goes to Query
    // instead, and X IN 5 may do without parentheses.
    if (!Sees(u"(")) {
      expr->Args.push_back(Sum());
    } else if (SeesSelect(1)) {
      ++at_;
      expr->Query = Query();
      Expect(u")", 907);
    } else {
      ++at_;
      for (ExprPtr& value : Values(936)) expr->Args.push_back(std::move(value));
      Expect(u")", 907);
    }
    return expr;
  }
  if (Takes(u"BETWEEN")) {
    ExprPtr expr = made(Expr::Between);
    expr->Negated = negated;
    // Sum stops before AND. In A BETWEEN 1 AND 5 AND B = 2 the first AND therefore joins the
    // limits and the second is left for the method And.
    expr->Args.push_back(Sum());
    Expect(u"AND", 905);
    expr->Args.push_back(Sum());
    return expr;
  }
  if (Takes(u"LIKE")) {
    ExprPtr expr = made(Expr::Like);
    expr->Negated = negated;
    expr->Args.push_back(Sum());
    // Three arguments instead of two mean that an escape character was given.
    if (Takes(u"ESCAPE")) expr->Args.push_back(Sum());
    return expr;
  }
  return left;
}

ExprPtr Reader::RightSide() {
  const bool all = Sees(u"ALL");
  // Without a parenthesis behind it the word is an ordinary operand. SOME is stored as ANY, so
  // later code has two cases to tell apart.
  if (!(all || Sees(u"ANY") || Sees(u"SOME")) || !Next().Is(u"(")) return Sum();
  ExprPtr expr = Make(Expr::Quantified, Now().Offset, all ? "ALL" : "ANY");
  ++at_;
  const bool select = SeesSelect(1);
  ++at_;
  if (select) {
    expr->Query = Query();
  } else {
    expr->Args = Values(936);
  }
  Expect(u")", 907);
  return expr;
}

ExprPtr Reader::Sum() {
  ExprPtr left = Product();
  for (int length = 0;; ++length) {
    if (Sees(u"||")) {
      // A whole run of || is collected and joined as a low tree. It binds like + and -, from left
      // to right, so 'A' || 1 + 2 is ('A' || 1) + 2.
      std::vector<ExprPtr> parts;
      parts.push_back(std::move(left));
      while (Takes(u"||")) parts.push_back(Product());
      left = Chain("||", parts, 0, parts.size());
    } else if (Sees(u"+") || Sees(u"-")) {
      // These signs cannot be regrouped: 10 - 3 - 2 is 5, but 10 - (3 - 2) is 9. Each one makes
      // the tree a level deeper, so the length is limited instead.
      if (length > 500) ThrowOra(3001, Now().Offset, "expression is too long");
      const QString sign = Now().Text.toString();
      ++at_;
      left = MakeBinary(sign, std::move(left), Product());
    } else {
      return left;
    }
  }
}

ExprPtr Reader::Product() {
  ExprPtr left = Signed();
  for (int length = 0; Sees(u"*") || Sees(u"/"); ++length) {
    if (length > 500) ThrowOra(3001, Now().Offset, "expression is too long");
    const QString sign = Now().Text.toString();
    ++at_;
    left = MakeBinary(sign, std::move(left), Signed());
  }
  return left;
}

ExprPtr Reader::Signed() {
  const Token& token = Now();
  if (!(token.Is(u"-") || token.Is(u"+") || token.Is(u"PRIOR") || token.Is(u"CONNECT_BY_ROOT"))) {
    ExprPtr value = Primary();
    // A ** B becomes POWER(A, B). The right side is read by Signed, which allows 2 ** -1 and
    // groups 2 ** 3 ** 2 as 2 ** (3 ** 2). A sign in front is applied last: -2 ** 2 negates
    // POWER(2, 2).
    if (!Sees(u"**")) return value;
    ++at_;
    ExprPtr power = Make(Expr::Call, value->Offset);
    power->Path = QStringList{ "POWER" };
    power->Args.push_back(std::move(value));
    power->Args.push_back(Signed());
    return power;
  }
  const Nesting level(*this);
  ExprPtr expr = Make(Expr::Unary, token.Offset, token.Text.toString());
  ++at_;
  expr->Args.push_back(Signed());
  return expr;
}

ExprPtr Reader::Primary() {
  const Token& token = Now();
  const int offset = token.Offset;
  switch (token.What) {
    case Token::Literal: {
      ++at_;
      return Make(Expr::TextValue, offset, token.Value());
    }
    case Token::Number:
      ++at_;
      return Make(Expr::NumberValue, offset, token.Text.toString());
    case Token::Bind:
      ++at_;
      return Make(Expr::Bind, offset, token.Text.toString());
    // A quoted name does not pass through Keyword, so "CASE" in quotes is a plain name.
    case Token::QuotedName:
      return NameOrCall();
    case Token::Name:
      if (ExprPtr special = Keyword()) return special;
      if (!SeesName()) Fail(936);
      return NameOrCall();
    case Token::Symbol:
      if (token.Is(u"(")) return Parentheses();
      [[fallthrough]];
    case Token::End:
      break;
  }
  Fail(936);
}

// (query), (expression), (a, b)
ExprPtr Reader::Parentheses() {
  const Nesting level(*this);
  const int offset = Now().Offset;
  if (SeesSelect(1)) {
    ++at_;
    ExprPtr expr = Make(Expr::Subquery, offset);
    expr->Query = Query();
    Expect(u")", 907);
    return expr;
  }
  ++at_;
  // Or is used because a condition may stand here too; the callers check which one they got. A
  // single expression comes back without a node for its parentheses.
  ExprPtr first = Or();
  if (Takes(u")")) return first;
  if (!Sees(u",")) Fail(907);
  ExprPtr row = Make(Expr::RowValue, offset);
  row->Args.push_back(std::move(first));
  while (Takes(u",")) row->Args.push_back(Value());
  Expect(u")", 907);
  return row;
}

// `ora` is the error for an empty list. The closing parenthesis is seen but left for the caller.
std::vector<ExprPtr> Reader::Values(int ora) {
  std::vector<ExprPtr> values;
  if (Sees(u")")) Fail(ora);
  do values.push_back(Value());
  while (Takes(u","));
  return values;
}
