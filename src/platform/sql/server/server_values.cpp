#include "platform/sql/server/server_values.h"

#include <charconv>
#include <numeric>

#include "platform/sql/connection.h"
#include "platform/sql/czech_order.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"
#include "platform/sql/translation.h"

const char* ServerTypeName(DataType type) {
  switch (type) {
    case DataType::Number:
      return "numeric";
    case DataType::Date:
      return "timestamp";
    case DataType::Blob:
      return "bytea";
    default:
      return "text";
  }
}

unsigned ServerTypeNumber(DataType type) {
  switch (type) {
    case DataType::Number:
      return 1700;
    case DataType::Date:
      return 1114;
    case DataType::Blob:
      return 17;
    default:
      return 25;
  }
}

static QByteArray PlainText(const QVariant& value, std::optional<DataType> type) {
  if (value.typeId() == QMetaType::QDateTime && (!type || type == DataType::Date)) {
    return CellOfDate(value.toDateTime());
  }
  const QVariant converted = EngineValue(value, type);
  if (converted.typeId() == QMetaType::Double) return NumberText(converted.toDouble());
  // The bytes of a file may be meant for a CLOB.
  if (converted.typeId() == QMetaType::QByteArray && type != DataType::Blob) {
    return QString::fromUtf8(converted.toByteArray()).toUtf8();
  }
  return converted.toByteArray();
}

static QByteArray ServerText(const QVariant& value, std::optional<DataType> type) {
  const QByteArray text = PlainText(value, type);
  if (text.isEmpty()) return {};
  if (type == DataType::Blob) return "\\x" + text.toHex();
  if (text.contains('\0')) ThrowOra(911);  // it would cut the text off in silence
  return text;
}

std::vector<QByteArray> ServerBindValues(const Translation& plan, ParamList& params, qsizetype run) {
  std::vector<QByteArray> values;
  values.reserve(plan.Binds.size());
  for (const BindPlace& bind : plan.Binds) {
    const Param* param = params.Find(bind.Name);
    if (!param) ThrowOra(1008);
    values.push_back(ServerText(run < param->Values.size() ? param->Values[run] : param->Value, bind.Type));
  }
  return values;
}

std::vector<DataType> ServerBindTypes(const Translation& plan) {
  std::vector<DataType> types;
  for (const BindPlace& bind : plan.Binds) types.push_back(bind.Type.value_or(DataType::Text));
  return types;
}

static std::string_view WithoutLastZeros(std::string_view number) {
  if (number.find('.') == std::string_view::npos || number.find('e') != std::string_view::npos) return number;
  number = number.substr(0, number.find_last_not_of('0') + 1);
  if (number.ends_with('.')) number.remove_suffix(1);
  return number;
}

SqlValue NumberOfServer(std::string_view text) {
  text = WithoutLastZeros(text);
  const char* end = text.data() + text.size();
  SqlValue value{ .What = SqlValue::Integer };
  const auto whole = std::from_chars(text.data(), end, value.Whole);
  if (whole.ec == std::errc() && whole.ptr == end) return value;
  return { .What = SqlValue::Real, .Number = TextToNumber(text) };
}

void AddServerNumber(RowSet& rows, QByteArrayView text) {
  const std::string_view number = WithoutLastZeros({ text.data(), size_t(text.size()) });
  const bool exact = number.size() <= 15 || number.find('.') == std::string_view::npos;
  if (exact && number.find('e') == std::string_view::npos) {
    return rows.AddCell(number.data(), qsizetype(number.size()));
  }
  char shown[NumberTextSize];
  rows.AddCell(shown, WriteNumber(TextToNumber(number), shown));
}

QByteArray BytesOfServer(QByteArrayView text) {
  return text.size() < 2 ? QByteArray() : QByteArray::fromHex(text.sliced(2).toByteArray());
}

// For each cell a number that sorts as the cell is to be sorted.
static std::vector<qint64> Ranks(const std::vector<QByteArrayView>& cells, const SortColumn& column) {
  std::vector<qint64> ranks(cells.size());
  bool whole = column.Type == DataType::Number;
  std::vector<int> filled;
  for (size_t row = 0; row < cells.size(); ++row) {
    const QByteArrayView text = cells[row];
    if (text.isEmpty()) continue;
    filled.push_back(int(row));
    whole = whole && text.size() < 19 && std::from_chars(text.begin(), text.end(), ranks[row]).ptr == text.end();
  }
  const auto rankBy = [&](const auto& keyOf) {
    std::vector<decltype(keyOf(cells[0]))> keys(cells.size());
    for (const int row : filled) keys[size_t(row)] = keyOf(cells[size_t(row)]);
    std::ranges::sort(filled, [&](int a, int b) { return keys[size_t(a)] < keys[size_t(b)]; });
    qint64 rank = 0;
    for (size_t i = 0; i < filled.size(); ++i) {
      if (i > 0 && keys[size_t(filled[i - 1])] < keys[size_t(filled[i])]) ++rank;
      ranks[size_t(filled[i])] = rank;
    }
  };
  if (column.Type == DataType::Text) {
    rankBy([](QByteArrayView text) { return CzechSortKey(text).toStdString(); });
  } else if (column.Type == DataType::Date) {
    rankBy([](QByteArrayView text) { return std::string_view(text.begin(), text.end()); });
  } else if (!whole) {
    rankBy([](QByteArrayView text) { return TextToNumber(std::string_view(text.begin(), text.end())); });
  }
  using Limits = std::numeric_limits<qint64>;
  for (size_t row = 0; row < cells.size(); ++row) {
    if (column.Descending) ranks[row] = -ranks[row];
    if (cells[row].isEmpty()) ranks[row] = column.NullsFirst ? Limits::min() : Limits::max();
  }
  return ranks;
}

std::vector<int> RowOrder(int count, const std::vector<SortColumn>& columns,
                          const std::function<QByteArrayView(int row, int column)>& cell) {
  std::vector<int> order(static_cast<size_t>(count));
  std::iota(order.begin(), order.end(), 0);
  if (columns.empty() || count < 2) return order;
  std::vector<std::vector<QByteArrayView>> cells(columns.size(), std::vector<QByteArrayView>(order.size()));
  for (const int row : order) {
    for (size_t i = 0; i < columns.size(); ++i) cells[i][size_t(row)] = cell(row, columns[i].Place);
  }
  std::vector<qint64> keys(order.size() * columns.size());
  for (size_t i = 0; i < columns.size(); ++i) {
    const std::vector<qint64> ranks = Ranks(cells[i], columns[i]);
    for (size_t row = 0; row < ranks.size(); ++row) keys[row * columns.size() + i] = ranks[row];
  }
  const auto keysOf = [&](int row) { return std::span(keys).subspan(size_t(row) * columns.size(), columns.size()); };
  std::stable_sort(order.begin(), order.end(),
                   [&](int a, int b) { return std::ranges::lexicographical_compare(keysOf(a), keysOf(b)); });
  return order;
}
