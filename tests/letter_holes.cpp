#include "letter_holes.h"

#include <QRegularExpression>

QStringList LetterHoles(const QString& words) {
  static const QRegularExpression hole(
      // A preposition or a caption before a punctuation mark.
      R"((?:(?<![\w.])(?:dne|dnem|bytem|ve výši|spočívající v|vyřizuje|narozen(?:a|ý|ého|é)|výzvou|od|do|na|ke?|ze|on|of|at|by|is|until|dated)|č\. ?j\.:?) ?[,;.)](?!, kdy| kdy| \.)(?=\s|$))"
      // A punctuation mark behind a blank, and empty brackets.
      R"(|\s[,;](?=\s|$)|(?<![.…\d])\s\.(?=\s[^.]|$)|\(\s*\))"
      // Something else where a date, a number or an amount belongs.
      R"(|\bze dne (?![\d?])|(?<!Dnešního )\b[Dd]ne (?=(?:na|se|do|v|byla?|bylo|č\.|doručen[ao]?)\s))"
      R"(|\bč\. ?j\.:? (?=[a-zě-ž]+\b)|(?:Č\. ?j\.|Ref\. No?\.): ?(?=(?:Ve?|In|Prague)\b)|\bbytem (?=o )|\bve výši (?=[A-Za-z]))",
      QRegularExpression::UseUnicodePropertiesOption);
  QStringList found;
  for (const QRegularExpressionMatch& match : hole.globalMatch(words))
    found << words.mid(std::max(qsizetype(0), match.capturedStart() - 30), match.capturedLength() + 50);
  return found;
}
