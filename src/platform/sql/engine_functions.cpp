/*
 * Connects the dialect's functions, the sequences and the Czech collation to a SQLite connection.
 * RegisterEngineFunctions hands the engine a callback together with its user data. On each call
 * the callback builds an EngineCall, which turns the arguments into SqlValues, runs the function
 * and passes back its result or the text of its exception. The two sequence functions share one
 * map of numbers, which belongs to the connection.
 */
#include "platform/sql/engine_functions.h"

#include "platform/sql/czech_order.h"
#include "platform/sql/engine_call.h"
#include "platform/sql/ora_errors.h"

namespace {

// Used when no session is given, as by the sequence functions. Its empty Now means the time of the
// clock.
const FunctionContext kNoSession;

struct Registered {
  const EngineFunction* Function;
  const FunctionContext* Context;
};

SqlValue ValueOf(sqlite3_value* value) {
  const int type = sqlite3_value_type(value);
  if (type == SQLITE_NULL) return {};
  if (type == SQLITE_INTEGER) return { .What = SqlValue::Integer, .Whole = sqlite3_value_int64(value) };
  if (type == SQLITE_FLOAT) return { .What = SqlValue::Real, .Number = sqlite3_value_double(value) };
  // The pointer is fetched before the length, the order SQLite advises. It is null for an empty
  // blob, which becomes an empty view and not NULL.
  const char* bytes = static_cast<const char*>(sqlite3_value_blob(value));
  return { .What = type == SQLITE_TEXT ? SqlValue::Text : SqlValue::Bytes,
           .Raw = bytes ? std::string_view(bytes, size_t(sqlite3_value_bytes(value))) : std::string_view() };
}

void Run(sqlite3_context* context, int count, sqlite3_value** values) {
  const auto* registered = static_cast<const Registered*>(sqlite3_user_data(context));
  EngineCall call(context, count, values, registered->Context);
  call.Run([&] { registered->Function->Run(call); });
}

using TakenNumbers = std::map<std::string, qint64, std::less<>>;  // the session's last one of each sequence

TakenNumbers& Taken(sqlite3_context* context) { return *static_cast<TakenNumbers*>(sqlite3_user_data(context)); }

// The sequences of a file are rows of a table.
void NextValue(sqlite3_context* context, int count, sqlite3_value** values) {
  EngineCall call(context, count, values);
  call.Run([&] {
    // Raises and reads the number in one statement: a stored 41 becomes 42, and 42 is the answer.
    const char* sql = "UPDATE SEQUENCES SET LAST_NUMBER = LAST_NUMBER + 1 WHERE NAME = ?1 RETURNING LAST_NUMBER";
    sqlite3* engine = sqlite3_context_db_handle(context);
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(engine, sql, -1, &statement, nullptr);
    const auto finalize = qScopeGuard([&] { sqlite3_finalize(statement); });
    // Preparing fails when the file has no SEQUENCES table, which is reported like an unknown
    // sequence. Finalizing a null statement does nothing.
    if (!statement) ThrowOra(2289);
    sqlite3_bind_value(statement, 1, values[0]);
    const int code = sqlite3_step(statement);
    if (code == SQLITE_DONE) ThrowOra(2289);
    if (code != SQLITE_ROW) throw Error(QString::fromUtf8(sqlite3_errmsg(engine)));
    // The number is also kept under the sequence's name, where CurrentValue finds it.
    call.Answer(Taken(context)[std::string(call.Raw(0))] = sqlite3_column_int64(statement, 0));
    // Steps past the returned row, so that the UPDATE has run to its end before it is finalized.
    sqlite3_step(statement);
  });
}

void CurrentValue(sqlite3_context* context, int count, sqlite3_value** values) {
  EngineCall call(context, count, values);
  call.Run([&] {
    // Reads the map and not the table, so a sequence from which this connection has taken no
    // number gives ORA-08002.
    const auto found = Taken(context).find(call.Raw(0));
    if (found == Taken(context).end()) ThrowOra(8002);
    call.Answer(found->second);
  });
}

int Collate(void*, int lengthA, const void* a, int lengthB, const void* b) {
  return CompareCzech(QByteArrayView(static_cast<const char*>(a), lengthA),
                      QByteArrayView(static_cast<const char*>(b), lengthB));
}

}  // namespace

EngineCall::EngineCall(sqlite3_context* context, int count, sqlite3_value** values, const FunctionContext* session)
    : FunctionCall({}, session ? *session : kNoSession), context_(context) {
  for (int i = 0; i < count; ++i) arguments_.append(ValueOf(values[i]));
  // Set only after the last append, since more than eight arguments move the array to other memory
  // and would leave an earlier pointer dangling.
  values_ = { arguments_.data(), size_t(count) };
}

void EngineCall::Deliver() {
  const SqlValue& value = Result();
  switch (value.What) {
    case SqlValue::Null:
      // Nothing to hand over: a SQLite function that sets no result returns NULL.
      return;
    case SqlValue::Integer:
      return sqlite3_result_int64(context_, value.Whole);
    case SqlValue::Real:
      return sqlite3_result_double(context_, value.Number);
    case SqlValue::Text:
      // SQLITE_TRANSIENT makes the engine copy the bytes, which need not outlive this call.
      return sqlite3_result_text64(context_, value.Raw.data(), value.Raw.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
    case SqlValue::Bytes:
      return sqlite3_result_blob64(context_, value.Raw.data(), value.Raw.size(), SQLITE_TRANSIENT);
  }
}

void RegisterEngineFunctions(sqlite3* engine, const FunctionContext* context) {
  for (const EngineFunction* function : DialectFunctions()) {
    // A deterministic function may be worked out once for constant arguments. Volatile ones must
    // not carry the flag, or repeated calls could share one answer.
    const int flags = SQLITE_UTF8 | SQLITE_INNOCUOUS | (function->Volatile ? 0 : SQLITE_DETERMINISTIC);
    sqlite3_create_function_v2(engine, function->Name, function->Arguments, flags, new Registered{ function, context },
                               Run, nullptr, nullptr,
                               [](void* registered) { delete static_cast<Registered*>(registered); });
  }
  // Both sequence functions use this map, but only ora_nextval is registered with a destructor; a
  // second one would free it twice.
  auto* taken = new TakenNumbers;
  sqlite3_create_function_v2(engine, "ora_nextval", 1, SQLITE_UTF8 | SQLITE_INNOCUOUS, taken, NextValue, nullptr,
                             nullptr, [](void* numbers) { delete static_cast<TakenNumbers*>(numbers); });
  sqlite3_create_function(engine, "ora_currval", 1, SQLITE_UTF8 | SQLITE_INNOCUOUS, taken, CurrentValue, nullptr,
                          nullptr);
  RegisterAggregates(engine);
  sqlite3_create_collation_v2(engine, "CZECH", SQLITE_UTF8, nullptr, Collate, nullptr);
  // SQLite's LIKE ignores the case of ASCII letters by default, while Oracle's tells them apart.
  sqlite3_exec(engine, "PRAGMA case_sensitive_like = ON", nullptr, nullptr, nullptr);
}
