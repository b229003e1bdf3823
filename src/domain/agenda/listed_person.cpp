/*
 * Reads again only the rows of one person after a save, and falls back to the whole list where
 * that cannot do.
 */
#include "domain/agenda/listed_person.h"

#include "common/program_kind.h"
#include "domain/agenda/agenda_query.h"
#include "domain/agenda/list_way.h"
#include "domain/filters/filter_slots.h"
#include "shell/main_window.h"

void RefreshListedPerson(const QString& person) {
  MainWindow& window = *HostMainWindow;
  auto* list = dynamic_cast<AgendaQuery*>(window.List());
  if (!list || person.toInt() <= 0 || window.Editing() || CurrentFilters[CurrentAgendaTable].Zmeneno)
    return window.RefreshList();
  // Declared before `hold`, so it runs after the hold has been released.
  const auto keep = qScopeGuard([&] { KeepSaved(window.Form()); });  // once the row has been followed
  // Must come before the rows are read, while the old order can still be kept.
  KeepWay();
  const QString current = window.CurrentKey();
  const Dataset::Hold hold(*list);  // the row is followed once, at the end
  if (!list->ReadRowsOf(person)) return window.RefreshList();
  window.Detail()->Close();
  window.RefreshTabs();
  const bool listed = window.LocateRecord(current) && !list->Empty();
  if (listed && (*list)[AgendaLetter() + QString("OIDENT")].Text() == person) CurrentWay.Left.clear();
}
