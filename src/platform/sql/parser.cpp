// The parser's entries and the walk through the tokens that all its parts share.
#include "platform/sql/parser.h"

#include "platform/sql/ora_errors.h"
#include "platform/sql/parser_reader.h"

// Nobody writes so deep by hand; the limit keeps hostile text from using up the stack.
static constexpr int deepest = 200;

// The test comes before the count: when it throws, the object was not built and its destructor
// will not run, so the depth must still be untouched.
Reader::Nesting::Nesting(Reader& reader) : reader_(reader) {
  if (reader.depth_ >= deepest) ThrowOra(3001, reader.Now().Offset, "expression is nested too deeply");
  ++reader.depth_;
}

// Words that never name anything by themselves. SYSDATE, ROWNUM, LEVEL and their like are values and not here.
static bool IsReserved(QStringView word) {
  // Must stay sorted and in upper case, since the binary search below depends on it; a new word
  // goes in its alphabetical place.
  static constexpr std::u16string_view words[] = {
    u"ACCESS",     u"ADD",       u"ALL",        u"ALTER",    u"AND",        u"ANY",       u"AS",         u"ASC",
    u"AUDIT",      u"BETWEEN",   u"BY",         u"CHAR",     u"CHECK",      u"CLUSTER",   u"COLUMN",     u"COMMENT",
    u"COMPRESS",   u"CONNECT",   u"CREATE",     u"CURRENT",  u"DATE",       u"DECIMAL",   u"DEFAULT",    u"DELETE",
    u"DESC",       u"DISTINCT",  u"DROP",       u"ELSE",     u"EXCEPT",     u"EXCLUSIVE", u"EXISTS",     u"FILE",
    u"FLOAT",      u"FOR",       u"FROM",       u"GRANT",    u"GROUP",      u"HAVING",    u"IDENTIFIED", u"IMMEDIATE",
    u"IN",         u"INCREMENT", u"INDEX",      u"INITIAL",  u"INSERT",     u"INTEGER",   u"INTERSECT",  u"INTO",
    u"IS",         u"LIKE",      u"LOCK",       u"LONG",     u"MAXEXTENTS", u"MINUS",     u"MLSLABEL",   u"MODE",
    u"MODIFY",     u"NOAUDIT",   u"NOCOMPRESS", u"NOT",      u"NOWAIT",     u"NULL",      u"NUMBER",     u"OF",
    u"OFFLINE",    u"ON",        u"ONLINE",     u"OPTION",   u"OR",         u"ORDER",     u"PCTFREE",    u"PRIOR",
    u"PRIVILEGES", u"PUBLIC",    u"RAW",        u"RENAME",   u"RESOURCE",   u"REVOKE",    u"ROW",        u"ROWS",
    u"SELECT",     u"SESSION",   u"SET",        u"SHARE",    u"SIZE",       u"SMALLINT",  u"START",      u"SUCCESSFUL",
    u"SYNONYM",    u"TABLE",     u"THEN",       u"TO",       u"TRIGGER",    u"UNION",     u"UNIQUE",     u"UPDATE",
    u"VALIDATE",   u"VALUES",    u"VARCHAR",    u"VARCHAR2", u"VIEW",       u"WHENEVER",  u"WHERE",      u"WITH"
  };
  return std::binary_search(std::begin(words), std::end(words), std::u16string_view(word.utf16(), size_t(word.size())));
}

// Reports the place of the current token, so callers must fail before they step past the faulty
// one.
void Reader::Fail(int ora, const QString& detail) const { ThrowOra(ora, Now().Offset, detail); }

// Takes all the words or none: the position moves after the last one has matched, so a partial
// match leaves the reader where it was.
bool Reader::TakesAll(std::initializer_list<QStringView> words) {
  int steps = 0;
  for (const QStringView word : words) {
    if (!Next(steps++).Is(word)) return false;
  }
  at_ += steps;
  return true;
}

// Quotes turn a reserved word into a name, so "DATE" in quotes passes and plain DATE does not.
bool Reader::SeesName() const {
  const Token& token = Now();
  return token.What == Token::QuotedName || (token.What == Token::Name && !IsReserved(token.Text));
}

// `ora` is the error for a missing name, chosen by the caller; a name of more than 128 characters
// raises ORA-00972 instead.
QString Reader::NameOr(int ora) {
  if (!SeesName()) Fail(ora);
  if (Now().Text.size() > 128) Fail(972);
  return tokens_[at_++].Text.toString();
}

QStringList Reader::PathOr(int ora) {
  QStringList path = { NameOr(ora) };
  // Behind a dot reserved words are accepted too, as in t.date. A dot followed by something else,
  // such as the star in t.*, is left for the caller.
  while (Sees(u".") && (Next().What == Token::Name || Next().What == Token::QuotedName)) {
    // Tested before a part is added, so six parts pass and a seventh fails.
    if (path.size() > 5) Fail(1747);
    path << Next().Text.toString();
    at_ += 2;
  }
  return path;
}

// Needs at least one name; empty parentheses raise the caller's error.
QStringList Reader::NamesInParentheses(int ora) {
  Expect(u"(", 906);
  QStringList names;
  do names << NameOr(ora);
  while (Takes(u","));
  Expect(u")", 907);
  return names;
}

int Reader::Integer() {
  bool right = false;
  // toInt refuses fractions, exponents and values beyond an int, so 1.5 and 1e3 raise ORA-01722
  // like a token that is no number.
  const int number = Now().What == Token::Number ? Now().Text.toString().toInt(&right) : 0;
  if (!right) Fail(1722);
  ++at_;
  return number;
}

// Tells whether a query begins `steps` tokens ahead, possibly inside parentheses, without moving
// the reader.
bool Reader::SeesSelect(int steps) const {
  int token = at_ + steps;
  // The partners of all parentheses are found in one pass at the first need and kept, so that
  // later calls do not search again. One left open keeps the index of the closing End.
  if (partners_.empty() && tokens_[token].Is(u"(")) {
    partners_.assign(size_t(tokens_.Count()), tokens_.Count() - 1);
    std::vector<int> open;
    for (int i = 0; i < tokens_.Count(); ++i) {
      if (tokens_[i].Is(u"(")) {
        open.push_back(i);
      } else if (tokens_[i].Is(u")") && !open.empty()) {
        partners_[size_t(open.back())] = i;
        open.pop_back();
      }
    }
  }
  // ((SELECT …) + 1) is an expression, ((SELECT …) UNION …) is a query.
  static const QSet<QStringView> queryGoesOn = { u")",     u";",     u"UNION",  u"MINUS", u"EXCEPT", u"INTERSECT",
                                                 u"ORDER", u"FETCH", u"OFFSET", u"FOR",   u"WITH" };
  // Goes inwards through the opening parentheses and looks at what stands behind the partner of
  // each. In ((SELECT …) + 1) the outer one is followed by the end and passes, the inner one by
  // "+", which makes it an expression. The bound keeps long runs of parentheses from being walked
  // in full at each call.
  for (int inside = 0; tokens_[token].Is(u"(") && inside <= deepest; ++inside, ++token) {
    const Token& behind = tokens_[partners_[size_t(token)] + 1];
    if (behind.What != Token::End && !(behind.What != Token::QuotedName && queryGoesOn.contains(behind.Text)))
      return false;
  }
  return tokens_[token].Is(u"SELECT") || tokens_[token].Is(u"WITH");
}

// The token list dies on return, so the statement handed back must not hold views of its tokens.
Statement ParseSql(const QString& sql) {
  const TokenList tokens(sql);
  return Reader(tokens, 0).Whole();
}

Definition ParseStoredTable(const QString& sql) {
  const TokenList tokens(sql);
  return Reader(tokens, 0).StoredTable();
}

// Reads from `position` and sets it to the first token behind the expression, where the caller
// goes on. When parsing throws, `position` keeps its old value.
ExprPtr ParseExpression(const TokenList& tokens, int& position) {
  Reader reader(tokens, position);
  ExprPtr expr = reader.Anything();
  position = reader.Position();
  return expr;
}

SqlType ParseType(const TokenList& tokens, int& position) {
  Reader reader(tokens, position);
  const SqlType type = reader.Type();
  position = reader.Position();
  return type;
}

// The temporary token list lives until the call is done, which is long enough for the reader. The
// position reached is dropped.
SqlType ParseType(const QString& text) {
  int position = 0;
  return ParseType(TokenList(text), position);
}
