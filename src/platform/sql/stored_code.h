// Registers the database's stored code by name: procedures, functions and table functions written in C++.
// database/routines/ holds them; SQL and blocks find them here without regard to case.
#pragma once
#include "platform/sql/connection.h"

struct sqlite3;

struct RoutineParam {
  QString Name;
  DataType Type = DataType::Text;
  ParamDirection Direction = ParamDirection::In;
  bool Optional = false;
};

// A name may carry schema and package ("STDOWNER.PKG_AUTH.AUTHENTICATE"); callers may leave the schema out.
struct StoredProcedure {
  using Body = std::function<void(Connection& database, ParamList& params)>;
  StoredProcedure(const QString& name, std::vector<RoutineParam> params, Body body);
};

struct StoredFunction {  // a value in SQL; also callable as a procedure with the parameter RESULT
  using Body = std::function<QVariant(Connection& database, const QVariantList& arguments)>;
  StoredFunction(const QString& name, std::vector<RoutineParam> params, DataType result, Body body);
};

struct StoredTable {  // TABLE(f(…)) in a FROM
  using Body = std::function<void(Connection& database, const QVariantList& arguments, RowSet& rows)>;
  StoredTable(const QString& name, std::vector<RoutineParam> params, std::vector<ResultColumn> columns, Body body);
};

// What the binder and the emitter ask.
struct Routine {
  enum Kind { Procedure, Function, Table } What;
  QString Name = {};  // upper case, with schema and package; also its name for the engine: write it in double quotes
  std::vector<RoutineParam> Params = {};
  DataType Result = DataType::Text;        // of a function
  std::vector<ResultColumn> Columns = {};  // of a table function
  StoredProcedure::Body Run = {};
  StoredFunction::Body Value = {};
  StoredTable::Body Rows = {};
};
const Routine* FindRoutine(const QStringList& path, Routine::Kind kind);  // null when there is none
std::vector<const Routine*> AllRoutines();                                // by name

// In SQL a function is "NAME"(a, b), a table function "NAME"(a, b) in a FROM, whose arguments may come from the
// tables before it. Arguments stand in the order of Params; optional ones may be missing at the end.
void RegisterStoredCode(sqlite3* engine, Connection& database);

// Runs a procedure or function for Connection::Call: parameters by name, out values come back in them.
void CallRoutine(Connection& database, const QString& name, ParamList& params);
