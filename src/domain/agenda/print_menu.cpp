/*
 * Connects the print items of a window to reports, labels and the external generator. Items that
 * go through the local `connect` need a current record and otherwise say kNothingToPrint; the
 * others are called with an empty list, too.
 */
#include "domain/agenda/print_menu.h"

#include "common/program_kind.h"
#include "domain/agenda/list_commands.h"
#include "domain/documents/output/external_generator.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/prints/labels.h"
#include "domain/reports/report_chooser.h"
#include "shell/agenda_tables.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/main_window.h"

static void RunGenerator(const QString& nobody, bool wholeList) {
  const QString current = HostMainWindow->CurrentKey();
  if (current.isEmpty()) return ShowError(nobody);
  const QString key = AgendaLetter() + QString("IDENT");
  // The generator gets keys as text: for the whole list joined by commas, such as 5,8,12,
  // otherwise the current one alone.
  RunExternalGenerator(GetFacultyParams().pmExtGenerator,
                       wholeList ? ListFieldValues(*HostMainWindow->List(), key).join(',') : current,
                       CurrentFilters[CurrentAgendaTable].AktualniSQLTrideni);
}

void ConnectPrintMenu(TForm& window, const QString& nobody) {
  const auto connect = [&](const char* name, const ListCommand& command) {
    ConnectCommand(window, name, WithListed(command, kNothingToPrint));
  };
  // Called inside the handlers, so the key is that of the row at the click.
  const auto current = [] { return HostMainWindow->CurrentKey(); };
  ConnectCommand(window, "MTisk", [](TComponent*) { PrintAgendaReports({ .Agenda = CurrentAgendaTable }); });
  connect("MTisk1U", [=] {
    PrintAgendaReports({ kChooseForOneRecord, current(), WorksOnApplications() ? tbNUCHA : tbSTUD });
  });
  // Connected without the check of `connect`, as RunGenerator itself answers an empty list with
  // `nobody`.
  ConnectCommand(window, "MExtGenerator", [nobody](TComponent*) { RunGenerator(nobody, true); });
  ConnectCommand(window, "MExtGenerator1", [nobody](TComponent*) { RunGenerator(nobody, false); });

  connect("MTiskIdentStit", [] { PrintIdentLabels({}); });
  connect("MTisk1IdentStitek", [=] { PrintIdentLabels(current()); });
  // Six items in all. Only Trv gives permanent = true; Kon and Kont are two endings for the same
  // command.
  for (const char* ending : { "Trv", "Kon", "Kont" }) {
    const bool permanent = ending == QString("Trv");
    connect(qPrintable(QString("MHromTiskAdrStitek") + ending), [=] { PrintAddressLabels({}, permanent); });
    connect(qPrintable(QString("MTisk1AdrStitek") + ending), [=] { PrintAddressLabels(current(), permanent); });
  }
}
