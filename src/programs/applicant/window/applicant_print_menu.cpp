// The print commands of the applicant window that hand their work to the reports, labels and letters.
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/documents/output/external_generator.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/letters/prints/labels.h"
#include "domain/letters/student/email_transcript.h"
#include "domain/reports/export_window.h"
#include "domain/reports/report_chooser.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"

static const QString kNothingToPrint = "Není co tisknout";

static void PrintByTab(TFUchazec& f) {
  constexpr int kOfList = 12, kOfApplication = 13;  // among the faculty's reports
  const TTabSheet* tab = f.UNotes.ActivePage();
  if (tab == &f.tsEmaily) return PrintEmailTranscript({ f.CurrentKey(), f.QEmaily, f.QEmailFiles });
  const bool ofList = tab == &f.TSVyber;
  PrintAgendaReports({ .ReportId = GetFacultyParams().pmRid[ofList ? kOfList : kOfApplication],
                       .Key = ofList ? QString() : f.CurrentKey(),
                       .Agenda = tbNUCHA });
}

static void RunGenerator(TFUchazec& f, bool wholeList) {
  if (!f.HasRow()) return ShowError("Není vybrán žádný uchazeč");
  RunExternalGenerator(GetFacultyParams().pmExtGenerator,
                       wholeList ? ListFieldValues(f.QUchaVyber, "UIDENT").join(',') : f.CurrentKey(),
                       CurrentFilters[tbNUCHA].AktualniSQLTrideni);
}

// The menu of letters comes here too, and so the button may be disabled.
static void PrintDeanStatement(TFUchazec& f) {
  if (!f.bTiskStanDekOd.Enabled()) {
    ShowMsg("Pro tuto osobu nelze tisknout \"Stanovisko děkana k odvolání\"");
    if (!IsDebugSession) return;
  }
  const QString application = DockedApplication ? DockedApplication() : QString();
  const QVariant request = Value("select max(ID) from UZADOSTI where UIDENT = :ID and TYP = 'P'",
                                 { { "ID", application.isEmpty() ? f.CurrentKey() : application } });
  HromadnePIS({ .Code = "STANDEKOD", .RequestId = request.toString() });
}

static void ConnectLabels(TFUchazec& window) {
  const auto labels = [](TMenuItem& ofAll, TMenuItem& ofOne, const std::function<void(const QString&)>& print) {
    ofAll.OnClick = WithApplication([print](TFUchazec&) { print({}); }, kNothingToPrint);
    ofOne.OnClick = WithApplication([print](TFUchazec& f) { print(f.CurrentKey()); }, kNothingToPrint);
  };
  labels(window.MTiskIdentStit, window.MTisk1IdentStitek, PrintIdentLabels);
  labels(window.MHromTiskAdrStitekTrv, window.MTisk1AdrStitekTrv,
         [](const QString& id) { PrintAddressLabels(id, true); });
  labels(window.MHromTiskAdrStitekKon, window.MTisk1AdrStitekKon,
         [](const QString& id) { PrintAddressLabels(id, false); });
}

static const ApplicantCommands commands([](TFUchazec& window) {
  window.MTisky1.OnClick = [&window](TComponent*) {
    SetEnabled({ window.MExtGenerator, window.MExtGenerator1 },
               !GetFacultyParams().pmExtGenerator.isEmpty() && !window.Editing());
  };
  window.MTisk.OnClick = [](TComponent*) { PrintAgendaReports({ .Agenda = tbNUCHA }); };
  window.MTisk1U.OnClick = WithApplication(
      [](TFUchazec& f) {
        PrintAgendaReports({ kChooseForOneRecord, f.CurrentKey(), tbNUCHA });
      },
      kNothingToPrint);
  window.TTisk.OnClick = WithApplication(PrintByTab, kNothingToPrint);
  window.MExtGenerator.OnClick = [&window](TComponent*) { RunGenerator(window, true); };
  window.MExtGenerator1.OnClick = [&window](TComponent*) { RunGenerator(window, false); };
  ConnectLabels(window);
  window.MTisk1PoPrijStud.OnClick =
      Refreshing([](TFUchazec& f) { HromadnePIS({ .Code = f.MTisk1PoPrijStud.Hint }); }, kNothingToPrint);
  window.bTiskStanDekOd.OnClick = Refreshing(PrintDeanStatement, kNothingToPrint);
  window.MTINLIB.OnClick = [](TComponent*) { PrepareExportFile({ .Kind = ExportKind::LibraryReaders }); };
});
