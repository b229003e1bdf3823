/*
 * Turns values into the server's text form for binds, reads its numbers and bytes back, and sorts
 * the rows of its answers. ServerBindValues and ServerBindTypes both walk plan.Binds from first to
 * last, so entry n of one belongs to entry n of the other. For sorting, RowSorter::Add appends one
 * byte key per row to a single string; Order then compares these keys and yields row numbers,
 * which InOrder uses to build the sorted RowSet. Add must have run for all rows before Order is
 * asked.
 */
#include "platform/sql/server/server_values.h"

#include <bit>
#include <charconv>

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
    // Decoding and encoding again puts replacement characters where the bytes are not valid UTF-8,
    // so the result is valid text.
    return QString::fromUtf8(converted.toByteArray()).toUtf8();
  }
  return converted.toByteArray();
}

// An empty text stands for NULL, so an empty string goes out as NULL too. Bytes become hex, 0A FF
// as \x0aff, and this happens before the check for zero bytes, which a BLOB may contain.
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
    // A parameter with fewer Values than runs falls back to its single Value, which thus repeats
    // in each further run.
    values.push_back(ServerText(run < param->Values.size() ? param->Values[run] : param->Value, bind.Type));
  }
  return values;
}

std::vector<DataType> ServerBindTypes(const Translation& plan) {
  std::vector<DataType> types;
  for (const BindPlace& bind : plan.Binds) types.push_back(bind.Type.value_or(DataType::Text));
  return types;
}

// Cuts only behind a decimal point: "5.50" becomes "5.5", "3.00" first "3." and then "3", while
// "100" and anything with an exponent stay as they are. The result points into the caller's text.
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
  // Whole only if the digits were read to the very end: "5.5" stops at the point, and a number
  // beyond 64 bits reports an error. Both become Real.
  if (whole.ec == std::errc() && whole.ptr == end) return value;
  return { .What = SqlValue::Real, .Number = TextToNumber(text) };
}

void AddServerNumber(RowSet& rows, QByteArrayView text) {
  const std::string_view number = WithoutLastZeros({ text.data(), size_t(text.size()) });
  // Up to 15 characters, sign and point included, are copied as they came, and so are whole
  // numbers of any length. A longer fraction such as 0.33333333333333333333 is rounded through a
  // double.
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

// Highest byte first, so that comparing bytes gives the same order as comparing the numbers.
static void AddKey(std::string& key, quint64 number) {
  for (int bits = 56; bits >= 0; bits -= 8) key += char(number >> bits);
}

// Such a number sorts as a whole one without a sign.
static void AddSigned(std::string& key, qint64 number) { AddKey(key, quint64(number) ^ 1ull << 63); }

// The key has 16 bytes: the double, then what the double lost. 9007199254740993 rounds to
// 9007199254740992, so its second half holds 1 and it sorts behind its neighbour. The limit of
// 9e18 keeps the cast back to qint64 in range.
static void AddNumberKey(std::string& key, QByteArrayView text) {
  const SqlValue value = NumberOfServer({ text.data(), size_t(text.size()) });
  const double number = value.What == SqlValue::Integer ? double(value.Whole) : value.Number;
  // Adding 0.0 turns -0.0 into 0.0, so both zeros get the same key.
  const auto bits = std::bit_cast<qint64>(number + 0.0);
  // The bits of negative doubles grow as the value falls; the subtraction reverses them and puts
  // them below zero, -2.0 before -1.0.
  AddSigned(key, bits < 0 ? std::numeric_limits<qint64>::min() - bits : bits);
  // A double does not tell the longest whole numbers apart.
  AddSigned(key, value.What == SqlValue::Integer && std::fabs(number) < 9e18 ? value.Whole - qint64(number) : 0);
}

void RowSorter::Add(const std::function<QByteArrayView(int column)>& cell) {
  for (const SortColumn& column : columns_) {
    const QByteArrayView text = cell(column.Place);
    // This byte settles where NULL goes: 0 before and 2 behind the 1 of a value. It lies before
    // `begin`, so Descending does not flip it.
    keys_ += text.isEmpty() ? (column.NullsFirst ? '\0' : '\2') : '\1';
    if (text.isEmpty()) continue;
    const size_t begin = keys_.size();
    if (column.Type == DataType::Text) {  // no key of a text is the beginning of another
      const QByteArray key = CzechSortKey(text);
      keys_.append(key.data(), size_t(key.size()));
    } else if (column.Type == DataType::Date) {
      // The closing zero byte keeps a shorter date from being the beginning of a longer one, which
      // would let the next column decide.
      keys_.append(text.data(), size_t(text.size())) += '\0';
    } else {
      AddNumberKey(keys_, text);
    }
    if (column.Descending) {
      // Inverting the bytes reverses their order; this works because no key within a column is the
      // beginning of another.
      for (size_t i = begin; i < keys_.size(); ++i) keys_[i] = char(~keys_[i]);
    }
  }
  ends_.push_back(keys_.size());
}

std::vector<int> RowSorter::Order() const {
  struct Row {
    quint64 First = 0;  // the beginning of the key, which mostly decides
    std::string_view Key = {};
    int Number = 0;
  };
  std::vector<Row> rows;
  rows.reserve(ends_.size());
  size_t begin = 0;
  for (const size_t end : ends_) {
    Row& row = rows.emplace_back(0, std::string_view(keys_).substr(begin, end - begin), int(rows.size()));
    // Takes the first eight bytes as one number, highest first, with zeros behind a shorter key.
    // Rows that tie here are compared by the whole key.
    for (size_t i = 0; i < 8; ++i) row.First = row.First << 8 | (i < row.Key.size() ? uchar(row.Key[i]) : 0);
    begin = end;
  }
  std::ranges::sort(rows, [](const Row& a, const Row& b) {
    if (a.First != b.First) return a.First < b.First;
    const int compared = a.Key.compare(b.Key);
    // The sort itself is not stable; the row number keeps equal rows in the order they came.
    return compared ? compared < 0 : a.Number < b.Number;
  });
  std::vector<int> order;
  order.reserve(rows.size());
  for (const Row& row : rows) order.push_back(row.Number);
  return order;
}

// `order` must name each row exactly once. Then a sorted one means that nothing moves, and the
// caller gets the same RowSet back, not a copy.
std::shared_ptr<RowSet> InOrder(const std::shared_ptr<RowSet>& rows, const std::vector<int>& order) {
  if (std::ranges::is_sorted(order)) return rows;
  auto sorted = std::make_shared<RowSet>();
  sorted->Columns = rows->Columns;
  for (const int row : order) {
    for (int i = 0; i < int(rows->Columns.size()); ++i) sorted->AddCell(rows->Cell(row, i));
    sorted->EndRow();
  }
  return sorted;
}
