#include "domain/agenda/listed_person.h"

#include "common/program_kind.h"
#include "domain/agenda/agenda_query.h"
#include "domain/filters/filter_slots.h"
#include "platform/ui/message_keys.h"
#include "shell/main_window.h"
#include "shell/session_state.h"

static QString KeyColumn() { return AgendaLetter() + QString("IDENT"); }

static TPageControl& Tabs() {
  return dynamic_cast<TPageControl&>(*HostMainWindow->Form().FindComponent(RunningProgram + QString("Notes")));
}

static bool IsOnWay() {
  return CurrentWay.At == HostMainWindow->CurrentKey() && CurrentWay.Sql == HostMainWindow->ListSql();
}

static void KeepWay(AgendaQuery& list) {
  if (list.Empty() || (IsOnWay() && CurrentWay.Keys.contains(CurrentWay.At))) return;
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
  const QString current = window.CurrentKey();
  const auto goesOn = qScopeGuard([&, tab = Tabs().ActivePage(), field = FieldOfUser(window.Form())] {
    CurrentWay.At = window.CurrentKey();
    CurrentWay.Left = CurrentWay.At == current ? "" : current;
    CurrentWay.Tab = tab;
    CurrentWay.Field = field;
  });
  const Dataset::Hold hold(*list);  // the row is followed once, at the end
  if (!list->ReadRowsOf(person)) return window.RefreshList();
  window.Detail()->Close();
  window.RefreshTabs();
  window.LocateRecord(current);
}

bool StepInList(bool forward) {
  Dataset& list = *HostMainWindow->List();
  const QStringList& keys = CurrentWay.Keys;
  // The list came to the front as he left it, and is still there.
  const bool left = !CurrentWay.Left.isEmpty() && Tabs().PageIndex() == 0;
  qsizetype at = list.Empty() || !IsOnWay() ? -1 : keys.indexOf(left ? CurrentWay.Left : CurrentWay.At);
  if (at < 0) {
    forward ? list.Next() : list.Prior();
    return !(forward ? list.Eof() : list.Bof());
  }
  do {
    at += forward ? 1 : -1;
    if (at < 0 || at >= keys.size()) return false;
  } while (!list.Locate({ KeyColumn() }, { keys[at] }));  // some have left the list
  CurrentWay.At = keys[at];
  CurrentWay.Left.clear();
  if (left && CurrentWay.Tab->TabVisible()) {
    Tabs().SelectPage(*CurrentWay.Tab);
    if (CurrentWay.Field) CurrentWay.Field->SetFocus();
  }
  return true;
}
