#include "platform/sql/connection_values.h"

#include <charconv>

#include <sqlite3.h>

#include "platform/sql/number_text.h"

static DataType TypeOf(const QByteArray& declared) {
  if (declared.startsWith("DATE") || declared.startsWith("TIMESTAMP")) return DataType::Date;
  if (declared.startsWith("NUMBER") || declared.startsWith("INT")) return DataType::Number;
  if (declared.startsWith("CLOB") || declared.startsWith("LONG")) return DataType::Memo;
  if (declared.startsWith("BLOB") || declared.startsWith("RAW")) return DataType::Blob;
  return DataType::Text;
}

std::vector<ResultColumn> ColumnsOf(const Translation& plan, sqlite3_stmt* statement) {
  if (!plan.Columns.empty()) return plan.Columns;
  std::vector<ResultColumn> columns;
  QSet<QString> names;
  for (int i = 0; i < sqlite3_column_count(statement); ++i) {
    ResultColumn column;
    const QString name = QString::fromUtf8(sqlite3_column_name(statement, i)).toUpper();
    column.Name = name;
    for (int n = 1; names.contains(column.Name); ++n) column.Name = name + '_' + QString::number(n);
    names.insert(column.Name);
    const QByteArray declared = QByteArray(sqlite3_column_decltype(statement, i)).toUpper();
    column.Type = TypeOf(declared);
    const QList<QByteArray> sizes = declared.mid(declared.indexOf('(') + 1).chopped(declared.contains('(') ? 1 : 0).split(',');
    if (column.Type == DataType::Text) column.Size = sizes[0].toInt();
    if (column.Type == DataType::Number) column.Precision = sizes[0].toInt(), column.Scale = sizes.value(1).toInt();
    column.Table = QString::fromUtf8(sqlite3_column_table_name(statement, i)).toUpper();
    column.Column = QString::fromUtf8(sqlite3_column_origin_name(statement, i)).toUpper();
    columns.push_back(column);
  }
  return columns;
}

static void BindValue(sqlite3_stmt* engine, int place, const QVariant& value) {
  const auto text = [&](const QByteArray& bytes) {
    if (bytes.isEmpty()) {
      sqlite3_bind_null(engine, place);
    } else {
      sqlite3_bind_text64(engine, place, bytes.constData(), sqlite3_uint64(bytes.size()), SQLITE_TRANSIENT, SQLITE_UTF8);
    }
  };
  switch (value.typeId()) {
    case QMetaType::UnknownType:
      sqlite3_bind_null(engine, place);
      break;
    case QMetaType::Bool:
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
      sqlite3_bind_int64(engine, place, value.toLongLong());
      break;
    case QMetaType::Double:
      sqlite3_bind_double(engine, place, value.toDouble());
      break;
    case QMetaType::QDate:
    case QMetaType::QDateTime:
      text(CellOfDate(value.toDateTime()));
      break;
    case QMetaType::QByteArray: {
      const auto& bytes = *static_cast<const QByteArray*>(value.constData());
      sqlite3_bind_blob64(engine, place, bytes.constData(), sqlite3_uint64(bytes.size()), SQLITE_TRANSIENT);
      break;
    }
    default:
      text(value.toString().toUtf8());
  }
}

BindPlan ArrangeBinds(sqlite3_stmt* engine, const Translation& plan, ParamList& params) {
  BindPlan places;
  for (const BindPlace& bind : plan.Binds) places.push_back({ params.Find(bind.Name), bind.Type });
  for (int i = 1; plan.Binds.empty() && i <= sqlite3_bind_parameter_count(engine); ++i) {
    const char* name = sqlite3_bind_parameter_name(engine, i);
    places.push_back({ name ? params.Find(QString::fromUtf8(name + 1)) : nullptr, {} });
  }
  return places;
}

void BindValues(sqlite3_stmt* engine, const BindPlan& places, qsizetype run) {
  int place = 0;
  for (const auto& [param, type] : places) {
    ++place;
    if (!param) {
      sqlite3_bind_null(engine, place);
    } else {
      BindValue(engine, place, EngineValue(run < param->Values.size() ? param->Values[run] : param->Value, type));
    }
  }
}

void AddCell(RowSet& rows, sqlite3_value* value) {
  switch (sqlite3_value_type(value)) {
    case SQLITE_NULL:
      rows.AddNull();
      break;
    case SQLITE_INTEGER: {
      char text[24];
      rows.AddCell(text, std::to_chars(text, text + sizeof text, sqlite3_value_int64(value)).ptr - text);
      break;
    }
    case SQLITE_FLOAT: {
      char text[NumberTextSize];
      rows.AddCell(text, WriteNumber(sqlite3_value_double(value), text));
      break;
    }
    default: {
      const auto* bytes = static_cast<const char*>(sqlite3_value_blob(value));
      rows.AddCell(bytes, sqlite3_value_bytes(value));
    }
  }
}

void GiveBack(const QStringList& names, const RowSet& rows, ParamList& params) {
  for (int i = 0; i < names.size(); ++i) {
    Param& param = params[names[i]];
    param.Value = rows.Count() > 0 ? ValueOfCell(rows.Cell(0, i), rows.Columns[size_t(i)].Type) : QVariant();
  }
}
