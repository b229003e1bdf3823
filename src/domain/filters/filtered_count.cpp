/*
 * Counts the records of the current agenda table under the conditions that its list shows, and
 * tells the number or the failure in a message.
 */
#include "domain/filters/filtered_count.h"

#include "common/sql/sql_dialect.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "shell/message_window.h"

QString CountRecordsInFilter(bool showResult) {
  SetScreenPointer(Pointer::Wait);
  QString count, failure;
  try {
    FilterTable = CurrentAgendaTable;
    const QStringList conditions = ShownConditions(CurrentAgendaTable);
    QString sql = QString("Select Count(*) POCET from ") + TableNames[CurrentAgendaTable];
    if (!conditions.isEmpty()) sql += "\n where " + conditions.join("\n  AND ");
    Query records;
    records.SetSql(PrepareSql(sql));
    records.Open();
    count = records["POCET"].Text();
  } catch (const Error& error) {
    // Held back until the normal pointer is restored below. The count is assigned last, so it
    // stays empty here.
    failure = error.Text;
  }
  SetScreenPointer(Pointer::Default);
  if (!failure.isEmpty()) {
    ShowMsg("Chyba při zjišťování počtu záznamů v aktuálním filtru: " + failure);
  } else if (showResult) {
    ShowMsg("Počet záznamů v aktuálním filtru: " + count);
  }
  return count;
}
