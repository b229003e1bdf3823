#include "platform/data/field.h"

#include "platform/data/dataset.h"

static QByteArray DateCell(const QDateTime& date) { return date.isValid() ? date.toString("yyyy-MM-dd HH:mm:ss").toLatin1() : QByteArray(); }

// What a person types: 1.2.2024, 01.02.2024 8:30; also the stored form.
static QDateTime DateOfText(const QString& text) {
  const QString clean = text.simplified();
  for (const char* format : { "d.M.yyyy", "d.M.yyyy H:m", "d.M.yyyy H:m:s", "yyyy-MM-dd HH:mm:ss", "yyyy-MM-dd" }) {
    const QDateTime date = QDateTime::fromString(clean, format);
    if (date.isValid()) return date;
  }
  return {};
}

QByteArray CellOfValue(const QVariant& value, const Field& field) {
  const int kind = value.typeId();
  if (!value.isValid()) return {};
  const bool isDate = kind == QMetaType::QDate || kind == QMetaType::QDateTime;
  switch (field.Type) {
    case DataType::Blob:
      return kind == QMetaType::QByteArray ? value.toByteArray() : value.toString().toUtf8();
    case DataType::Date: {
      if (isDate) return DateCell(value.toDateTime());
      const QString text = value.toString().trimmed();
      const QDateTime date = DateOfText(text);
      if (!text.isEmpty() && !date.isValid()) throw Error(QString("\"%1\" není datum (%2).").arg(text, field.Label));
      return DateCell(date);
    }
    case DataType::Number: {
      if (kind == QMetaType::Bool) return value.toBool() ? "1" : "0";
      if (kind == QMetaType::Double) return QByteArray::number(value.toDouble(), 'g', 15);
      QString text = value.toString();
      text.remove(' ').remove(QChar(0xa0)).replace(',', '.');
      bool good = true;
      if (!text.isEmpty()) text.toDouble(&good);
      if (!good) throw Error(QString("\"%1\" není číslo (%2).").arg(value.toString(), field.Label));
      return text.toLatin1();
    }
    default:
      if (kind == QMetaType::Bool) return value.toBool() ? "A" : "N";
      if (isDate) return value.toDateTime().toString(value.toDateTime().time() == QTime(0, 0) ? "dd.MM.yyyy" : "dd.MM.yyyy HH:mm:ss").toUtf8();
      return value.toString().toUtf8();
  }
}

bool Field::IsNull() const { return owner_->CellOf(*this).isEmpty(); }
QString Field::Text() const { return TextOfCell(owner_->CellOf(*this), Type); }
int Field::AsInt() const { return int(AsLong()); }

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
  return good ? number : QString::fromUtf8(cell).replace(',', '.').toDouble();
}

qint64 Field::AsMoney() const { return qint64(std::llround(AsNumber() * 100)); }
QDateTime Field::AsDate() const { return Type == DataType::Date ? DateOfCell(owner_->CellOf(*this)) : DateOfText(Text()); }
bool Field::AsFlag() const { return owner_->CellOf(*this) == QByteArrayView("A"); }
QByteArray Field::AsBytes() const { return owner_->CellOf(*this).toByteArray(); }
QVariant Field::Value() const { return ValueOfCell(owner_->CellOf(*this), Type); }
void Field::Set(const QVariant& value) { owner_->SetCell(*this, CellOfValue(value, *this)); }
void Field::SetMoney(qint64 hundredths) { Set(QString("%1%2.%3").arg(hundredths < 0 ? "-" : "").arg(std::abs(hundredths) / 100).arg(std::abs(hundredths) % 100, 2, 10, QChar('0'))); }
void Field::Clear() { Set({}); }

QVariant Field::OldValue() const {
  if (!owner_->Editing() || Calculated) return Value();
  return ValueOfCell(owner_->before_[size_t(index_)], Type);
}
