#include "domain/reports/layout_lines.h"

#include "common/sql/sql_dialect.h"
#include "common/text/text_functions.h"

static QStringList SplitAtTopLevel(const QString& columns) {
  QStringList parts{ "" };
  int depth = 0;
  for (const QChar c : columns) {
    depth += c == '(' ? 1 : c == ')' ? -1 : 0;
    if (c == ',' && depth == 0) {
      parts << "";
    } else {
      parts.back() += c;
    }
  }
  return parts;
}

void AddSelectColumns(const QString& columns, QStringList& selectList) {
  for (const QString& part : SplitAtTopLevel(columns)) {
    const QString column = part.trimmed();
    if (column.isEmpty() || IndexOfColumnItem(selectList, column) >= 0) continue;
    selectList << (selectList.isEmpty() ? ' ' : ',') + column;
  }
}

void CollectSelectColumns(const QStringList& lines, QStringList& selectList, bool prepare) {
  if (!prepare) selectList.clear();
  for (const QString& line : lines) {
    const QString column = StripSortKeywords(CopyFrom(line, 55));
    AddSelectColumns(prepare ? PrepareSql(column) : column, selectList);
  }
}
