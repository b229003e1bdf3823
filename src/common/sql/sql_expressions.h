// Calls of SQL functions as texts, for statements that are put together from expressions.
#pragma once

QString MakeSqlSubstr(const QString& expression, int start, int length = -1);  // -1: to the end
QString SqlToChar(const QString& expression);
QString MakeSqlDecode(const QString& expression, const QString& search, const QString& result,
                      const QString& otherwise);
QString MakeSqlNvl(const QString& expression, const QString& otherwise);
