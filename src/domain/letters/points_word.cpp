#include "domain/letters/points_word.h"

QString DeclinePointsWord(const QString& number, bool percentile) {
  if (percentile) return number;
  const QString decimal = QString(number).replace(',', '.');
  if (decimal.section('.', 1).toLongLong() != 0) return number + " bodu";
  const int count = std::abs(decimal.section('.', 0, 0).toInt());
  const int last = count % 100 / 10 == 1 ? 0 : count % 10;
  return number + (last == 1 ? " bod" : last >= 2 && last <= 4 ? " body" : " bodů");
}
