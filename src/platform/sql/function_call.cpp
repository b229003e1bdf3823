/*
 * Reads the arguments of a SQL call the way Oracle does and holds its answer. The readers convert
 * on demand between integers, reals, texts and dates, which are texts of a fixed shape. Answers
 * are copied into the call, apart from an argument passed through unchanged, which still looks at
 * the caller's bytes.
 */
#include "platform/sql/function_call.h"

#include <charconv>

#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

// Only the shape is checked: "2024-13-45 99:99:99" passes.
bool HasDateShape(std::string_view text) {
  if (text.size() != 19 || text[4] != '-' || text[7] != '-' || text[10] != ' ' || text[13] != ':' || text[16] != ':')
    return false;
  for (const int i : { 0, 1, 2, 3, 5, 6, 8, 9, 11, 12, 14, 15, 17, 18 }) {
    if (text[i] < '0' || text[i] > '9') return false;
  }
  return true;
}

double TextToNumber(std::string_view text) {
  while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
  while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
  // from_chars knows no leading plus. "+5" is read as 5, while "+-5" keeps its plus and is
  // refused.
  if (text.size() > 1 && text.front() == '+' && text[1] != '-') text.remove_prefix(1);
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // "inf", "nan".
  const bool letters = !text.empty() && std::isalpha(uchar(text[text.front() == '-' && text.size() > 1]));
  // The whole text must be used up, so "12a" is refused, and an empty text as well.
  if (error != std::errc() || end != text.data() + text.size() || letters) ThrowOra(1722);
  return number;
}

const SqlValue FunctionCall::kMissing;

bool FunctionCall::IsNull(int i) const {
  return At(i).What == SqlValue::Null || (At(i).What == SqlValue::Text && Raw(i).empty());
}

bool FunctionCall::IsDate(int i) const { return At(i).What == SqlValue::Text && HasDateShape(Raw(i)); }

std::string_view FunctionCall::Text(int i) {
  // Three texts can be held at a time: Text(3) uses the slot of Text(0) again.
  std::string& text = texts_[size_t(i) % texts_.size()];
  if (IsInteger(i)) return text = std::to_string(At(i).Whole);
  if (IsNumber(i)) {
    text.resize(NumberTextSize);
    text.resize(size_t(WriteOracleNumber(At(i).Number, text.data())));
    return text;
  }
  const std::string_view raw = Raw(i);
  if (!HasDateShape(raw)) return raw;
  // "2024-03-05 10:00:00" becomes "05.03.2024"; the time is dropped.
  return text = { raw[8], raw[9], '.', raw[5], raw[6], '.', raw[0], raw[1], raw[2], raw[3] };
}

double FunctionCall::Number(int i) const {
  if (IsInteger(i)) return double(At(i).Whole);
  return IsNumber(i) ? At(i).Number : TextToNumber(Raw(i));
}

qint64 FunctionCall::Integer(int i) const {
  if (IsInteger(i)) return std::max(At(i).Whole, -std::numeric_limits<qint64>::max());  // can change its sign
  // The limits lie inside the 64-bit range, as converting a double beyond it is undefined.
  // Decimals are cut towards zero: -2.9 gives -2.
  return qint64(std::clamp(Number(i), -9e18, 9e18));
}

void FunctionCall::Answer(std::string_view text) {
  if (text.empty()) return Null();
  result_ = { .What = SqlValue::Text, .Raw = answer_ = text };
}

void FunctionCall::Answer(double number) {
  // Below 9e15 a double holds whole numbers exactly, so 3.0 is stored as the integer 3. Infinity
  // and NaN fail this test and end in the error below.
  if (number == std::trunc(number) && std::fabs(number) < 9e15) return Answer(qint64(number));
  if (!std::isfinite(number)) ThrowOra(1426);
  result_ = { .What = SqlValue::Real, .Number = number };
}

std::vector<const EngineFunction*> DialectFunctions() {
  std::vector<const EngineFunction*> all;
  for (const auto list :
       { TextFunctions, RegexFunctions, NumberFunctions, DateFunctions, ConversionFunctions, SessionFunctions }) {
    for (const EngineFunction& function : list()) all.push_back(&function);
  }
  return all;
}
