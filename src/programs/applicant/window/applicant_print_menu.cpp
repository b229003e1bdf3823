// The print commands of the applicant window that hand their work to the reports, labels and letters.
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/agenda/print_menu.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/letters/student/email_transcript.h"
#include "domain/reports/export_window.h"
#include "domain/reports/report_chooser.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/faculty_parameters.h"

// The active tab decides what is printed: the mails, the whole list, or the current application.
// The mail tab has to be handled first, as QEmaily is open only while that tab is active.
static void PrintByTab(TFUchazec& f) {
  constexpr int kOfList = 12, kOfApplication = 13;  // among the faculty's reports
  const TTabSheet* tab = f.UNotes.ActivePage();
  if (tab == &f.tsEmaily) return PrintEmailTranscript({ f.CurrentKey(), f.QEmaily, f.QEmailFiles });
  const bool ofList = tab == &f.TSVyber;
  // An empty key goes with the report for the list, the application's number with the other one;
  // the two must be switched together.
  PrintAgendaReports({ .ReportId = GetFacultyParams().pmRid[ofList ? kOfList : kOfApplication],
                       .Key = ofList ? QString() : f.CurrentKey(),
                       .Agenda = tbNUCHA });
}

// The menu of letters comes here too, and so the button may be disabled.
static void PrintDeanStatement(TFUchazec& f) {
  if (!f.bTiskStanDekOd.Enabled()) {
    ShowMsg("Pro tuto osobu nelze tisknout \"Stanovisko děkana k odvolání\"");
    // A debug session goes on after the message, so the letter can be tried on any applicant.
    if (!IsDebugSession) return;
  }
  // The newest request of type P is used. If there is none, max gives null and the letter receives
  // an empty RequestId.
  const QVariant request =
      Value("select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P'", { { "ID", f.CurrentKey() } });
  HromadnePIS({ .Code = "STANDEKOD", .RequestId = request.toString() });
}

static const ApplicantCommands commands([](TFUchazec& window) {
  // Set each time the menu opens, because editing may have begun or ended since the last time.
  window.MTisky1.OnClick = [&window](TComponent*) {
    SetEnabled({ window.MExtGenerator, window.MExtGenerator1 },
               !GetFacultyParams().pmExtGenerator.isEmpty() && !window.Editing());
  };
  ConnectPrintMenu(window, "Není vybrán žádný uchazeč");
  window.TTisk.OnClick = WithApplication(PrintByTab, kNothingToPrint);
  // The letter's code is stored in the menu item's Hint, so changing that text changes which
  // letter is printed.
  window.MTisk1PoPrijStud.OnClick =
      Refreshing([](TFUchazec& f) { HromadnePIS({ .Code = f.MTisk1PoPrijStud.Hint }); }, kNothingToPrint);
  window.bTiskStanDekOd.OnClick = Refreshing(PrintDeanStatement, kNothingToPrint);
  window.MTINLIB.OnClick = [](TComponent*) { PrepareExportFile({ .Kind = ExportKind::LibraryReaders }); };
});
