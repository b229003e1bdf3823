// Runs statements on a bare engine and gives their first column, rows separated by "|".
#pragma once
#include <sqlite3.h>

inline std::string EngineAnswer(sqlite3* engine, const std::string& sql) {
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(engine, sql.c_str(), -1, &statement, nullptr) != SQLITE_OK) return sqlite3_errmsg(engine);
  std::string answer;
  int code;
  while ((code = sqlite3_step(statement)) == SQLITE_ROW) {
    const char* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, 0));
    answer += (answer.empty() ? "" : "|") + std::string(text ? text : "NULL");
  }
  if (code != SQLITE_DONE) answer = sqlite3_errmsg(engine);
  sqlite3_finalize(statement);
  return answer;
}
