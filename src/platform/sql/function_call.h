// One call of a function from SQL: arguments as Oracle reads them, the answer as a database stores it. It knows no
// engine: the file's and the server's each fill it from their own values.
#pragma once
#include <span>

#include "platform/sql/engine_functions.h"

struct SqlValue {
  enum Kind { Null, Integer, Real, Text, Bytes } What = Null;  // a date is a text in its stored shape
  qint64 Whole = 0;
  double Number = 0;
  std::string_view Raw = {};
};

class FunctionCall {
 public:
  FunctionCall(std::span<const SqlValue> values, const FunctionContext& session) : values_(values), session_(session) {}
  FunctionCall(const FunctionCall&) = delete;

  int Count() const { return int(values_.size()); }
  bool Has(int i) const { return !IsNull(i); }
  bool IsNull(int i) const;  // also an empty text or a missing argument
  bool IsNumber(int i) const { return IsInteger(i) || At(i).What == SqlValue::Real; }
  bool IsInteger(int i) const { return At(i).What == SqlValue::Integer; }
  bool IsDate(int i) const;                                // a text in the stored shape of a date
  std::string_view Raw(int i) const { return At(i).Raw; }  // a text or picture as it is stored
  std::string_view Text(int i);  // numbers and dates as Oracle turns them into text; good until the next call for i
  double Number(int i) const;    // ORA-01722 for a text that is no number
  qint64 Integer(int i) const;   // without decimals
  const FunctionContext& Session() const { return session_; }

  void Null() { result_ = {}; }
  void Answer(std::string_view text);  // empty = NULL
  void Answer(double number);          // whole numbers are stored as such
  void Answer(qint64 number) { result_ = { .What = SqlValue::Integer, .Whole = number }; }
  void Answer(int number) { Answer(qint64(number)); }
  void AnswerBytes(std::string_view bytes) { result_ = { .What = SqlValue::Bytes, .Raw = answer_ = bytes }; }
  void AnswerArgument(int i) { result_ = At(i); }
  const SqlValue& Result() const { return result_; }  // NULL until something is answered

 protected:
  std::span<const SqlValue> values_;

 private:
  static const SqlValue kMissing;
  const SqlValue& At(int i) const { return i < Count() ? values_[size_t(i)] : kMissing; }

  const FunctionContext& session_;
  SqlValue result_;
  std::string answer_;                // what result_ looks at
  std::array<std::string, 3> texts_;  // of numbers and dates
};

double TextToNumber(std::string_view text);  // ORA-01722
bool HasDateShape(std::string_view text);    // "YYYY-MM-DD HH:MM:SS"

// A function of the dialect. The same answer for the same arguments lets an engine compute it once.
struct EngineFunction {
  const char* Name;
  int Arguments;  // -1 = any number
  void (*Body)(FunctionCall& call);
  bool Volatile = false;
  bool NullIfNull = true;  // NULL when the first argument is NULL, without a call

  void Run(FunctionCall& call) const {
    if (!NullIfNull || Arguments == 0 || call.Has(0)) Body(call);
  }
};

// Each file of functions lists its own. Both engines take them from DialectFunctions, so a new one needs nothing more.
std::span<const EngineFunction> TextFunctions();
std::span<const EngineFunction> RegexFunctions();
std::span<const EngineFunction> NumberFunctions();
std::span<const EngineFunction> DateFunctions();
std::span<const EngineFunction> ConversionFunctions();
std::span<const EngineFunction> SessionFunctions();
std::vector<const EngineFunction*> DialectFunctions();
