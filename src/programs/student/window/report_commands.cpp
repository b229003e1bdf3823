// The commands of the student window that lead to stored reports, statistics and hand-written queries.
#include "domain/letters/student/email_transcript.h"
#include "domain/reports/ad_hoc_sql.h"
#include "domain/reports/layout_maintenance.h"
#include "domain/reports/report_chooser.h"
#include "domain/reports/statistics_window.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

namespace {
struct TabReports {
  tCo Agenda = tbNic;
  int Preset = 0;  // the entry of the faculty's pmRid; 0 = the tab has none
};
}  // namespace

static TabReports ReportsOfTab(TFStudent& f) {
  // The keys are addresses of the tabs of this window, so the map is built from f at each call. A
  // tab that is not listed gives tbNic and 0. tsLhutySZ has an agenda but no preset.
  const std::map<const TTabSheet*, TabReports> tabs{
    { &f.TSVyber, { tbSTUD, 1 } },       { &f.TSSkola, { tbSTUD, 2 } },     { &f.TSStav, { tbSTUD, 2 } },
    { &f.TSStudium, { tbSTUD, 2 } },     { &f.TSInfo, { tbSTUD, 2 } },      { &f.TSZkousky, { tbSTUDZKOUS, 10 } },
    { &f.TSPrubeh, { tbSTUDHIST, 15 } }, { &f.TSDipl, { tbSTUDDIPL, 14 } }, { &f.TSPoplatky, { tbSTUDPOPL, 11 } },
    { &f.tsLhutySZ, { tbSTUDSZZKOUS } },
  };
  const auto found = tabs.find(f.SNotes.ActivePage());
  return found == tabs.end() ? TabReports() : found->second;
}

// The message appears only for an empty key, as || stops at the first true operand. The result is
// then the negation of what ShowMsg returns, so it has to return true for the printing to stop.
static bool HasStudy(TFStudent& f) { return !f.CurrentKey().isEmpty() || !ShowMsg("Není co tisknout"); }

static void PrintByTab(TFStudent& f) {
  if (!HasStudy(f)) return;
  // The e-mail tab is not in the table of ReportsOfTab, so it must be handled before the test of
  // the preset, which would answer it with a beep.
  if (f.SNotes.ActivePage() == &f.tsEMaily) return PrintEmailTranscript({ f.CurrentKey(), f.QEmaily, f.QEmailFiles });
  const TabReports reports = ReportsOfTab(f);
  if (reports.Preset == 0) return Beep();
  // On the tab TSVyber the key stays empty, so the report is not tied to the current study.
  PrintAgendaReports({ .ReportId = GetFacultyParams().pmRid[reports.Preset],
                       .Key = f.SNotes.ActivePage() == &f.TSVyber ? QString() : f.CurrentKey(),
                       .Agenda = reports.Agenda });
}

static void PrintForStudy(TFStudent& f) {
  if (!HasStudy(f)) return;
  const tCo agenda = ReportsOfTab(f).Agenda;
  // The agenda decides here, not the preset: on tsLhutySZ this command offers reports, while
  // PrintByTab beeps.
  if (agenda == tbNic) return Beep();
  PrintAgendaReports({ .Key = f.CurrentKey(), .Agenda = agenda });
}

static const StudentCommands commands([](TFStudent& f) {
  f.MTisk.OnClick = [](TComponent*) { PrintAgendaReports(); };
  f.MTisk1.OnClick = [&f](TComponent*) { PrintForStudy(f); };
  f.TTisk.OnClick = [&f](TComponent*) { PrintByTab(f); };
  f.MStat.OnClick = [](TComponent*) { ShowStatistics(); };
  f.MProSpravce.OnClick = [](TComponent*) { ShowSQLStat(); };
  f.MSQLSkript.OnClick = [](TComponent*) { RunSqlScriptFile(); };
  f.MVantero.OnClick = [](TComponent*) { ShowMaintenanceTools(); };
});
