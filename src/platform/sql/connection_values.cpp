/*
 * Carries values between parameters, prepared statements and answer rows. ArrangeBinds resolves
 * the statement's places to parameters once; BindValues then binds them for each run, with
 * BindValue choosing the SQLite type. In the other direction AddCell writes an engine value into a
 * row as text, and GiveBack puts the first row back into parameters. A bind plan holds pointers to
 * the parameters, so it may be used only while they stay where they are.
 */
#include "platform/sql/connection_values.h"

#include <QStringEncoder>
#include <QVarLengthArray>

#include <charconv>

#include <sqlite3.h>

#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

// Empty text becomes NULL, as Oracle has no empty strings.
static void BindText(sqlite3_stmt* engine, int place, const QString& text) {
  if (text.isEmpty()) {
    sqlite3_bind_null(engine, place);
    return;
  }
  if (text.contains(QChar(0))) ThrowOra(911);  // a server cannot store it
  QStringEncoder encode(QStringEncoder::Utf8);
  QVarLengthArray<char, 512> bytes(encode.requiredSpace(text.size()));
  // The buffer ends with this function, so SQLITE_TRANSIENT makes SQLite take its own copy.
  sqlite3_bind_text64(engine, place, bytes.data(),
                      sqlite3_uint64(encode.appendToBuffer(bytes.data(), text) - bytes.data()), SQLITE_TRANSIENT,
                      SQLITE_UTF8);
}

static void BindNumber(sqlite3_stmt* engine, int place, double number) {
  // Whole numbers go in as integers, so 5.0 is bound as 5. Below 1e15 a double still holds each
  // whole number exactly; fractions, larger numbers and infinities stay doubles.
  if (number == std::trunc(number) && std::fabs(number) < 1e15) {
    sqlite3_bind_int64(engine, place, qint64(number));
  } else {
    sqlite3_bind_double(engine, place, number);
  }
}

// Most values already are of the type that the statement wants; the others are converted.
static void BindValue(sqlite3_stmt* engine, int place, const QVariant& value, std::optional<DataType> type) {
  // Without a wanted type both are true, and the value is bound as what it is.
  const bool asNumber = !type || type == DataType::Number,
             asText = !type || type == DataType::Text || type == DataType::Memo;
  const void* data = value.constData();
  switch (value.typeId()) {
    case QMetaType::UnknownType:
      sqlite3_bind_null(engine, place);
      return;
    case QMetaType::QString:
      if (asText) return BindText(engine, place, *static_cast<const QString*>(data));
      break;
    case QMetaType::QByteArray:  // the bytes of a file for a CLOB
      if (type == DataType::Text || type == DataType::Memo)
        return BindText(engine, place, QString::fromUtf8(*static_cast<const QByteArray*>(data)));
      break;
    case QMetaType::Int:
      if (!asNumber) break;
      sqlite3_bind_int64(engine, place, *static_cast<const int*>(data));
      return;
    case QMetaType::LongLong:
      if (!asNumber) break;
      sqlite3_bind_int64(engine, place, *static_cast<const qint64*>(data));
      return;
    case QMetaType::Double:
      if (asNumber) return BindNumber(engine, place, *static_cast<const double*>(data));
      break;
    case QMetaType::QDateTime:
      if (type && type != DataType::Date) break;
      if (const QByteArray date = CellOfDate(*static_cast<const QDateTime*>(data)); !date.isEmpty()) {
        sqlite3_bind_text(engine, place, date.constData(), int(date.size()), SQLITE_TRANSIENT);
      } else {
        sqlite3_bind_null(engine, place);
      }
      return;
  }
  // Reached by each value whose own type is not the wanted one, or has no case above.
  const QVariant converted = EngineValue(value, type);
  switch (converted.typeId()) {
    case QMetaType::UnknownType:
      sqlite3_bind_null(engine, place);
      break;
    case QMetaType::Double:
      sqlite3_bind_double(engine, place, converted.toDouble());
      break;
    case QMetaType::QByteArray: {
      const QByteArray bytes = converted.toByteArray();
      sqlite3_bind_blob64(engine, place, bytes.constData(), sqlite3_uint64(bytes.size()), SQLITE_TRANSIENT);
      break;
    }
    case QMetaType::QString:
      BindText(engine, place, converted.toString());
      break;
    default:
      sqlite3_bind_int64(engine, place, converted.toLongLong());
  }
}

// The order of plan.Binds is the order of the places, so a name that occurs twice there gets two
// entries.
BindPlan ArrangeBinds(const Translation& plan, ParamList& params) {
  BindPlan places;
  places.reserve(plan.Binds.size());
  for (const BindPlace& bind : plan.Binds) {
    places.push_back({ params.Find(bind.Name), bind.Type });
    if (!places.back().Value) ThrowOra(1008);
  }
  return places;
}

void BindValues(sqlite3_stmt* engine, const BindPlan& places, qsizetype run) {
  // SQLite counts places from 1, hence the increment before each use.
  int place = 0;
  for (const auto& [param, type] : places)
    BindValue(engine, ++place, run < param->Values.size() ? param->Values[run] : param->Value, type);
}

void AddCell(RowSet& rows, sqlite3_value* value) {
  switch (sqlite3_value_type(value)) {
    case SQLITE_NULL:
      rows.AddNull();
      break;
    case SQLITE_INTEGER: {
      // The longest is -9223372036854775808 with 20 characters; the length is passed on, so no
      // closing zero is needed.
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
      // The pointer is fetched before the length, the order SQLite recommends, as fetching may
      // convert the value.
      const auto* bytes = static_cast<const char*>(sqlite3_value_blob(value));
      rows.AddCell(bytes, sqlite3_value_bytes(value));
    }
  }
}

// Column i belongs to names[i], so the rows need at least as many columns as there are names.
// Without a row the parameters become null instead of keeping their old values.
void GiveBack(const QStringList& names, const RowSet& rows, ParamList& params) {
  for (int i = 0; i < names.size(); ++i) {
    Param& param = params[names[i]];
    param.Value = rows.Count() > 0 ? ValueOfCell(rows.Cell(0, i), rows.Columns[size_t(i)].Type) : QVariant();
  }
}
