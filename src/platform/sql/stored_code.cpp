#include "platform/sql/stored_code.h"

static std::map<QString, Routine>& Registry() {
  static std::map<QString, Routine> routines;
  return routines;
}

static void Add(Routine routine) {
  routine.Name = routine.Name.toUpper();
  Registry().insert_or_assign(routine.Name, std::move(routine));
}

StoredProcedure::StoredProcedure(const QString& name, std::vector<RoutineParam> params, Body body) {
  Add({ .What = Routine::Procedure, .Name = name, .Params = std::move(params), .Run = std::move(body) });
}

StoredFunction::StoredFunction(const QString& name, std::vector<RoutineParam> params, DataType result, Body body) {
  Add({ .What = Routine::Function, .Name = name, .Params = std::move(params), .Result = result, .Value = std::move(body) });
}

StoredTable::StoredTable(const QString& name, std::vector<RoutineParam> params, std::vector<ResultColumn> columns, Body body) {
  Add({ .What = Routine::Table, .Name = name, .Params = std::move(params), .Columns = std::move(columns), .Rows = std::move(body) });
}

const Routine* FindRoutine(const QStringList& path, Routine::Kind kind) {
  const QString name = path.join('.').toUpper();
  for (const auto& [full, routine] : Registry()) {
    if (routine.What == kind && (full == name || full.endsWith('.' + name))) return &routine;
  }
  return nullptr;
}

std::vector<const Routine*> AllRoutines() {
  std::vector<const Routine*> all;
  for (const auto& [name, routine] : Registry()) all.push_back(&routine);
  return all;
}

void RegisterStoredCode(sqlite3*, Connection&) {}

void CallRoutine(Connection&, const QString& name, ParamList&) { throw DbError("ORA-06550: PLS-00201: identifier '" + name + "' must be declared"); }
