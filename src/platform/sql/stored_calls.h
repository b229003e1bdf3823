// Stored functions and table functions as SQL calls them, whichever engine runs it.
#pragma once
#include "platform/sql/function_call.h"
#include "platform/sql/stored_code.h"

// Both throw nothing but DbError. Optional arguments may be missing at the end.
void CallStoredFunction(const Routine& routine, Connection& database, FunctionCall& call);
std::shared_ptr<RowSet> CallStoredTable(const Routine& routine, Connection& database, const QVariantList& arguments);

QVariant ArgumentOf(FunctionCall& call, int i, DataType type);
QVariantList ArgumentsOf(const Routine& routine, FunctionCall& call);
DbError Refusal(const std::exception& error);  // what a routine refuses reaches the caller as the database's error
