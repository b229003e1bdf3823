// Cuts Oracle SQL into tokens; the parser and the block interpreter read them. Nothing is copied: a token's text
// is a view into the list that holds it, so the list must outlive what is read from it.
#pragma once

struct Token {
  enum Kind : quint8 {
    End,         // one closes every list
    Name,        // a plain name or keyword: Text in upper case
    QuotedName,  // Text without the quotes
    Literal,     // Text between the quotes; Value() takes doubled quotes out
    Number,      // as written, without a closing f or d
    Bind,        // Text without the colon, in upper case
    Symbol       // one of + - * / ** || = <> < > <= >= ( ) , ; . .. := => % << >> @ (+); != and ^= read as <>
  };
  Kind What = End;
  bool Doubled = false;  // the text holds quotes written twice
  int Offset = 0;        // where it begins and ends in the statement
  int Finish = 0;
  QStringView Text = {};

  // A keyword (in upper case) or symbol. Quoted names are never keywords.
  bool Is(QStringView word) const { return (What == Name || What == Symbol) && Text == word; }
  QString Value() const;
};

class TokenList {
 public:
  // Throws ORA-00911, ORA-01756, ORA-01740, ORA-01742 with their place.
  explicit TokenList(const QString& sql);
  TokenList(const TokenList&) = delete;
  TokenList(TokenList&&) = default;

  const QString& Sql() const { return sql_; }
  int Count() const { return int(tokens_.size()); }  // with the closing End
  // Beyond the end it answers End.
  const Token& operator[](int index) const { return tokens_[size_t(std::min(index, Count() - 1))]; }
  // The text of the statement from token `first` up to token `last`, which is not part of it.
  QString Between(int first, int last) const;

 private:
  QString sql_, upper_;
  std::vector<Token> tokens_;
};
