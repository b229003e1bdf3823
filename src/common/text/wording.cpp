/*
 * Joins two texts, with Czech standing in for missing English.
 */
#include "common/text/wording.h"

QString Wording::In(Language language) const {
  return language == Language::English && !English.isEmpty() ? English : Czech;
}

Wording& Wording::operator+=(const Wording& more) {
  // English comes first: it may fall back on Czech, which the next line lengthens.
  English = In(Language::English) + more.In(Language::English);
  Czech += more.Czech;
  return *this;
}
