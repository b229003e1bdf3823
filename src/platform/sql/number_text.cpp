/*
 * Writes doubles as plain decimal text and rounds them to 15 significant digits. WriteNumber does
 * the work on a buffer of the caller, without a closing zero byte; WriteOracleNumber shortens its
 * result and NumberText wraps it. RoundToDecimal goes through the same scientific form and back.
 */
#include "platform/sql/number_text.h"

#include <charconv>

static int Copy(std::string_view text, char* to) {
  std::copy(text.begin(), text.end(), to);
  return int(text.size());
}

int WriteNumber(double value, char* to) {
  // Whole numbers of up to 15 digits are exact as integers and take this short way, which also
  // writes -0.0 as "0".
  if (value == std::trunc(value) && std::fabs(value) < 1e15)
    return int(std::to_chars(to, to + 20, qint64(value)).ptr - to);
  // NaN is neither above nor below 0 and gives an empty text.
  if (!std::isfinite(value)) return Copy(value > 0 ? "~" : value < 0 ? "-~" : "", to);

  // d.ddddde±xx: the digits and the place of the point.
  char text[32];
  // One digit before the point and 14 behind make 15, so 0.1 + 0.2 comes out as 0.3.
  const char* end = std::to_chars(text, text + sizeof text, value, std::chars_format::scientific, 14).ptr;
  const char* mantissa = text + (*text == '-');
  const char* e = std::find(mantissa, end, 'e');
  int exponent = 0;
  // from_chars does not accept a plus sign, so it is stepped over.
  std::from_chars(e + 1 + (e[1] == '+'), end, exponent);
  char digits[16];
  int count = 0;
  for (const char* at = mantissa; at < e; ++at) {
    if (*at != '.') digits[count++] = *at;
  }
  while (count > 1 && digits[count - 1] == '0') --count;

  char* at = to;
  if (value < 0) *at++ = '-';
  // 0.05 has the digits "5" and exponent -2, so one zero follows the point; 12.5 has "125" and
  // exponent 1, so the point goes behind two digits.
  if (exponent < 0) {
    *at++ = '0';
    *at++ = '.';
    at = std::fill_n(at, -exponent - 1, '0');
    at = std::copy(digits, digits + count, at);
  } else if (count <= exponent + 1) {
    at = std::copy(digits, digits + count, at);
    at = std::fill_n(at, exponent + 1 - count, '0');
  } else {
    at = std::copy(digits, digits + exponent + 1, at);
    *at++ = '.';
    at = std::copy(digits + exponent + 1, digits + count, at);
  }
  return int(at - to);
}

int WriteOracleNumber(double value, char* to) {
  const int length = WriteNumber(value, to);
  char* zero = to + (*to == '-');
  if (length < 2 || zero[0] != '0' || zero[1] != '.') return length;
  std::copy(zero + 1, to + length, zero);
  return length - 1;
}

QByteArray NumberText(double value) {
  char text[NumberTextSize];
  return QByteArray(text, WriteNumber(value, text));
}

double RoundToDecimal(double value) {
  if (value == std::trunc(value) || !std::isfinite(value)) return value;
  char text[32];
  const char* end = std::to_chars(text, text + sizeof text, value, std::chars_format::scientific, 14).ptr;
  std::from_chars(text, end, value);
  return value;
}

// Zeros at either end do not count: a 1 with twenty zeros passes, while 1234567890123456 spans 15
// places from first to last digit and is reported.
bool LosesDigits(std::string_view number) {
  const std::string_view whole = number.substr(0, number.find_first_of(".eE"));
  const size_t first = whole.find_first_of("123456789");
  return first != whole.npos && whole.find_last_of("123456789") - first >= 15;
}
