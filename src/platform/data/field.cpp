/*
 * Converts between the byte cells of a dataset and the values that callers read and set. Reading
 * asks the owner for the cell of its active row and converts it at each call; an empty cell is
 * NULL. Setting goes through CellOfValue, which brings the value to its stored form or throws, and
 * then to the owner's SetCell, which may start an edit. Changes are found by comparing bytes, so
 * typed numbers are first brought to one spelling. A field needs its owner before any of this
 * works.
 */
#include "platform/data/field.h"

#include "platform/data/dataset.h"
#include "platform/sql/number_text.h"
#include "platform/typed_date.h"

// What a person types: 1.2.2024, 01.02.2024 8:30; also the stored form.
static QDateTime DateOfText(const QString& text) {
  // A hyphen marks the stored form, 2024-02-01; typed dates have points.
  if (!text.contains('-')) return ReadTypedDateTime(text);
  const QString stored = text.simplified();
  return QDateTime::fromString(stored, stored.contains(' ') ? "yyyy-MM-dd HH:mm:ss" : "yyyy-MM-dd");
}

// "1 234,50" as "1234.5": digits with one comma or point, blanks between them; nothing when it is no number.
static std::optional<QByteArray> NumberOfText(const QString& text) {
  QByteArray whole, part;
  bool negative = false, signAllowed = true, inPart = false, digits = false;
  for (const QChar c : text) {
    if (c.isSpace()) continue;
    if (c >= '0' && c <= '9') {
      digits = true;
      (inPart ? part : whole) += c.toLatin1();
    } else if ((c == ',' || c == '.') && !inPart) {
      // A second separator is refused below, so "1.234,50" is no number.
      inPart = true;
    } else if ((c == '-' || c == '+') && signAllowed) {
      negative = c == '-';
    } else {
      return {};
    }
    // A sign counts only before everything but blanks: "- 5" is -5, "5-" is refused.
    signAllowed = false;
  }
  if (!digits) return {};
  // Outer zeros go, so that equal numbers have equal bytes: "007,50" becomes "7.5".
  whole.remove(0, std::find_if(whole.begin(), whole.end(), [](char c) { return c != '0'; }) - whole.begin());
  while (part.endsWith('0')) part.chop(1);
  // Returned before the sign is added, so "-0,00" is plain "0".
  if (whole.isEmpty() && part.isEmpty()) return "0";
  return (negative ? "-" : "") + (whole.isEmpty() ? "0" : whole) + (part.isEmpty() ? "" : "." + part);
}

// Midnight counts as a date without time.
static QString DateText(const QDateTime& date) {
  return date.toString(date.time() == QTime(0, 0) ? "dd.MM.yyyy" : "dd.MM.yyyy HH:mm:ss");
}

QByteArray CellOfValue(const QVariant& value, const Field& field) {
  const int kind = value.typeId();
  // An invalid value is NULL; Clear relies on this.
  if (!value.isValid()) return {};
  const bool isDate = kind == QMetaType::QDate || kind == QMetaType::QDateTime;
  switch (field.Type) {
    case DataType::Blob:
      return kind == QMetaType::QByteArray ? value.toByteArray() : value.toString().toUtf8();
    case DataType::Date: {
      const QString text = isDate ? QString() : value.toString().trimmed();
      const QDateTime date = isDate ? value.toDateTime() : DateOfText(text);
      if (!text.isEmpty() && !date.isValid()) throw Error(QString("\"%1\" není datum (%2).").arg(text, field.Label));
      return CellOfDate(date);
    }
    case DataType::Number: {
      // Not by way of toString, which may write an exponent such as 1e+20 that NumberOfText
      // refuses.
      if (kind == QMetaType::Double || kind == QMetaType::Float) return NumberText(value.toDouble());
      if (kind == QMetaType::Bool) return value.toBool() ? "1" : "0";
      const QString text = value.toString();
      if (text.trimmed().isEmpty()) return {};
      const std::optional<QByteArray> number = NumberOfText(text);
      if (!number) throw Error(QString("\"%1\" není číslo (%2).").arg(text, field.Label));
      return *number;
    }
    default:
      if (kind == QMetaType::Double || kind == QMetaType::Float) return NumberText(value.toDouble());
      if (kind == QMetaType::Bool) return value.toBool() ? "A" : "N";
      return (isDate ? DateText(value.toDateTime()) : value.toString()).toUtf8();
  }
}

bool Field::Editable() const { return !ReadOnly && !Calculated && owner_->CanModify(); }
bool Field::IsNull() const { return owner_->CellOf(*this).isEmpty(); }
QString Field::Text() const { return TextOfCell(owner_->CellOf(*this), Type); }

QString Field::DisplayText() const {
  QString text = Text();
  if (Type == DataType::Number) text.replace('.', QLocale().decimalPoint());
  if (Type == DataType::Date && text.size() > 16 && text.endsWith(":00")) text.chop(3);  // terms have no seconds
  return text;
}

int Field::AsInt() const { return int(AsLong()); }

// Whole numbers skip the double, which is exact only up to 2^53. Decimals are cut: "12.7" gives
// 12.
qint64 Field::AsLong() const {
  const QByteArrayView cell = owner_->CellOf(*this);
  bool whole = false;
  const qint64 number = cell.toLongLong(&whole);
  return whole ? number : qint64(AsNumber());
}

double Field::AsNumber() const {
  const QByteArrayView cell = owner_->CellOf(*this);
  bool good = false;
  const double number = cell.toDouble(&good);
  return good ? number : NumberOfText(QString::fromUtf8(cell)).value_or("0").toDouble();
}

// From the digits themselves: 1.005 is one crown and one heller, whatever a binary number makes of it.
qint64 Field::AsMoney() const {
  const QByteArray number = NumberOfText(QString::fromUtf8(owner_->CellOf(*this))).value_or("0");
  const bool negative = number.startsWith('-');
  const qsizetype point = number.indexOf('.');
  // The flag serves as 0 or 1 to step over the minus sign.
  const QByteArray whole = number.mid(negative, (point < 0 ? number.size() : point) - negative);
  const QByteArray part = point < 0 ? "000" : (number.mid(point + 1) + "000").left(3);
  // The third decimal rounds: "1234.5" gives 123400 + 50 + 0 = 123450, "1.005" gives 100 + 0 + 1 =
  // 101. The sign comes last, so "-1.005" is -101, rounded away from zero.
  const qint64 money = whole.toLongLong() * 100 + part.left(2).toLongLong() + (part[2] >= '5');
  return negative ? -money : money;
}

QDateTime Field::AsDate() const {
  return Type == DataType::Date ? DateOfCell(owner_->CellOf(*this)) : DateOfText(Text());
}
QDate Field::AsDay() const { return AsDate().date(); }

QChar Field::AsLetter() const {
  const QString text = Text();
  return text.isEmpty() ? QChar() : text[0];
}

bool Field::AsFlag() const { return owner_->CellOf(*this) == QByteArrayView("A"); }
QByteArray Field::AsBytes() const { return owner_->CellOf(*this).toByteArray(); }
QVariant Field::Value() const { return ValueOfCell(owner_->CellOf(*this), Type); }
void Field::Set(const QVariant& value) { owner_->SetCell(*this, CellOfValue(value, *this)); }

// Goes in as text, so no binary fraction is involved. The sign is written separately because -5 /
// 100 is 0 and would lose it: -5 becomes "-0.05".
void Field::SetMoney(qint64 hundredths) {
  const qint64 size = std::abs(hundredths);
  Set(QString("%1%2.%3").arg(hundredths < 0 ? "-" : "").arg(size / 100).arg(size % 100, 2, 10, QChar('0')));
}

void Field::Clear() { Set({}); }

// Calculated fields must turn off here: their index_ counts calculated cells and would pick a
// wrong column of before_.
QVariant Field::OldValue() const {
  if (Calculated || !owner_->ReadsEditedRow()) return Value();
  return ValueOfCell(owner_->before_[size_t(index_)], Type);
}

QString Field::OldText() const { return Changed() ? TextOfCell(owner_->before_[size_t(index_)], Type) : Text(); }

// Compares with the state before the edit, so a value that is set back no longer counts as
// changed.
bool Field::Changed() const {
  return !Calculated && owner_->ReadsEditedRow() && owner_->edited_[size_t(index_)] != owner_->before_[size_t(index_)];
}
