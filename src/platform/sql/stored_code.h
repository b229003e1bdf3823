// Registers the database's stored code by name: procedures, functions and table functions written in C++.
// database/routines/ holds them; SQL and blocks find them here without regard to case.
#pragma once
#include "platform/sql/connection.h"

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
