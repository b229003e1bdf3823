/*
 * Amounts enter from database numbers, typed text or a conversion and become whole hundredths at
 * once, so that the arithmetic between stays exact.
 */
#include "domain/fees/money.h"

#include <QRegularExpression>

#include "platform/data/dataset.h"

// 50000 is bound as the integer 500, 50050 as the double 500.5.
QVariant SqlMoney(Money amount) { return amount % 100 == 0 ? QVariant(amount / 100) : QVariant(double(amount) / 100); }

Money MoneyOf(const QVariant& number) { return qRound64(number.toDouble() * 100); }

QString MoneyText(Money amount) {
  const Money size = std::abs(amount);
  // The sign is set apart, because -50 / 100 is 0 and would lose it.
  QString text = (amount < 0 ? "-" : "") + QString::number(size / 100);
  if (size % 100 == 0) return text;
  text += QLocale().decimalPoint() + QString::number(size % 100).rightJustified(2, '0');
  return size % 10 == 0 ? text.chopped(1) : text;
}

QString MoneyTextFixed(Money amount) { return QLocale().toString(double(amount) / 100, 'f', 2); }

void AddCalculatedAmount(Dataset& rows, const QString& column) {
  rows.AddCalculated(column, DataType::Number);
  Field& field = rows[column];
  std::tie(field.Precision, field.Scale) = std::pair(12, 2);  // of every amount in the database
}

Money Converted(Money amount, double rate) { return qRound64(double(amount) * rate); }

std::optional<Money> ReadMoney(const QString& text) {
  // Thirteen digits times 100 still fit into 64 bits.
  static const QRegularExpression form(R"(^([-+]?)(\d{1,13})(?:[.,](\d{0,2}))?$)");
  QString bare;
  for (const QChar character : text) {
    if (!character.isSpace()) bare += character;
  }
  const QRegularExpressionMatch parts = form.match(bare);
  if (!parts.hasMatch()) return {};
  // The fraction is padded on the right: "1250.5" gives 50 hundredths, not 5, and so 125050.
  const Money size = parts.captured(2).toLongLong() * 100 + parts.captured(3).leftJustified(2, '0').toInt();
  return parts.captured(1) == "-" ? -size : size;
}
