/*
 * Holds the table of stored routines and runs them by name. StoredProcedure, StoredFunction and
 * StoredTable objects each add one Routine when they are constructed, usually as static objects.
 * FindRoutine and AllRoutines hand out pointers into that table, and CallRoutine uses them to
 * check the parameters, run the body and put the results back.
 */
#include "platform/sql/stored_code.h"

#include "platform/sql/ora_errors.h"

// Made on first use, because static objects in several files register here and their order of
// construction is not fixed. A map keeps its entries in place, so pointers to them survive later
// additions. The kind is part of the key: a procedure and a function may share a name.
static std::map<std::pair<QString, Routine::Kind>, Routine>& Registry() {
  static std::map<std::pair<QString, Routine::Kind>, Routine> routines;
  return routines;
}

static void Add(Routine routine) {
  routine.Name = routine.Name.toUpper();
  for (RoutineParam& param : routine.Params) param.Name = param.Name.toUpper();
  for (ResultColumn& column : routine.Columns) column.Name = column.Name.toUpper();
  // A second routine of the same name and kind replaces the first.
  Registry().insert_or_assign({ routine.Name, routine.What }, std::move(routine));
}

StoredProcedure::StoredProcedure(const QString& name, std::vector<RoutineParam> params, Body body) {
  Add({ .What = Routine::Procedure, .Name = name, .Params = std::move(params), .Run = std::move(body) });
}

StoredFunction::StoredFunction(const QString& name, std::vector<RoutineParam> params, DataType result, Body body) {
  Add({ .What = Routine::Function,
        .Name = name,
        .Params = std::move(params),
        .Result = result,
        .Value = std::move(body) });
}

StoredTable::StoredTable(const QString& name, std::vector<RoutineParam> params, std::vector<ResultColumn> columns,
                         Body body) {
  Add({ .What = Routine::Table,
        .Name = name,
        .Params = std::move(params),
        .Columns = std::move(columns),
        .Rows = std::move(body) });
}

const Routine* FindRoutine(const QStringList& path, Routine::Kind kind) {
  const QString name = path.join('.').toUpper();
  for (const auto& [key, routine] : Registry()) {
    // Either side may carry more leading parts: PKG_AUTH.AUTHENTICATE finds
    // STDOWNER.PKG_AUTH.AUTHENTICATE, and SYS.DBMS_OUTPUT.ENABLE finds DBMS_OUTPUT.ENABLE. The dot
    // makes sure that only whole parts match.
    if (routine.What == kind && (key.first == name || key.first.endsWith('.' + name) || name.endsWith('.' + key.first)))
      return &routine;
  }
  return nullptr;
}

std::vector<const Routine*> AllRoutines() {
  std::vector<const Routine*> all;
  for (const auto& [key, routine] : Registry()) all.push_back(&routine);
  return all;
}

// Refuses a call that lacks a required In or InOut parameter or brings an undeclared one. Out
// parameters may be left out, and the one for the result is never counted as unknown.
static void CheckArguments(const Routine& routine, const ParamList& params) {
  const auto isMissing = [&](const RoutineParam& declared) {
    return !declared.Optional && declared.Direction != ParamDirection::Out &&
           declared.Direction != ParamDirection::Result &&
           std::none_of(params.begin(), params.end(), [&](const Param& param) {
             return param.Name.compare(declared.Name, Qt::CaseInsensitive) == 0;
           });
  };
  const auto isUnknown = [&](const Param& param) {
    return param.Direction != ParamDirection::Result &&
           std::none_of(routine.Params.begin(), routine.Params.end(), [&](const RoutineParam& declared) {
             return param.Name.compare(declared.Name, Qt::CaseInsensitive) == 0;
           });
  };
  if (std::any_of(routine.Params.begin(), routine.Params.end(), isMissing) ||
      std::any_of(params.begin(), params.end(), isUnknown))
    ThrowOra(6553, -1, routine.Name);
}

void CallRoutine(Connection& database, const QString& name, ParamList& params) {
  const QStringList path = name.split('.');
  if (const Routine* procedure = FindRoutine(path, Routine::Procedure)) {
    CheckArguments(*procedure, params);
    for (const RoutineParam& declared : procedure->Params) {
      Param& param = params[declared.Name];
      param.Type = declared.Type;
      param.Direction = declared.Direction;
      // Clears what the caller left there, so the body cannot read it and it does not come back as
      // a result.
      if (declared.Direction == ParamDirection::Out) param.Value = {};
    }
    return procedure->Run(database, params);
  }
  const Routine* function = FindRoutine(path, Routine::Function);
  if (!function) ThrowOra(6550, -1, "PLS-00201: identifier '" + name.toUpper() + "' must be declared");
  const auto isResult = [](const Param& param) {
    return param.Direction == ParamDirection::Result || param.Name.compare("RESULT", Qt::CaseInsensitive) == 0;
  };
  auto result = std::find_if(params.begin(), params.end(), isResult);
  if (result == params.end()) result = params.insert(result, { .Name = "RESULT" });
  // Must be set before CheckArguments: a parameter found only by its name RESULT would otherwise
  // be refused as undeclared.
  result->Direction = ParamDirection::Result;
  result->Type = function->Result;
  CheckArguments(*function, params);
  QVariantList arguments;
  for (const RoutineParam& declared : function->Params) {
    const Param* param = params.Find(declared.Name);
    // An absent optional argument becomes a null, which keeps the others at their declared
    // positions.
    arguments.append(param ? param->Value : QVariant());
  }
  result->Value = function->Value(database, arguments);
}
