// Dates from birth numbers, for lists and filters.
#include "database/routines/birth_numbers.h"

#include "database/routines/answers.h"
#include "platform/house.h"

QDate Rc2Dn(const QString& number) {
  bool isNumber = false;
  const int six = number.left(6).toInt(&isNumber);
  if (!isNumber || number.size() < 6) return {};
  const int shortYear = six / 10000, now = Clock().date().year();
  const bool young = number.size() == 10 && shortYear <= now % 100;  // nine digits were given before 1954
  int month = six / 100 % 100;
  if (month > 50) month -= 50;
  if (month > 20) month -= 20;  // second series of the years when numbers run out
  return QDate((young ? 2000 : 1900) + shortYear, month, six % 100);
}

static QVariant DateOfBirth(Connection&, const QVariantList& arguments) {
  const QDate date = Rc2Dn(arguments[0].toString());
  return date.isValid() ? QVariant(date) : QVariant();
}

static const StoredFunction rc2dn("RC2DN", { TextIn("P_RC") }, DataType::Date, DateOfBirth);
