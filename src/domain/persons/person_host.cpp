#include "domain/persons/person_host.h"

#include "common/program_kind.h"
#include "platform/data/dataset.h"
#include "shell/main_window.h"

QString ListedValue(const QString& column) {
  if (!HostMainWindow) return {};
  const QString name = (WorksOnApplications() ? 'U' : 'S') + column;
  for (Dataset* rows : { HostMainWindow->List(), HostMainWindow->Detail() }) {
    const Field* field = rows && rows->Active() && !rows->Empty() ? rows->FindField(name) : nullptr;
    if (field) return field->Text();
  }
  return {};
}

QString ListedRecordOf(const QString& person) {
  return ListedValue("OIDENT") == person ? ListedValue("IDENT") : QString();
}

// A record in edit keeps what was typed: the main window reads its list again when that edit ends.
static bool MayRefresh() { return HostMainWindow && PersonHost.RefreshData && !HostMainWindow->Editing(); }

void RefreshHostList(const QString& personColumn) {
  if (!MayRefresh()) return;
  // The lists name the columns of the person with the letter of their agenda.
  if (HostMainWindow->ListSql().contains(personColumn.mid(1), Qt::CaseInsensitive)) HostMainWindow->RefreshList();
}

void RefreshHostData() {
  if (MayRefresh()) PersonHost.RefreshData();
}
