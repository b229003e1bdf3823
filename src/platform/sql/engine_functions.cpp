#include "platform/sql/engine_functions.h"

#include <charconv>

#include "platform/house.h"
#include "platform/sql/czech_order.h"
#include "platform/sql/date_formats.h"
#include "platform/sql/function_call.h"
#include "platform/sql/number_text.h"
#include "platform/sql/ora_errors.h"

namespace {

struct Registered {
  void (*Body)(FunctionCall& call);
  bool NullIfNull;
  const FunctionContext* Context;
};

void Run(sqlite3_context* context, int count, sqlite3_value** values) {
  const auto* function = static_cast<const Registered*>(sqlite3_user_data(context));
  FunctionCall call(context, count, values);
  if (function->NullIfNull && call.IsNull(0)) return;
  try {
    function->Body(call);
  } catch (const std::exception& error) {
    call.Fail(error);
  }
}

int Collate(void*, int lengthA, const void* a, int lengthB, const void* b) {
  return CompareCzech(QByteArrayView(static_cast<const char*>(a), lengthA),
                      QByteArrayView(static_cast<const char*>(b), lengthB));
}

}  // namespace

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
  if (text.size() > 1 && text.front() == '+' && text[1] != '-') text.remove_prefix(1);
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // "inf", "nan".
  const bool letters = !text.empty() && std::isalpha(uchar(text[text.front() == '-' && text.size() > 1]));
  if (error != std::errc() || end != text.data() + text.size() || letters) ThrowOra(1722);
  return number;
}

const FunctionContext& FunctionCall::Session() const {
  static const FunctionContext plain;
  const auto* function = static_cast<const Registered*>(sqlite3_user_data(context_));
  return function->Context ? *function->Context : plain;
}

bool FunctionCall::IsNull(int i) const {
  if (i >= count_) return true;
  const int type = sqlite3_value_type(values_[i]);
  return type == SQLITE_NULL || (type == SQLITE_TEXT && sqlite3_value_bytes(values_[i]) == 0);
}

std::string_view FunctionCall::Raw(int i) const {
  const char* bytes = static_cast<const char*>(sqlite3_value_blob(values_[i]));
  return bytes ? std::string_view(bytes, size_t(sqlite3_value_bytes(values_[i]))) : std::string_view();
}

bool FunctionCall::IsDate(int i) const { return sqlite3_value_type(values_[i]) == SQLITE_TEXT && HasDateShape(Raw(i)); }

std::string_view FunctionCall::Text(int i) {
  if (IsInteger(i)) return texts_[size_t(i) % texts_.size()] = std::to_string(sqlite3_value_int64(values_[i]));
  if (IsNumber(i)) {
    std::string& text = texts_[size_t(i) % texts_.size()];
    text.resize(NumberTextSize);
    text.resize(size_t(WriteOracleNumber(sqlite3_value_double(values_[i]), text.data())));
    return text;
  }
  const std::string_view raw = Raw(i);
  if (!HasDateShape(raw)) return raw;
  std::string& text = texts_[size_t(i) % texts_.size()];
  return text = { raw[8], raw[9], '.', raw[5], raw[6], '.', raw[0], raw[1], raw[2], raw[3] };
}

double FunctionCall::Number(int i) const {
  return IsNumber(i) ? sqlite3_value_double(values_[i]) : TextToNumber(Raw(i));
}

qint64 FunctionCall::Integer(int i) const {
  // Can change its sign.
  if (IsInteger(i)) return std::max(sqlite3_value_int64(values_[i]), -std::numeric_limits<sqlite3_int64>::max());
  return qint64(std::clamp(Number(i), -9e18, 9e18));
}

void FunctionCall::Answer(std::string_view text) {
  if (text.empty()) {
    Null();
  } else {
    sqlite3_result_text64(context_, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
  }
}

void FunctionCall::Answer(double number) {
  if (number == std::trunc(number) && std::fabs(number) < 9e15) {
    sqlite3_result_int64(context_, qint64(number));
  } else if (std::isfinite(number)) {
    sqlite3_result_double(context_, number);
  } else {
    ThrowOra(1426);
  }
}

void RegisterFunctions(sqlite3* engine, const FunctionContext* context, std::span<const EngineFunction> functions) {
  for (const EngineFunction& function : functions) {
    const int flags = SQLITE_UTF8 | SQLITE_INNOCUOUS | (function.Volatile ? 0 : SQLITE_DETERMINISTIC);
    sqlite3_create_function_v2(engine, function.Name, function.Arguments, flags,
                               new Registered{ function.Body, function.NullIfNull && function.Arguments != 0, context },
                               Run, nullptr, nullptr,
                               [](void* registered) { delete static_cast<Registered*>(registered); });
  }
}

void RegisterEngineFunctions(sqlite3* engine, const FunctionContext* context) {
  RegisterTextFunctions(engine, context);
  RegisterRegexFunctions(engine, context);
  RegisterNumberFunctions(engine, context);
  RegisterDateFunctions(engine, context);
  RegisterConversionFunctions(engine, context);
  RegisterSessionFunctions(engine, context);
  RegisterAggregates(engine);
  sqlite3_create_collation_v2(engine, "CZECH", SQLITE_UTF8, nullptr, Collate, nullptr);
  sqlite3_exec(engine, "PRAGMA case_sensitive_like = ON", nullptr, nullptr, nullptr);
}
