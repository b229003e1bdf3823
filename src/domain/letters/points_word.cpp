/*
 * Adds the Czech word for points to a number, in its right form.
 */
#include "domain/letters/points_word.h"

#include "common/text/test_numbers_and_number_words.h"

QString DeclinePointsWord(const QString& number, bool percentile) {
  return FormatCzechCount(number, "bod", percentile);
}
