/*
 * Cuts a statement into tokens in one pass from left to right. TokenList keeps the statement and
 * an upper-case copy of equal length, and Cutter walks both with a single place. SkipBlank finds
 * the start of a token, One chooses by its first characters how to read it, and Add stores it and
 * moves the place behind it. Plain names, numbers and plain binds are views into the upper-case
 * copy, literals and quoted names views into the original, and symbols may point to constants.
 * Faults of the text are thrown with their offset.
 */
#include "platform/sql/lexer.h"

#include "platform/sql/ora_errors.h"

static bool IsNameStart(QChar c) { return c.isLetter(); }
static bool IsNamePart(QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u'$' || c == u'#'; }
static bool IsDigit(QChar c) { return c >= u'0' && c <= u'9'; }

namespace {

class Cutter {
 public:
  // Holds references and hands out views, so both strings must live, unchanged, as long as the
  // tokens are read.
  Cutter(const QString& sql, const QString& upper, std::vector<Token>& tokens)
      : sql_(sql), upper_(upper), tokens_(tokens) {}

  void Run() {
    tokens_.reserve(size_t(sql_.size() / 4 + 8));
    while (SkipBlank()) One();
    Add(Token::End, place_, place_, QStringView());
  }

 private:
  // Beyond the end it gives a null character, which matches none of the tests, so looking ahead
  // needs no check of the length.
  QChar At(int place) const { return place < sql_.size() ? sql_[place] : QChar(); }

  // Goes to the next token; false at the end.
  bool SkipBlank() {
    while (place_ < sql_.size()) {
      const QChar c = sql_[place_];
      // A null character inside the statement is passed over like a blank.
      if (c.isSpace() || c == QChar()) {
        ++place_;
      } else if (c == u'-' && At(place_ + 1) == u'-') {
        const qsizetype line = sql_.indexOf(u'\n', place_);
        // A line comment on the last line may lack its newline and then runs to the end of the
        // statement.
        place_ = line < 0 ? int(sql_.size()) : int(line) + 1;
      } else if (c == u'/' && At(place_ + 1) == u'*') {
        const qsizetype end = sql_.indexOf(u"*/", place_ + 2);
        if (end < 0) ThrowOra(1742, place_);
        place_ = int(end) + 2;
      } else {
        return true;
      }
    }
    return false;
  }

  // Expects the place on a character that is not blank. The order matters: the prefixes of n'…',
  // q'…' and nq'…' are tested before plain names, or they would be cut into a name and a literal.
  // ":=" is kept from the binds and ".5" is read as a number.
  void One() {
    const QChar c = sql_[place_];
    const QChar next = At(place_ + 1);
    if (c == u'\'') {
      Quoted(place_, place_ + 1);
    } else if (IsNameStart(c)) {
      if (next == u'\'' && (c == u'n' || c == u'N')) return Quoted(place_, place_ + 2);
      if (next == u'\'' && (c == u'q' || c == u'Q')) return Delimited(place_ + 2);
      if ((c == u'n' || c == u'N') && (next == u'q' || next == u'Q') && At(place_ + 2) == u'\'')
        return Delimited(place_ + 3);
      const int end = NameEnd(place_ + 1);
      Add(Token::Name, place_, end, QStringView(upper_).mid(place_, end - place_));
    } else if (c == u'"') {
      QuotedName(Token::QuotedName, place_);
    } else if (IsDigit(c) || (c == u'.' && IsDigit(next))) {
      Number();
    } else if (c == u':' && next != u'=') {
      BindName();
    } else {
      SymbolToken(c, next);
    }
  }

  int NameEnd(int place) const {
    while (place < sql_.size() && IsNamePart(sql_[place])) ++place;
    return place;
  }

  // `start` is where the token begins, prefix included, and `text` is the first character behind
  // the quote. A quote followed by another is skipped as a pair: in 'it''s' the search stops at 3,
  // goes on at 5 and ends at 6. The pair stays in the text; Doubled tells Value() to shrink it.
  void Quoted(int start, int text) {
    bool doubled = false;
    qsizetype end = text;
    for (;; end += 2) {
      end = sql_.indexOf(u'\'', end);
      if (end < 0) ThrowOra(1756, start);
      if (At(int(end) + 1) != u'\'') break;
      doubled = true;
    }
    Add(Token::Literal, start, int(end) + 1, QStringView(sql_).mid(text, end - text));
    tokens_.back().Doubled = doubled;
  }

  void Delimited(int text) {  // q'[…]': ends with the partner of its first character
    const QChar open = At(text);
    const QChar close = open == u'[' ? u']' : open == u'(' ? u')' : open == u'{' ? u'}' : open == u'<' ? u'>' : open;
    // The closing character counts just when a quote follows it, so q'[it's]' keeps its inner
    // quote, and Doubled stays false because such quotes are not doubled. The search starts behind
    // the opener, which may be its own partner.
    const qsizetype end = open.isNull() ? -1 : sql_.indexOf(QString(close) + u'\'', text + 1);
    if (end < 0) ThrowOra(1756, place_);
    Add(Token::Literal, place_, int(end) + 2, QStringView(sql_).mid(text + 1, end - text - 1));
  }

  // Also serves binds like :"x", where the token begins at the colon and `quote` lies further on.
  // The text comes from the original, so its case is kept.
  void QuotedName(Token::Kind kind, int quote) {
    const qsizetype end = sql_.indexOf(u'"', quote + 1);
    if (end < 0) ThrowOra(1740, quote);
    if (end == quote + 1) ThrowOra(1741, quote);
    Add(kind, place_, int(end) + 1, QStringView(sql_).mid(quote + 1, end - quote - 1));
  }

  void Number() {
    int end = place_;
    while (IsDigit(At(end))) ++end;
    if (At(end) == u'.' && At(end + 1) != u'.') {  // 1..10 is a range
      ++end;
      while (IsDigit(At(end))) ++end;
    }
    if (At(end).toUpper() == u'E') {
      // The E belongs to the number just when a digit follows, after a sign or directly; otherwise
      // it is left for the next token.
      const int digits = At(end + 1) == u'+' || At(end + 1) == u'-' ? end + 2 : end + 1;
      if (IsDigit(At(digits))) {
        end = digits;
        while (IsDigit(At(end))) ++end;
      }
    }
    // Taken before the suffix is passed, so "5f" gives the text "5" while the token ends behind
    // the f. In "5for" a name goes on after the F, and the number ends before it.
    const QStringView text = QStringView(upper_).mid(place_, end - place_);
    const QChar suffix = At(end).toUpper();
    if ((suffix == u'F' || suffix == u'D') && !IsNamePart(At(end + 1))) ++end;
    Add(Token::Number, place_, end, text);
  }

  // Blanks may stand between the colon and the name. NameEnd also accepts a leading digit, so :1
  // is a bind.
  void BindName() {
    int start = place_ + 1;
    while (At(start).isSpace()) ++start;
    if (At(start) == u'"') return QuotedName(Token::Bind, start);
    const int end = NameEnd(start);
    if (end == start) ThrowOra(1745, place_);
    Add(Token::Bind, place_, end, QStringView(upper_).mid(start, end - start));
  }

  void SymbolToken(QChar c, QChar next) {
    // Blanks are allowed inside the mark, and "( + )" gets the same text as "(+)". Anything else
    // leaves the parenthesis to the single symbols below.
    if (c == u'(') {  // the mark of an outer join
      int plus = place_ + 1;
      while (At(plus).isSpace()) ++plus;
      if (At(plus) == u'+') {
        int close = plus + 1;
        while (At(close).isSpace()) ++close;
        if (At(close) == u')') return Add(Token::Symbol, place_, close + 1, u"(+)");
      }
    }
    // The spellings become one text, so that readers need to compare with "<>" alone.
    if (next == u'=' && (c == u'!' || c == u'^' || c == u'~')) return Add(Token::Symbol, place_, place_ + 2, u"<>");
    static constexpr std::u16string_view pairs[] = { u"||", u"<>", u"<=", u">=", u":=",
                                                     u"=>", u"..", u"**", u"<<", u">>" };
    // Pairs come before singles, or "<=" would fall apart into two tokens. The token's text points
    // into the static table and needs no statement to live.
    for (const std::u16string_view& pair : pairs) {
      if (c == pair[0] && next == pair[1]) return Add(Token::Symbol, place_, place_ + 2, QStringView(pair.data(), 2));
    }
    static constexpr std::u16string_view singles = u"+-*/=<>(),;.%@";
    if (singles.find(c.unicode()) == std::u16string_view::npos) ThrowOra(911, place_);
    Add(Token::Symbol, place_, place_ + 1, QStringView(sql_).mid(place_, 1));
  }

  void Add(Token::Kind kind, int start, int end, QStringView text) {
    Token token;
    token.What = kind;
    token.Offset = start;
    token.Finish = end;
    token.Text = text;
    tokens_.push_back(token);
    // Apart from SkipBlank this is the one step that moves the place, so the readers above can use
    // place_ as the start of their token until they call it.
    place_ = end;
  }

  const QString &sql_, &upper_;
  std::vector<Token>& tokens_;
  int place_ = 0;
};

}  // namespace

QString Token::Value() const {
  QString value = Text.toString();
  if (Doubled) value.replace(u"''"_qs, u"'"_qs);
  return value;
}

// Letter by letter, so that every place stays the same ("ß" would become two letters).
static QString UpperInPlace(const QString& text) {
  QString upper(text.size(), Qt::Uninitialized);
  QChar* to = upper.data();
  for (const QChar c : text)
    *to++ = c.unicode() < 128 ? QChar(c >= u'a' && c <= u'z' ? c.unicode() - 32 : c.unicode()) : c.toUpper();
  return upper;
}

// The cutter gets the members and not the argument, because the tokens keep views into them.
TokenList::TokenList(const QString& sql) : sql_(sql), upper_(UpperInPlace(sql)) { Cutter(sql_, upper_, tokens_).Run(); }

// Gives the source as written, with the blanks and comments between the tokens. An empty or
// reversed range gives an empty text.
QString TokenList::Between(int first, int last) const {
  if (last <= first) return {};
  const int start = (*this)[first].Offset;
  return sql_.mid(start, (*this)[last - 1].Finish - start);
}
