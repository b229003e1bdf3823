// What the extension offers to SQL: the functions of the dialect and the stored functions, by the names under which
// the making of a database declares them.
#include "platform/house.h"
#include "platform/sql/extension/backend.h"
#include "platform/sql/extension/routine_connection.h"
#include "platform/sql/server/server_catalogue.h"
#include "platform/sql/stored_calls.h"

// A server function has one fixed result type, so each dialect function is entered four times,
// once per type. The four share one body, and the conversion to the declared type happens later,
// in DatumOf.
static std::map<QString, ServerFunction> AllFunctions() {
  // Set before a function can be looked up, so code that asks Clock gets the time of the
  // statement, or the one set in vantero.now.
  Clock = [] { return DateOfCell(BackendSession().Now); };
  std::map<QString, ServerFunction> all;
  all["ora_version_t"].Scalar = [](FunctionCall& call) { call.Answer(std::string_view(ServerCodeVersion())); };
  for (const EngineFunction* function : DialectFunctions()) {
    for (const DataType result : { DataType::Text, DataType::Number, DataType::Date, DataType::Blob }) {
      all[ServerFunctionName(function->Name, result)].Scalar = [function](FunctionCall& call) { function->Run(call); };
    }
  }
  for (const Routine* routine : AllRoutines()) {
    if (routine->What == Routine::Function) {
      all[routine->Name].Scalar = [routine](FunctionCall& call) {
        CallStoredFunction(*routine, RoutineConnection(), call);
      };
    } else if (routine->What == Routine::Table) {
      all[routine->Name].Table = [routine](FunctionCall& call) {
        return CallStoredTable(*routine, RoutineConnection(), ArgumentsOf(*routine, call));
      };
    }
  }
  return all;
}

const ServerFunction& FindServerFunction(const QString& name) {
  // Built at the first lookup and not changed afterwards, so the pointers that SiteOf keeps into
  // it stay valid.
  static const std::map<QString, ServerFunction> all = AllFunctions();
  const auto found = all.find(name);
  if (found == all.end()) throw Error("the extension has no function " + name);
  return found->second;
}
