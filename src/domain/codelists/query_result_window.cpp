/*
 * Runs a SELECT from the SQL Vault, shows its result in a grid and saves it as a text file or an
 * Excel sheet. Run checks the statement, fills in the vault's parameters and opens the query; the
 * window is shown only if that succeeds. Saving reads the same open query Q that the grid shows,
 * so it needs no second run.
 */
#include "domain/codelists/query_result_window.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/test_mode.h"
#include "domain/codelists/column_titles.h"
#include "domain/codelists/query_result_export.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/reports/ad_hoc_sql.h"
#include "domain/reports/dbase_viewer.h"
#include "domain/validation/value_checks.h"
#include "platform/files/text_writer.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {
constexpr Color kTestGround = Color::Rgb(188, 223, 157);

// In the order of the items in RGTyp, whose index is cast to this type.
enum FileKind { Dbf, Paradox, Excel, Separated, Tagged };

// Q stands before source_, which points at it: members are destroyed in reverse order, so the
// source goes first.
struct TFSQLStat_new : TVanteroForm {
  UI(TDBGrid, GSQL)
  UI(TRadioGroup, RGTyp)
  UI(TLabel, LOddelovac, Lpozor)
  UI(TEdit, EOddelovac)
  UI(TCheckBox, cbApostrof, cbCislo)
  UI(TButton, BUloz, BZmiz)
  UI(TStatusBar, StatusBar1)
  TFSQLStat_new();
  bool Run(const QStringList& text);

 private:
  void RGTypClick(TComponent* sender);
  void BUlozClick(TComponent* sender);
  bool SaveText(FileKind kind, QChar separator);
  UsersQuery Q{ "Q" };
  DataSource source_{ &Q };
};
}  // namespace

TFSQLStat_new::TFSQLStat_new() : TVanteroForm("FSQLStat_new", "Výběry dat, výpočty a statistické podklady z databáze") {
  Body({ Fill(GSQL),
         Row({ RGTyp, Col({ Lines({ { LOddelovac("&Oddělovač"), EOddelovac } }), cbApostrof("o&apostrofovat"),
                            cbCislo("zkusit převod řetězce na čís&lo") }), Spring }),
         Lpozor(kSheetLimitWarning),
         Buttons({ BUloz("&Ulož...") }, { BZmiz("&Zmiz") }), StatusBar1 },
       980, 620);
  RGTyp.SetCaption(" &Typ souboru pro uložení ");
  RGTyp.SetItems(
      { "DBase a FoxPro (*.DBF)", "Paradox  (*.DB)", "Excel (*.XLS/*.XLSX)", "TXT s oddělovačem", "TXT s tagy" });
  // With these two disabled, SaveText has to tell apart only the separated and the tagged form.
  RGTyp.SetItemEnabled(Dbf, false);
  RGTyp.SetItemEnabled(Paradox, false);  // nobody reads that kind any more
  ON(RGTyp, Click);
  RGTyp.SetItemIndex(Separated);
  EOddelovac.SetMaxLength(1);
  EOddelovac.SetText("|");
  Q.ReadOnly = true;
  // Found once and captured by value, because the handler outlives the constructor.
  const Color ground = IsTestMode() ? kTestGround : clWindow;
  GSQL.OnCellStyle = [ground](Field& field, CellStyle& style) { DrawColoredCell(field, style, ground); };
  FollowLongValues(GSQL);
  ActiveControl = &GSQL;
  StatusBar1.SetText(" ");  // it has its height from the start
  ON(BUloz, Click);

  BZmiz.ModalResult = mrCancel;
  OnClose = [] { CloseBlobDetail(); };
}

// ---- running

static void Trace(const QStringList& text) {
  // For debugging only: the statement as it was given, then a line for each parameter with its
  // value. A file that cannot be written gives a message and the query runs on.
  if (!IsDebugAccount() || Settings().DebugFolder.isEmpty()) return;
  QStringList lines = text;
  lines << "";
  for (const VaultParameter& parameter : VaultParameters) lines << parameter.Name + " \t" + parameter.Value;
  try {
    TextWriter file(Settings().DebugFolder + "sqlVault_dotaz.txt");
    for (const QString& line : lines) file.WriteLine(line);
  } catch (const Error& error) {
    ShowMsg(error.Text);
  }
}

bool TFSQLStat_new::Run(const QStringList& text) {
  // value(0) gives an empty line for an empty statement, where an index would be out of range.
  if (!CheckSqlStatementStart({ .FirstLine = text.value(0).trimmed().toUpper(), .LineCount = int(text.size()) }))
    return false;
  Q.Close();
  Q.Sql = text;
  Q.Params.clear();
  try {
    // The parameters are bound to the text already set in Q. A value that cannot be bound ends the
    // run before anything reaches the database.
    BindVaultValues(VaultParameters, Q);
  } catch (const Error& error) {
    ShowMsg("Dotaz nelze otevřít: " + error.Text);
    return false;
  }
  PrepareSql(Q.Sql, 0, 0, false);
  Trace(text);
  if (!ExecQuery(Q, { .Caption = "Takový SQL dotaz nelze otevřít" })) return false;
  // Widths are limited before the grid is connected, and titles are set after it, when the grid
  // has the columns of this result.
  LimitResultWidths(Q);
  GSQL.SetDataSource(&source_);  // takes the widths
  TitleResult(GSQL);
  return true;
}

// ---- saving

void TFSQLStat_new::RGTypClick(TComponent*) {
  const int kind = RGTyp.ItemIndex();
  EOddelovac.SetEnabled(kind == Separated || kind == Tagged);
  cbApostrof.SetEnabled(kind == Excel);
  cbCislo.SetEnabled(kind == Excel);
}

void TFSQLStat_new::BUlozClick(TComponent*) {
  const auto kind = FileKind(RGTyp.ItemIndex());
  // Without this test, taking the first character below would read past the end of an empty text.
  if (EOddelovac.Text().isEmpty()) {
    ShowMsg("Zadejte oddělovač hodnot pro textový soubor");
    return;
  }
  bool saved = false;
  StatusBar1.SetText("  Ukládám. Prosím, čekejte...");
  SetScreenPointer(Pointer::Wait);
  // Runs at each way out, also after a cancelled file choice, and reads saved only then. The
  // status line therefore reports success only if the file was really written.
  const auto done = qScopeGuard([&] {
    SetScreenPointer(Pointer::Default);
    StatusBar1.SetText(saved ? "  HOTOVO" : " ");
  });
  if (kind != Excel) {
    saved = SaveText(kind, EOddelovac.Text()[0]);
    return;
  }
  try {
    saved = ExportDatasetToExcel(Q, { .AllText = cbApostrof.Checked(), .NumbersFromText = cbCislo.Checked() });
  } catch (const Error& error) {
    ShowMsg("Nezdařilo se ukládání dat do souboru Excelu!!\r\n" + error.Text);
  }
}

bool TFSQLStat_new::SaveText(FileKind kind, QChar separator) {
  const auto path = ChooseSaveFile({ .DefaultExt = "TXT",
                                     .Filter = "Textový (*.txt)|*.TXT|Libovolný (*.*)|*.*",
                                     .Title = "Výběr souboru pro uložení",
                                     .FileName = "VYSTUP.TXT" });
  // A cancelled dialog is no error, so there is no message.
  if (!path) return false;
  try {
    TextWriter file(*path);
    if (kind == Separated) {
      WriteSeparatedRows(Q, separator, file);
    } else {
      WriteTaggedRows(Q, file);
    }
    // Close tells whether the whole text got into the file. A failure there has its own message,
    // different from that for an Error thrown on the way.
    if (file.Close()) return true;
    ShowMsg("Soubor " + *path + " se nepodařilo celý uložit.");
  } catch (const Error& error) {
    ShowMsg("Soubor " + *path + " nelze otevřít, výstup byl zrušen: \r\n" + error.Text);
  }
  return false;
}

// The window lives on the stack for the time of the modal run. After a failed query the user sees
// only the message from Run.
void OpenSqlStatistics(const QStringList& query) {
  TFSQLStat_new window;
  if (window.Run(query)) window.ShowModal();
}

static const Picture picture("FSQLStat_new", [](const QString& query) {
  auto* window = new TFSQLStat_new;
  window->Run({ query.isEmpty()
                    ? QString("SELECT SIDENT, SPRIJMENI, SJMENO, SOBOR, SROC, SDSTUPR FROM STUD ORDER BY SPRIJMENI")
                    : query });
  return window;
});
