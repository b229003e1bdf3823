// The print commands of the appeals window.
#include "common/program_kind.h"
#include "domain/agenda/list_commands.h"
#include "domain/agenda/print_menu.h"
#include "domain/letters/student/email_transcript.h"
#include "domain/reports/report_chooser.h"
#include "programs/appeals/appeals_window.h"
#include "shell/faculty_parameters.h"
#include "shell/rights.h"

static void PrintByTab() {
  // These are indexes into pmRid, which must therefore have at least 14 entries.
  constexpr int kOfList = 12, kOfApplication = 13;  // among the faculty's reports
  TFOdvolani& f = *FOdvolani;
  if (f.ONotes.ActivePage() == &f.tsEmaily) return PrintEmailTranscript({ f.CurrentKey(), f.QEmaily, f.QEmailFiles });
  if (f.ONotes.ActivePage() == &f.TSVyber) {
    // No key is passed from the list tab; from the other tabs the current application goes along
    // as Key, with tbNUCHA in place of the current agenda.
    PrintAgendaReports({ .ReportId = GetFacultyParams().pmRid[kOfList], .Agenda = CurrentAgendaTable });
  } else {
    PrintAgendaReports(
        { .ReportId = GetFacultyParams().pmRid[kOfApplication], .Key = f.CurrentKey(), .Agenda = tbNUCHA });
  }
}

static const AppealCommands commands([](TFOdvolani& f) {
  // Rights and parameters are read at each click on the menu. At level 2, with pmExtGenerator
  // filled in, the two generators are enabled but MStitky is not; that takes level 3.
  f.MTisky1.OnClick = [&f](TComponent*) {
    const int level = CurrentRights.akUchPrezk;
    SetEnabled({ f.MExtGenerator, f.MExtGenerator1 }, !GetFacultyParams().pmExtGenerator.isEmpty() && level > 1);
    f.MStitky.SetEnabled(level > 2);
  };
  ConnectPrintMenu(f, "Není vybrán žádný záznam");
  f.TTisk.OnClick = WithListed(PrintByTab, kNothingToPrint);
});
