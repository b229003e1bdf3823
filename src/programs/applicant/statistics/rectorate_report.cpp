// "Zpráva o přijímacím řízení": prepares the rectorate's yearly report on the admission, shows its rows and prints
// them.
#include "common/program_kind.h"
#include "common/sql/log_lines.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/checks/error_lines_window.h"
#include "domain/filters/filtered_list.h"
#include "domain/reports/ad_hoc_sql.h"
#include "domain/reports/report_chooser.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/statistics/rectorate_report_rows.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shell/window_lock.h"

namespace {
// Shows the current user's rows of NUCHSTAT and makes them anew on request. Prepare lets Run fill
// the tables through RectorateReport, logs the outcome and calls Load, which reads the rows and
// the time of the last run back from the database.
struct TFUchVESK : TVanteroForm {
  UI(TOraQuery, QNuchStat)
  DataSource SNuchStat{ &QNuchStat };
  FilterLines Filter{ { { tbNUCHSTAT } } };
  UI(TDBGrid, GNuchStat)
  UI(TLabel, LNaposled)
  UI(TButton, BPriprava, BStatistika, BPocty, BGenerovani, BZmiz)

  TFUchVESK();

 private:
  void AddColumns();
  void Load();
  void Prepare();
  bool Run(RectorateReport& report, TFPokrok& progress);
};
}  // namespace

void TFUchVESK::AddColumns() {
  const std::tuple<const char*, const char*, int> columns[] = {
    { "FAK", "Fakulta", 52 },      { "STUPR", "St.progr.", 90 },    { "PISEMKA", "Zkouška", 150 },
    { "KDY", "Den a hodina", 84 }, { "PSALO", "Konalo", 50 },       { "USPESNOST", "% přijatých", 70 },
    { "PRUMER", "Průměr b.", 64 }, { "ODCHYLKA", "Sm.odch.", 60 },  { "MINBODY", "Min.bodů", 60 },
    { "MAXBODY", "Max.bodů", 60 }, { "MAXZISK", "Možno bodů", 70 }, { "OBOR", "Obor", 40 },
    { "FST", "Forma", 44 },        { "BUDOVA", "Budova", 48 },      { "MISTNOST", "Místnost", 56 },
  };
  for (const auto& [field, title, width] : columns) GNuchStat.AddColumn(field, title, width);
  GNuchStat.SetDataSource(&SNuchStat);
  GNuchStat.SetRowSelect(true);
  QNuchStat.ReadOnly = true;
  // A value of 71.4286 appears with one decimal, as 71.4, with the decimal sign of the locale.
  // Columns outside the list keep their own text.
  GNuchStat.OnCellStyle = [](Field& field, CellStyle& style) {  // the report itself counts with all decimals
    static const QStringList rounded = { "USPESNOST", "PRUMER", "ODCHYLKA" };
    if (!field.IsNull() && rounded.contains(field.Name)) style.Text = QLocale().toString(field.AsNumber(), 'f', 1);
  };
}

TFUchVESK::TFUchVESK() : TVanteroForm("FUchVESK", "Příprava a tisk zprávy o přijímacím řízení") {
  AddColumns();
  Body({ Filter.Layout(), LNaposled,
         Label("Den a hodina: 1.1. nahrazuje v datech nevyplněný termín zkoušky, 31.12. se používá u řádek obsahujících "
               "součty za více termínů"),
         Fill(GNuchStat),
         Buttons({ BPriprava("&Příprava zprávy"), BStatistika("&Statistika pís.zk."), BPocty("Počty &uchazečů"),
                   BGenerovani("&Generování zprávy") },
                 { BZmiz("&Zmiz") }) },
       940, 540);
  BGenerovani.SetVisible(IsRestrictedMode || AtUniversity());
  // Reads the visibility set just above, so the order matters. Outside restricted mode the
  // university gets the generating button and the others get these two; restricted mode shows all
  // three.
  SetVisible({ BStatistika, BPocty }, IsRestrictedMode || !BGenerovani.Visible());
  BPriprava.SetEnabled(CurrentRights.akUchSpec && WorksForWholeInstallation());
  Filter.OnChange = [this] { Load(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { Filter.TakeKey(key); };
  BPriprava.OnClick = [this](TComponent*) { Prepare(); };
  BStatistika.OnClick = [this](TComponent*) {
    // A list emptied by the filter counts as nothing to print too, even if rows were prepared.
    if (QNuchStat.Active() && !QNuchStat.Empty()) return void(PrintAgendaReports({ .Agenda = tbNUCHSTAT }));
    ShowMsg("Není co tisknout! Zkuste \"Příprava zprávy\" ... ");
  };
  BPocty.OnClick = [](TComponent*) { PrintAgendaReports({ .Agenda = tbNUCHPOCT }); };
  BGenerovani.OnClick = [](TComponent*) {
    if (AskYesNo("Před vygenerováním statistik je nutné provést \"Příprava zprávy\". Chcete pokračovat v generování "
                 "statistik",
                 true))
      RunSqlScriptFile();
  };
  Load();
}

void TFUchVESK::Load() {
  Filter.Show();
  // Both endings of a run count, as Prepare logs either ZOPR+ or ZOPR-. Before the first logged
  // run max gives null, the date is invalid and the label stays hidden.
  const QDateTime last = Value("select max(DT) from LOGCHYBY where TYPLOG in ('ZOPR+', 'ZOPR-') and KDO = :LOGIN",
                               { { "LOGIN", CurrentLogin } })
                             .toDateTime();
  LNaposled.SetText("Příprava zprávy naposledy spuštěna " + last.toString("dd.MM.yyyy HH:mm"));
  LNaposled.SetVisible(last.isValid());
  QNuchStat.Close();
  // The table holds rows of several users, so the condition on KDO must stay whatever the filter
  // adds.
  QNuchStat.SetSql("select * from NUCHSTAT where KDO = :LOGIN" + AndListConditions(tbNUCHSTAT) +
                       OrderOfList(tbNUCHSTAT, "FAK, STUPR, PISEMKA"),
                   { { "LOGIN", CurrentLogin } });
  OpenQuery(QNuchStat);
}

// Returns whether both tables were prepared. What stopped one of them was told, and the other may still be wanted.
bool TFUchVESK::Run(RectorateReport& report, TFPokrok& progress) {
  // Runs one table and turns its failure into false, so that the caller can go on with the other.
  // An Error is shown to the user; Abort comes from the step callback after a cancel and needs no
  // message.
  const auto whole = [&](const QString& what, const std::function<void()>& store) {
    progress.BCancel.SetEnabled(true);
    progress.Step("Čekejte prosím, sestavuji tabulku pro tisk " + what + " ...");
    try {
      store();
      return true;
    } catch (const Error& error) {
      ShowMsg(error.Text);
    } catch (const Abort&) {
    }
    return false;
  };
  // Both tables are emptied before either is filled, so one that is stopped stays empty instead of
  // showing rows of an earlier run. An error here is not caught by the lambda and ends the whole
  // preparation.
  report.Clear();
  const bool results = whole("zprávy", [&] { report.StoreResults(); });
  // Asked only after the first table failed. Going on can still store the counts, but the result
  // remains false, because both tables are needed for a complete run.
  if (!results && !AskYesNo("Chcete připravit sumarizační část zprávy", true)) return false;
  const bool counts = whole("počtů uchazečů", [&] { report.StoreCounts(); });
  return results && counts;
}

void TFUchVESK::Prepare() {
  if (!ConfirmOutdatedResultsOfYear()) return;
  TFPokrok& progress = TFPokrok::The();
  // Asks the progress window on each 100th application, and a refusal becomes Abort. The count
  // runs on through both tables: after 250 applications in the first, the next call falls on the
  // 50th of the second.
  RectorateReport report([&progress, row = 0]() mutable {
    if (++row % 100 == 0 && !progress.Step()) throw Abort();
  });
  bool whole = false;
  {
    // The block ends before the messages and Load, so the window is unlocked and the progress
    // closed by then, also when Run throws. If the user does not start, the early return releases
    // the lock.
    const WindowLock lock(*this);
    if (!progress.WaitForStart("Příprava zprávy", {}, "&Připravit zprávu")) return;
    const auto close = qScopeGuard([&] { progress.Close(); });
    whole = Run(report, progress);
  }
  // A complete run without remarks is logged but opens no window with lines. Remarks stays empty,
  // without even its heading, until something is found.
  const bool toRead = !whole || !report.Remarks.isEmpty();
  const QStringList lines = report.Remarks + QStringList{ whole ? "Příprava zprávy úspěšně dokončena"
                                                                : "Výpočet přerušen, příprava zprávy nedokončena" };
  // Must precede Load, which takes the time of the last run from these log lines.
  WriteLogLines(lines, whole ? "ZOPR+" : "ZOPR-");
  Load();
  if (toRead) ShowErrorLines({ lines, "Zjištěné chyby" });
  // The script follows only when both tables are complete; the user can also start it with the
  // button, after a question.
  if (whole && AtUniversity()) RunSqlScriptFile();
  ShowMsg("Výpočet ukončen");
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MZprOPrijRiz.OnClick = [](TComponent*) { TFUchVESK().ShowModal(); };
});

static const ApplicantPicture picture("FUchVESK", [](TFUchazec&) {
  // Fills the tables for the current login before the window is made, since its constructor loads
  // them. The empty step means that nothing can cancel here.
  RectorateReport report([] {});
  report.Clear();
  report.StoreResults();
  report.StoreCounts();
  return new TFUchVESK;
});
