#include "domain/persons/person_host.h"

#include "common/program_kind.h"
#include "domain/agenda/listed_person.h"
#include "domain/persons/person_window_state.h"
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

void RefreshHostList(const QString& personColumn) {
  if (!HostMainWindow || !PersonHost.RefreshData) return;
  // The lists name the columns of the person with the letter of their agenda.
  if (HostMainWindow->ListSql().contains(personColumn.mid(1), Qt::CaseInsensitive))
    RefreshListedPerson(PersonState.PersonId);
}

void RefreshHostData() {
  // A record in edit keeps what was typed.
  if (HostMainWindow && PersonHost.RefreshData && !HostMainWindow->Editing()) PersonHost.RefreshData();
}
