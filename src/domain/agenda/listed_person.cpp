#include "domain/agenda/listed_person.h"

#include "domain/agenda/agenda_query.h"
#include "domain/filters/filter_slots.h"
#include "shell/main_window.h"

static void ReadAgain(MainWindow& window, const QString& person) {
  auto* list = dynamic_cast<AgendaQuery*>(window.List());
  if (!list || person.toInt() <= 0 || window.Editing() || CurrentFilters[CurrentAgendaTable].Zmeneno)
    return window.RefreshList();
  const QString current = window.CurrentKey();
  const Dataset::Hold hold(*list);  // the row is followed once, at the end
  if (!list->ReadRowsOf(person)) return window.RefreshList();
  window.Detail()->Close();
  window.RefreshTabs();
  window.LocateRecord(current);
}

// Whoever works through the list from its top sees the next record. But one that was looked up may leave the filter by
// what was just saved, and what else its user enters for it must not go to the record that stands first.
void RefreshListedPerson(const QString& person) {
  MainWindow& window = *HostMainWindow;
  const QString current = window.CurrentKey();
  const bool first = window.List()->Row() == 0;
  ReadAgain(window, person);
  if (!first && window.CurrentKey() != current) window.ShowListTab();
}
