// A call of a function from the engine of the database file: its values go in, the answer or the error goes back.
// The dialect's functions, the aggregates and stored code are called through it.
#pragma once
#include <QVarLengthArray>

#include <sqlite3.h>

#include "platform/sql/function_call.h"

class EngineCall : public FunctionCall {
 public:
  EngineCall(sqlite3_context* context, int count, sqlite3_value** values, const FunctionContext* session = nullptr);

  // Hands the engine what `body` has answered or thrown; false for an error.
  template <class Body>
  bool Run(const Body& body) {
    try {
      body();
      Deliver();
      return true;
    } catch (const std::exception& error) {
      sqlite3_result_error(context_, error.what(), -1);
      return false;
    }
  }

 private:
  void Deliver();
  sqlite3_context* context_;
  QVarLengthArray<SqlValue, 8> arguments_;
};

void RegisterAggregates(sqlite3* engine);
