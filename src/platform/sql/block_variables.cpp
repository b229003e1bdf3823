/*
 * Turns assigned values and result cells into the few types that a block variable holds, and finds
 * variables by name. Set goes by the declared type and refuses what does not fit with ORA-06502;
 * SetRow goes by the types of the columns through CellValue, and SetItems takes values as they
 * come. Cells and assignments to a declared number both end in NumberValue, so whole numbers have
 * one form whichever way they came.
 */
#include "platform/sql/block_variables.h"

#include "platform/sql/date_formats.h"
#include "platform/sql/function_call.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

static QVariant NumberValue(double number) {
  // A double holds whole numbers exactly up to 2^53, about 9.007e15, so below 9e15 nothing is
  // lost: 3.0 becomes the integer 3, while 2.5 and 1e16 stay doubles.
  if (number == std::trunc(number) && std::fabs(number) < 9e15) return qint64(number);
  return number;
}

static QString TextOf(const QVariant& value) {
  switch (value.typeId()) {
    case QMetaType::QDateTime:
      return value.toDateTime().toString("dd.MM.yyyy");
    case QMetaType::Double: {
      char text[NumberTextSize];
      return QString::fromLatin1(text, WriteOracleNumber(value.toDouble(), text));
    }
    default:
      return value.toString();
  }
}

static QDateTime DateOf(const QVariant& value) {
  if (value.typeId() == QMetaType::QDateTime || value.typeId() == QMetaType::QDate) return value.toDateTime();
  return QDateTime::fromString(QString::fromStdString(StoredDate(ParseDate(value.toString().toStdString()))),
                               "yyyy-MM-dd HH:mm:ss");
}

void BlockVariable::Set(const QVariant& value) {
  if (value.typeId() == QMetaType::QVariantList) return Set(value.toList().value(0));  // XMLTYPE(x) stands for x
  // An empty text is NULL, as in Oracle; an empty list ends here too, for its value(0) is invalid.
  const bool isNull = value.isNull() || (value.typeId() == QMetaType::QString && value.toString().isEmpty());
  if (isNull) {
    Value = {};
  } else if (!Type.Known) {
    Value = value;
  } else if (Type.Type == DataType::Number) {
    double number = 0;
    try {
      number = value.typeId() == QMetaType::QString ? TextToNumber(value.toString().toStdString()) : value.toDouble();
    } catch (const DbError&) {
      ThrowOra(6502);
    }
    if (IsWhole) number = std::round(number);
    // Precision 0 means no limit. With NUMBER(5,2), 123.456 becomes 12345.6, then 12346, then
    // 123.46. The limit 10^(5-2) = 1000 is tested after rounding, so 999.996 becomes 1000 and is
    // refused.
    if (Type.Precision) {
      const double scale = std::pow(10.0, Type.Scale);
      number = std::round(RoundToDecimal(number * scale)) / scale;
      if (std::fabs(number) >= std::pow(10.0, Type.Precision - Type.Scale)) ThrowOra(6502);
    }
    Value = NumberValue(number);
  } else if (Type.Type == DataType::Date) {
    Value = DateOf(value);
  } else if (Type.Type == DataType::Blob) {
    Value = value;
  } else {
    const QString text = TextOf(value);
    // Size 0 means that no length is declared. A longer text is refused, not cut.
    if (Type.Size && text.size() > Type.Size) ThrowOra(6502);
    Value = text;
  }
}

QVariant* BlockVariable::Field(QStringView name) {
  const auto found = std::find_if(Fields.begin(), Fields.end(), [&](const auto& field) { return field.first == name; });
  return found == Fields.end() ? nullptr : &found->second;
}

void BlockVariable::SetRow(const RowSet& rows, int row) {
  What = Record;
  // The old fields go first, so pointers from Field do not outlive this call. Of two columns with
  // the same name Field finds the first.
  Fields.clear();
  for (int i = 0; i < int(rows.Columns.size()); ++i)
    Fields.emplace_back(rows.Columns[size_t(i)].Name, CellValue(rows, row, i));
}

void BlockVariable::SetItems(const QVariantList& values) {
  What = Collection;
  IsList = true;
  Items.clear();
  // The size is read before the new place is made, so the keys run 1, 2, 3.
  for (const QVariant& value : values) Items[{ qint64(Items.size()) + 1, {} }] = value;
}

QVariantList BlockVariable::ItemValues() const {
  QVariantList values;
  // Follows the map's order: by number, then by text. The keys are dropped, so gaps between them
  // do not show in the list.
  for (const auto& [key, value] : Items) values.append(value);
  return values;
}

QVariant CellValue(const RowSet& rows, int row, int column) {
  if (rows.IsNull(row, column)) return {};
  const QByteArray cell = rows.Cell(row, column).toByteArray();
  switch (rows.Columns[size_t(column)].Type) {
    case DataType::Number:
      return NumberValue(TextToNumber(cell.toStdString()));
    case DataType::Date:
      return QDateTime::fromString(QString::fromLatin1(cell), "yyyy-MM-dd HH:mm:ss");
    case DataType::Blob:
      return cell;
    default:
      return QString::fromUtf8(cell);
  }
}

BlockVariable* BlockScopes::Find(const QString& name) {
  // The scope entered last is searched first, so a name declared again in a nested block hides the
  // outer one until Leave.
  for (auto scope = scopes_.rbegin(); scope != scopes_.rend(); ++scope) {
    if (const auto found = scope->find(name); found != scope->end()) return &found->second;
  }
  return nullptr;
}
