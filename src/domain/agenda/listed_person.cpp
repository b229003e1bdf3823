#include "domain/agenda/listed_person.h"

#include "common/program_kind.h"
#include "domain/agenda/agenda_query.h"
#include "domain/filters/filter_slots.h"
#include "shell/main_window.h"

static QString KeyColumn() { return AgendaLetter() + QString("IDENT"); }

static bool IsOnWay() {
  return CurrentWay.At == HostMainWindow->CurrentKey() && CurrentWay.Sql == HostMainWindow->ListSql();
}

static void KeepWay(AgendaQuery& list) {
  if (list.Empty() || IsOnWay()) return;
  CurrentWay = { .Sql = HostMainWindow->ListSql() };
  const Field& key = list[KeyColumn()];
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    CurrentWay.Keys << key.Text();
  }
}

void RefreshListedPerson(const QString& person) {
  MainWindow& window = *HostMainWindow;
  auto* list = dynamic_cast<AgendaQuery*>(window.List());
  if (!list || person.toInt() <= 0 || window.Editing() || CurrentFilters[CurrentAgendaTable].Zmeneno)
    return window.RefreshList();
  KeepWay(*list);
  const auto goesOn = qScopeGuard([&] { CurrentWay.At = window.CurrentKey(); });
  const QString current = window.CurrentKey();
  const Dataset::Hold hold(*list);  // the row is followed once, at the end
  if (!list->ReadRowsOf(person)) return window.RefreshList();
  window.Detail()->Close();
  window.RefreshTabs();
  window.LocateRecord(current);
}

bool StepInList(bool forward) {
  Dataset& list = *HostMainWindow->List();
  const QStringList& keys = CurrentWay.Keys;
  qsizetype at = list.Empty() || !IsOnWay() ? -1 : keys.indexOf(CurrentWay.At);
  if (at < 0) {
    forward ? list.Next() : list.Prior();
    return !(forward ? list.Eof() : list.Bof());
  }
  do {
    at += forward ? 1 : -1;
    if (at < 0 || at >= keys.size()) return false;
  } while (!list.Locate({ KeyColumn() }, { keys[at] }));  // some have left the list
  CurrentWay.At = keys[at];
  return true;
}
