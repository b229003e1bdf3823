/*
 * Builds the statement of the main window's list from the filter slot of CurrentAgendaTable, reads
 * the list again and finds records in it. RefreshSelection notes the current key, then lets the
 * caller's rebuild make the list anew when the slot has changed, or else reopens the list and the
 * detail, and lands through the window's LocateRecord. FollowedRow is made as the list comes to a
 * row: it holds the read-ahead and drops what was remembered of another record.
 */
#include "domain/agenda/agenda_list.h"

#include "common/program_kind.h"
#include "common/sql/row_reading.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/agenda/list_way.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/reports/layout_lines.h"
#include "platform/ui/screen.h"
#include "platform/ui/tab_stops.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"

QStringList BuildListStatement(Query& list, const QStringList& columns) {
  const FilTrid& slot = CurrentFilters[CurrentAgendaTable];
  QStringList selected;
  for (const QString& some : columns) AddSelectColumns(some, selected);
  CollectSelectColumns(slot.AktualniPolozkyTrideni, selected, true);
  list.Sql = QStringList("select") + selected;
  list.Sql << QString("  from ") + TableNames[CurrentAgendaTable];
  const QStringList conditions = GetListConditions(CurrentAgendaTable);
  // The first condition opens the where, the others follow with and. One of several lines is
  // split, so each stands as its own entry.
  for (qsizetype i = 0; i < conditions.size(); ++i)
    list.Sql << (i == 0 ? " where " : "and ") << conditions[i].split('\n');
  ExplainEmptyList(list, CurrentAgendaTable);
  list.Sql << " order by" << OrderWithKey(slot.AktualniSQLTrideni);
  PrepareSql(list.Sql, 0, 0, true);
  return selected;
}

QString ShownListCondition() { return "1 = 1" + AndListConditions(CurrentAgendaTable); }

void RefreshSelection(Query& list, const SelectionRefresh& refresh, void (*rebuild)()) {
  MainWindow& window = *HostMainWindow;
  KeepWay();
  // Taken before the list is closed or rebuilt, as the current row may be lost then.
  const QString current = window.CurrentKey();
  // With -1 and the current key 512 this is 512; without a current key it stays -1, and any other
  // number stands as given.
  const int record = refresh.Application == -1 && !current.isEmpty() ? current.toInt() : refresh.Application;
  bool found = true;
  {
    const Dataset::Hold hold(list);  // the row is followed once, at the end
    if (CurrentFilters[CurrentAgendaTable].Zmeneno) {
      rebuild();
    } else if (refresh.Reopen) {
      list.Close();
      window.Detail()->Close();
      OpenQuery(list);
      window.RefreshTabs();
    }
    // In an empty list, a number from 0 up counts as not found, though LocateInList answers true
    // there.
    found = window.LocateRecord(QString::number(record)) && (record < 0 || !list.Empty());
  }
  if (!refresh.IfOutside.isEmpty() && !found) ShowMsg(refresh.IfOutside);
}

QStringList ListedIdents(Dataset& list) {
  QStringList idents;
  if (!list.Active()) return idents;
  const Field& ident = list[AgendaLetter() + QString("IDENT")];
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    idents << ident.Text();
  }
  // An ident that stands in several rows is kept once, at its first place.
  idents.removeDuplicates();
  return idents;
}

bool LocateInList(Dataset& list, const QString& keyColumn, int key) {
  if (!list.Active() || list.Empty() || key < 0) return true;
  // The current row is tried first, so the cursor moves only for another key.
  if (list[keyColumn].AsInt() == key || list.Locate({ keyColumn }, { QString::number(key) })) return true;
  list.First();
  Beep();
  LeaveWay(QString::number(key));
  // What the user enters next for the one who has just left the filter must not go to the first of the others.
  HostMainWindow->ShowListTab();
  return false;
}

FollowedRow::FollowedRow(Dataset& list) : ahead_(ReadAheadAbout(list)) {
  static QString shown;
  const QString now = HostMainWindow->CurrentKey();
  // The static outlives the object: each new FollowedRow compares its key with that of the one
  // before.
  if (std::exchange(shown, now) != now) ForgetClick();
  // The space keeps key 12 from matching a SavedRecord that ends in 512.
  if (!SavedRecord.endsWith(' ' + now)) SavedRecord.clear();
}
// Defined here because the header only declares ReadAhead, and unique_ptr needs the whole type to
// delete it.
FollowedRow::~FollowedRow() = default;
