/*
 * Turns the packed text of a cell into shown text, typed values and dates, and dates back into
 * cells. The date code relies on the fixed positions of YYYY-MM-DD HH:MM:SS, and an empty cell
 * gives an empty or invalid result.
 */
#include "platform/sql/row_set.h"

QDateTime DateOfCell(QByteArrayView cell) {
  if (cell.size() < 10) return {};
  // A part beyond the end of the cell counts as 0, so 2024-03-05 alone gets midnight.
  const auto part = [&](qsizetype at, qsizetype length) {
    return cell.size() >= at + length ? cell.sliced(at, length).toInt() : 0;
  };
  return QDateTime(QDate(part(0, 4), part(5, 2), part(8, 2)), QTime(part(11, 2), part(14, 2), part(17, 2)));
}

QByteArray CellOfDate(const QDateTime& time) {
  if (!time.isValid()) return {};
  const QDate date = time.date();
  const QTime clock = time.time();
  int year = 0, month = 0, day = 0;
  date.getDate(&year, &month, &day);
  QByteArray text("0000-00-00 00:00:00");
  char* to = text.data();
  const auto put = [&](int at, int digits, int number) {
    // Digits are filled from the right: month 7 puts 7 at position 6, then 0 at 5.
    for (int i = at + digits - 1; i >= at; --i, number /= 10) to[i] = char('0' + number % 10);
  };
  put(0, 4, year), put(5, 2, month), put(8, 2, day);
  put(11, 2, clock.hour()), put(14, 2, clock.minute()), put(17, 2, clock.second());
  return text;
}

QString TextOfCell(QByteArrayView cell, DataType type) {
  if (cell.isEmpty()) return {};
  if (type != DataType::Date || cell.size() < 10) return QString::fromUtf8(cell);
  const char* c = cell.data();
  const char date[] = { c[8], c[9], '.', c[5], c[6], '.', c[0], c[1], c[2], c[3] };
  QString text = QString::fromLatin1(date, sizeof date);
  // Midnight is left out: 2024-03-05 00:00:00 shows as 05.03.2024.
  if (cell.size() >= 19 && cell.sliced(11, 8) != QByteArrayView("00:00:00"))
    text += ' ' + QString::fromLatin1(cell.sliced(11, 8));
  return text;
}

QVariant ValueOfCell(QByteArrayView cell, DataType type) {
  if (cell.isEmpty()) return {};
  switch (type) {
    case DataType::Number: {
      // Whole numbers within qint64 stay exact; 0.5 is refused by toLongLong and becomes a double.
      bool whole = false;
      const qint64 number = cell.toLongLong(&whole);
      return whole ? QVariant(number) : QVariant(cell.toDouble());
    }
    case DataType::Date:
      return DateOfCell(cell);
    case DataType::Blob:
      return cell.toByteArray();
    default:
      return QString::fromUtf8(cell);
  }
}
