// Regular expressions of the Perl kind. Patterns also come from rows that users write: a wrong one is an Error, and
// one that would search for ever is stopped.
#pragma once

struct RegexMatch {
  int Start = 0, Length = 0;
  QStringList Groups = {};  // the whole match first; a group that took no part is null
};

class RegularExpression {
 public:
  // letters: i any case, c exact case, m ^ and $ at lines, n dot also line ends, x blanks do not count.
  explicit RegularExpression(const QString& pattern, const QString& options = {});
  std::optional<RegexMatch> Find(const QString& text, int from = 0) const;
  bool Matches(const QString& text) const;  // anywhere in it
  std::vector<RegexMatch> FindAll(const QString& text) const;
  // Every match; $1 and ${name} are its groups, $$ a dollar.
  QString Replace(const QString& text, const QString& with) const;
  QString Group(const RegexMatch& match, const QString& name) const;  // a named group

 private:
  std::shared_ptr<const struct RegexCode> code_;
};
