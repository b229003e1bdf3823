/*
 * Fills, lists and prints rows that are kept under the user's login. Prepare runs the caller's
 * work behind a progress window and then loads the list, which a change of the filter also
 * reloads. Because another window under the same login can replace the rows, both ways of printing
 * first compare the stored rows with the shown ones.
 */
#include "programs/student/exams/prepared_list_window.h"

#include "common/sql/sql_execution.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/reports/report_chooser.h"
#include "platform/ui/hourglass.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"
#include "shell/window_lock.h"

PreparedListWindow::PreparedListWindow(const QString& name, const QString& caption, PreparedList list,
                                       std::vector<FilterLines::Line> filters)
    : TVanteroForm(name, caption), Filter(std::move(filters)), list_(std::move(list)) {
  List.ReadOnly = true;
  Filter.OnChange = [this] { Load(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { Filter.TakeKey(key); };
}

int PreparedListWindow::ShowAndTellStudy() {
  ShowModal();
  // Read after the window has closed, when the list still stands on its last row.
  return List.Active() ? List.Fields().front()->AsInt() : 0;
}

void PreparedListWindow::Load(bool prepared) {
  Filter.Show();
  List.Close();
  List.SetSql(list_.Select + AndListConditions(list_.Table) + OrderOfList(list_.Table, list_.Order),
              { { "LOGIN", CurrentLogin } });
  if (List.ParentDBGrid && List.ParentDBGrid->Text().isEmpty())
    List.ParentDBGrid->SetText(prepared ? "Příprava nic nenašla."
                                        : "Seznam naplní tlačítko " + Quoted(list_.Button) + ".");
  ExecQuery(List);
}

// The inner block ends the lock and the progress window before the list is loaded and a message
// appears. If the user does not start the run, the list stays as it was; if the work fails,
// finished remains false.
bool PreparedListWindow::Prepare(const std::function<bool()>& work) {
  bool finished = false;
  {
    const WindowLock busy(*this);
    TFPokrok& progress = TFPokrok::The();
    if (!progress.WaitForStart(list_.Run, {}, "S&pustit")) return false;
    const auto close = qScopeGuard([&progress] { progress.Close(); });
    progress.Step("Čekejte prosím, počítám ...");
    Attempt([&] { finished = work(); });
  }
  Load(finished);
  if (!finished) ShowMsg("Výpočet přerušen. " + list_.Run + " není dokončena");
  return finished;
}

static QStringList TextsOf(Dataset& rows) {
  QStringList texts;
  for (int row = 0; row < rows.Count(); ++row) {
    const Dataset::RowScope at(rows, row);
    QStringList cells;
    for (const Field* field : rows.Fields()) cells << field->Text();
    texts << cells.join('|');
  }
  texts.sort();  // the order of the list leaves open which of two results of one person comes first
  return texts;
}

// The rows are kept by login, and the same user may have prepared others in a second window of the program.
void PreparedListWindow::RequireShownRows() {
  if (!List.Active()) return;
  // A second query with the same text and parameters, so the shown list keeps its rows and
  // position during the comparison.
  Query now;
  now.Sql = List.Sql;
  now.Params = List.Params;
  RunQuery(now);
  if (TextsOf(now) == TextsOf(List)) return;
  Load(true);
  throw Error("Pod Vaším přihlášením byl mezitím připraven jiný seznam. Zkontrolujte ho a tisk spusťte znovu.");
}

void PreparedListWindow::Print(int report) {
  RequireShownRows();
  if (List.Active() && !List.Empty()) {
    PrintAgendaReports({ .ReportId = report, .Agenda = list_.Table });
  } else {
    ShowMsg("Není co tisknout! Zkuste " + Quoted(list_.Button) + " ... ");
  }
}

// The shown rows are checked before renew changes them. Loading afterwards is needed too, since
// Print compares once more and would refuse rows that differ from the list.
void PreparedListWindow::PrintAsOfNow(int report, const std::function<void()>& renew) {
  RequireShownRows();
  {
    const Hourglass busy;
    DbTransaction together;
    renew();
    together.Commit();
  }
  Load(true);
  Print(report);
}

void GoToStudyInList(int study) {
  FStudent->ShowListTab();
  // -1 stands in for 0, so that no study is looked up.
  RefreshStudentList({ .Sident = study != 0 ? study : -1, .Reopen = false });
}
