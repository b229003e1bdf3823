#include "platform/sql/engine_functions.h"

void RegisterEngineFunctions(sqlite3*, const FunctionContext*) {}
