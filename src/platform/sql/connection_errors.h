// What the engine says in its own words becomes an Oracle error with number, text and kind. Connection throws through
// here.
#pragma once

struct sqlite3;

// The error that `engine` met last. `inserting`: a row was being inserted, not updated.
DbError EngineError(sqlite3* engine, const QString& sql, bool inserting = false);
