// One call of a function from the engine: arguments as Oracle reads them, the answer as the engine stores it.
// Only the files of the dialect's functions use it.
#pragma once
#include <sqlite3.h>

#include <span>

#include "platform/sql/engine_functions.h"

class FunctionCall {
 public:
  FunctionCall(sqlite3_context* context, int count, sqlite3_value** values)
      : context_(context), count_(count), values_(values) {}

  int Count() const { return count_; }
  bool Has(int i) const { return !IsNull(i); }
  bool IsNull(int i) const;  // also an empty text or a missing argument
  bool IsNumber(int i) const { return IsNumeric(sqlite3_value_type(values_[i])); }
  bool IsInteger(int i) const { return sqlite3_value_type(values_[i]) == SQLITE_INTEGER; }
  bool IsDate(int i) const;           // a text in the stored shape of a date
  std::string_view Raw(int i) const;  // a text or picture as it is stored
  std::string_view Text(int i);  // numbers and dates as Oracle turns them into text; good until the next call for i
  double Number(int i) const;    // ORA-01722 for a text that is no number
  qint64 Integer(int i) const;   // without decimals
  const FunctionContext& Session() const;
  sqlite3* Engine() const { return sqlite3_context_db_handle(context_); }

  void Null() { sqlite3_result_null(context_); }
  void Answer(std::string_view text);  // empty = NULL
  void Answer(double number);          // whole numbers are stored as such
  void Answer(qint64 number) { sqlite3_result_int64(context_, number); }
  void Answer(int number) { sqlite3_result_int64(context_, number); }
  void AnswerBytes(std::string_view bytes) {
    sqlite3_result_blob64(context_, bytes.data(), bytes.size(), SQLITE_TRANSIENT);
  }
  void AnswerArgument(int i) { sqlite3_result_value(context_, values_[i]); }
  void Fail(const std::exception& error) { sqlite3_result_error(context_, error.what(), -1); }

 private:
  static bool IsNumeric(int type) { return type == SQLITE_INTEGER || type == SQLITE_FLOAT; }
  sqlite3_context* context_;
  int count_;
  sqlite3_value** values_;
  std::array<std::string, 3> texts_;  // of numbers and dates
};

double TextToNumber(std::string_view text);  // ORA-01722
bool HasDateShape(std::string_view text);    // "YYYY-MM-DD HH:MM:SS"

// What a file of functions registers. The same answer for the same arguments lets the engine compute it once.
struct EngineFunction {
  const char* Name;
  int Arguments;  // -1 = any number
  void (*Body)(FunctionCall& call);
  bool Volatile = false;
  bool NullIfNull = true;  // NULL when the first argument is NULL, without a call
};
void RegisterFunctions(sqlite3* engine, const FunctionContext* context, std::span<const EngineFunction> functions);

// Each file of functions has one of these; RegisterEngineFunctions calls them all.
void RegisterTextFunctions(sqlite3* engine, const FunctionContext* context);
void RegisterRegexFunctions(sqlite3* engine, const FunctionContext* context);
void RegisterNumberFunctions(sqlite3* engine, const FunctionContext* context);
void RegisterDateFunctions(sqlite3* engine, const FunctionContext* context);
void RegisterConversionFunctions(sqlite3* engine, const FunctionContext* context);
void RegisterSessionFunctions(sqlite3* engine, const FunctionContext* context);
void RegisterAggregates(sqlite3* engine);
