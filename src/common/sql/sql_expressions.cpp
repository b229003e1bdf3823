/*
 * Puts SQL function calls together as text, inserting each argument unchanged, so callers must
 * quote texts themselves.
 */
#include "common/sql/sql_expressions.h"

QString MakeSqlSubstr(const QString& expression, int start, int length) {
  // The outer blanks keep the call apart from neighbouring words. SROC, 1 and 4 give "
  // substr(SROC,1,4) ".
  return " substr(" + expression + "," + QString::number(start) + (length == -1 ? "" : "," + QString::number(length)) +
         ") ";
}

QString SqlToChar(const QString& expression) { return "To_Char(" + expression + ")"; }

QString MakeSqlDecode(const QString& expression, const QString& search, const QString& result,
                      const QString& otherwise) {
  return " DECODE(" + expression + ", " + search + ", " + result + ", " + otherwise + ") ";
}

QString MakeSqlNvl(const QString& expression, const QString& otherwise) {
  return " NVL(" + expression + ", " + otherwise + ") ";
}
