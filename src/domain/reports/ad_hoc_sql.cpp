/*
 * Runs a SELECT typed by the user, loaded from a script or handed over by another window, shows
 * its rows and saves them as text or for Excel. A statement goes from the memo through Run into
 * result_, which feeds both the grid and the saving. The query window can open a second one that
 * describes the database tables. A long value is shown in a third, a single one reached through
 * the pointer detail, while DetailColumn remembers which column it follows. Nastav has to be
 * called after a change of the result or of the place in the script, as it enables the controls
 * that depend on them.
 */
#include "domain/reports/ad_hoc_sql.h"

#include <QElapsedTimer>
#include <QFile>
#include <QFileInfo>

#include "common/forms/grid_columns_and_drawing.h"
#include "common/forms/zoom_and_forms.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/test_mode.h"
#include "common/version_check.h"
#include "domain/codelists/column_titles.h"
#include "domain/codelists/query_result_export.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/reports/dbase_viewer.h"
#include "domain/reports/sql_script.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/files/text_writer.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"

// ---- long values

namespace {
struct TFSQLDetailBlob : TForm {
  UI(TMemo, mDetail)
  UI(TButton, BZmiz)
  TFSQLDetailBlob() : TForm("FSQLDetailBlob", "Detail položky") {
    Body({ Fill(mDetail), Buttons({}, { BZmiz("&Zmiz") }) }, 520, 360);
    mDetail.SetReadOnly(true);
    BZmiz.OnClick = [this](TComponent*) { Close(); };
    // Closing the window ends the following: the next click on a short value no longer brings it
    // back.
    OnClose = [] { DetailColumn.clear(); };
    ZoomForm(*this, ZoomLevel());
  }
};
TFSQLDetailBlob* detail = nullptr;  // at the end of the program the screen goes first
}  // namespace

// The window is made at first use and then only refilled. Its closing does not reset the pointer,
// so the object has to outlive that.
void ShowBlobDetail(const QString& text, const QString& columnName) {
  if (!detail) detail = new TFSQLDetailBlob;
  detail->SetCaption("Detail položky " + columnName);
  detail->mDetail.SetText(text);
  detail->Show();
}

// The pointer is cleared before the object is destroyed, so a later ShowBlobDetail builds a new
// window. With no window open the delete does nothing.
void CloseBlobDetail() {
  DetailColumn.clear();
  delete std::exchange(detail, nullptr);
}

void FollowLongValues(DataGrid& grid) {
  const auto show = [&grid](GridColumn* clicked) {
    const Field* field = clicked ? clicked->Data() : nullptr;
    // A click on a long value chooses the column, and a click on another kind of value keeps that
    // choice. After a click on POZNAMKA, a click on a number in another row shows the POZNAMKA of
    // that row. The remembered name has to exist in the current result, which is why Run clears it
    // first.
    if (field && field->Type == DataType::Memo) DetailColumn = field->Name;
    if (!DetailColumn.isEmpty() && !grid.Data()->Empty())
      ShowBlobDetail((*grid.Data())[DetailColumn].Text(), DetailColumn);
  };
  grid.OnCellClick = [show](GridColumn& column) { show(&column); };
  grid.OnKeyDown = [&grid, show](TComponent*, KeyStroke& key) {  // the click for the keyboard
    if (key.Code != keyEnter || !key.Plain()) return;
    // The key is used up here, so the grid does not act on Enter as well.
    key.Code = 0;
    show(grid.CurrentColumn());
  };
}

void LimitResultWidths(Dataset& result) {
  constexpr int kWidestColumn = 30;  // characters
  for (Field* field : result.Fields()) {
    // A text or memo of size 0 has no known length and gets the full 30 characters. Other columns
    // are only cut down: 80 becomes 30, 12 stays 12.
    const bool unknown = field->Size == 0 && (field->Type == DataType::Text || field->Type == DataType::Memo);
    field->DisplayWidth = unknown ? kWidestColumn : std::min(field->DisplayWidth, kWidestColumn);
  }
}

// ---- the descriptions of tables

namespace {
struct TFPopisTab : TVanteroForm {
  UI(TComboBox, CBTabulky)
  UI(TLabel, LTabulka)
  UI(TDBGrid, GSloupce)
  UI(TButton, BZmiz)
  TFPopisTab();

 private:
  void CBTabulkyChange(TComponent*);
  TOraQuery columns_{ "QSloupce" };
  DataSource source_{ &columns_ };
};
}  // namespace

TFPopisTab::TFPopisTab() : TVanteroForm("FPopisTab", "Databázové tabulky") {
  Body({ Row({ Label("&Tabulka"), Fill(CBTabulky) }), LTabulka, Fill(GSloupce), Buttons({}, { BZmiz("&Zmiz") }) }, 760, 480);
  // TABULKY holds a row for each column of a table, hence the distinct. A table must also be in
  // TABSREPL, and one with POHLED filled in any of its rows is left out.
  static const QString tables = R"(
    select distinct a.TABULKA, POZNAMKA
      from TABULKY a, TABSREPL b
     where a.TABULKA = b.TABULKA and a.TABULKA not in (select TABULKA from TABULKY where POHLED is not null)
     order by a.TABULKA)";
  for (Dataset& row : Rows(tables)) {
    const QString note = row["POZNAMKA"].IsNull() ? QString() : ":  " + row["POZNAMKA"].Text();
    // The item shows the name with its note but carries the bare name as data, which
    // CBTabulkyChange uses for its query.
    CBTabulky.Add(row["TABULKA"].Text() + note, row["TABULKA"].Text());
  }
  GSloupce.AddColumn("PORADI", "Pořadí", 52, Align::Right);
  GSloupce.AddColumn("SLOUPEC", "Sloupec", 160);
  GSloupce.AddColumn("TYP", "Typ", 72);
  GSloupce.AddColumn("DELKASL", "Délka", 50, Align::Right);
  GSloupce.AddColumn("DEC", "Desetin", 58, Align::Right);
  GSloupce.AddColumn("NOTNULL", "Povinný", 60);
  GSloupce.AddColumn("JEPK", "Klíč", 40);
  GSloupce.AddColumn("POPIS", "Popis", 220);
  columns_.ReadOnly = true;
  GSloupce.SetDataSource(&source_);
  ON(CBTabulky, Change);
  // Without a table there is no item to read a name from, so the query of columns stays closed.
  if (CBTabulky.Count() == 0) return;
  CBTabulky.SetItemIndex(0);
  CBTabulkyChange(nullptr);
}

void TFPopisTab::CBTabulkyChange(TComponent*) {
  // Oracle numbers rows before it sorts them, so ROWNUM stands outside the sorted subquery; inside
  // it PORADI would not follow CISLO. A TYPSL that decode does not list leaves TYP empty.
  static const QString sql = R"(
    select ROWNUM PORADI, t.*
      from (select SLOUPEC, DELKASL, DEC, NOTNULL, JEPK, nvl(POPIS, PARNAZEV) POPIS,
                   decode(TYPSL, 'V', 'varchar2', 'L', 'varchar2', '+', 'number', 'N', 'number', 'P', 'blob',
                          'D', 'date', 'T', 'date', 'B', 'clob') TYP
              from TABULKY
             where TABULKA = :NAME
             order by CISLO, SLOUPEC) t)";
  const QString table = CBTabulky.Data(CBTabulky.ItemIndex()).toString();
  LTabulka.SetText("tabulka: " + table);
  columns_.Close();
  columns_.SetSql(sql, { { "NAME", table } });
  ExecQuery(columns_);
}

// ---- the query

namespace {
constexpr Color kTestGround = Color::Rgb(188, 223, 157), kOutdatedGround = Color::Rgb(232, 232, 232);
// The values are the positions of the items in RGTyp and of the first four filters in the save
// dialog, so the three orders must change together.
enum FileKind { Dbf, Paradox, Excel, Separated };
// Ends with a slash, and stays empty until a file has been chosen in one of the dialogs. It
// outlives the window, so the next one saves to the same folder.
QString lastFolder;  // of scripts and saved results

struct TFSQLStat : TVanteroForm {
  UI(TPanel, PDotaz)
  UI(TMemo, MSQL)
  UI(TButton, BVykonej, BScript, BPredchozi, BDalsi, BTabulky)
  UI(TLabel, LCas, LOddelovac, Lpozor)
  UI(TDBGrid, GSQL)
  UI(TRadioGroup, RGTyp, RGKod)
  UI(TEdit, EOddelovac)
  UI(TCheckBox, cbApostrof, cbCislo)
  UI(TButton, BUloz, BZmiz)
  TFSQLStat();
  bool Run();
  bool OpenScript();  // false = the user chose none, or it is empty
  void RunWholeScript();
  // Needs a script with at least one statement; RunSqlScriptFile calls it only after OpenScript
  // has returned true.
  void NameOutputByScript() { outputName_ = script_.front().OutputName; }

 private:
  void Lay();
  void Nastav();
  void LoadStatement(size_t index);
  void RGTypClick(TComponent*);
  void BUlozClick(TComponent*);
  std::optional<QString> TextFileName();
  void SaveText();

  UsersQuery result_{ "QSQL" };
  DataSource source_;
  std::vector<ScriptStatement> script_;
  // Index into script_; it is 0 also when no script is loaded.
  size_t statement_ = 0;
  QString outputName_;     // results are saved under it without a question
  bool outdated_ = false;  // the text was changed since it ran
  std::unique_ptr<TFPopisTab> tables_;
};
}  // namespace

void TFSQLStat::Lay() {
  const Item commands =
      Row({ BVykonej("&Vykonej"), BScript("&Script..."), BPredchozi, BDalsi, BTabulky("Ta&bulky"), Spring, LCas });
  const Item options = Col({ Row({ LOddelovac("&Oddělovač"), EOddelovac, Spring }), cbApostrof("o&apostrofovat"),
                             cbCislo("zkusit převod řetězce na čís&lo"), Spring });
  Body({ In(PDotaz, { Fill(MSQL), commands }), Fill(GSQL),
         Row({ RGTyp(" &Typ souboru pro uložení "), RGKod(" &Kódová stránka pro uložení "), options, Spring }),
         Lpozor(kSheetLimitWarning), Buttons({}, { BUloz("&Ulož..."), BZmiz("&Zmiz") }) },
       980, 660);
  MSQL.SetFont({ .Family = "Courier New", .Size = 9 });
  MSQL.SetMinHeight(130);
  MSQL.SetFieldLabel("SQL dotaz");
  BVykonej.SetHint("Ctrl+Enter");
  BPredchozi.SetSymbol(Symbol::Prior);
  BPredchozi.SetHint("Předchozí dotaz skriptu");
  BDalsi.SetSymbol(Symbol::Next);
  BDalsi.SetHint("Další dotaz skriptu");
  BTabulky.SetHint("Přehled databázových tabulek");
  RGTyp.SetItems({ "DBase a FoxPro (*.DBF)", "Paradox  (*.DB)", "Excelu (*.XLS/*.XLSX)", "TXT s oddělovačem" });
  // These two are shown but cannot be chosen. BUlozClick only tells Excel from the rest, so an
  // item enabled here would be saved as text.
  RGTyp.SetItemEnabled(Dbf, false);
  RGTyp.SetItemEnabled(Paradox, false);
  // The order must match kCodePages in SaveText, which is indexed by the chosen item.
  RGKod.SetItems({ "Win 1250", "Latin II", "bratři Kameničtí" });
  RGKod.SetItemIndex(0);
  EOddelovac.SetMaxLength(1);
  EOddelovac.SetText("|");
  AsksAtEscape = false;
}

TFSQLStat::TFSQLStat() : TVanteroForm("FSQLStat", "Výběry dat, výpočty a statistické podklady z databáze") {
  Lay();
  SetFormCaptionWithVersion(*this, Caption());
  ColorFormForTest(*this, kTestGround);
  // A detail window left by an earlier result would follow a column that this result may not have.
  CloseBlobDetail();
  result_.ReadOnly = true;
  GSQL.SetDataSource(&source_);
  GSQL.OnCellStyle = [this, ground = IsTestMode() ? kTestGround : clWindow](Field& field, CellStyle& style) {
    DrawColoredCell(field, style, outdated_ ? kOutdatedGround : ground);
  };
  FollowLongValues(GSQL);
  // Only the first change after a run repaints the grid in the outdated colour; further typing
  // finds the flag already set.
  MSQL.OnChange = [this](TComponent*) {
    if (!std::exchange(outdated_, true)) GSQL.Repaint();
  };
  MSQL.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    // The exchange clears the key and yields its old code, which is not zero, so the condition
    // holds and the memo gets no Enter.
    if (key.Ctrl && key.Code == keyEnter && std::exchange(key.Code, 0)) Run();
  };
  BVykonej.OnClick = [this](TComponent*) { Run(); };
  BScript.OnClick = [this](TComponent*) {
    if (OpenScript()) BVykonej.SetFocus();
  };
  // Nastav enables this button only past the first statement, so the unsigned index does not wrap
  // below zero.
  BPredchozi.OnClick = [this](TComponent*) { LoadStatement(statement_ - 1); };
  BDalsi.OnClick = [this](TComponent*) { LoadStatement(statement_ + 1); };
  BTabulky.OnClick = [this](TComponent*) {
    if (!tables_) tables_ = std::make_unique<TFPopisTab>();
    tables_->Show();
  };
  ON(RGTyp, Click);
  ON(BUloz, Click);
  OnClose = [] { CloseBlobDetail(); };
  RGTyp.SetItemIndex(Separated);
  Nastav();
}

void TFSQLStat::Nastav() {
  LCas.SetVisible(result_.Active());
  SetEnabled({ GSQL, BUloz }, result_.Active());
  BPredchozi.SetEnabled(statement_ > 0);
  // Written as a sum because size() - 1 would wrap to a huge number for an empty script.
  BDalsi.SetEnabled(statement_ + 1 < script_.size());
}

// True means that a new result is open and shown. A text that is not a plain SELECT is refused
// before anything is closed, so the former result stays in the grid.
bool TFSQLStat::Run() {
  CloseBlobDetail();
  QString text = MSQL.Text().trimmed();
  if (!IsPlainSelect(text)) return !ShowMsg("SQL dotaz není prostý Select");
  // Oracle does not accept the closing semicolon in a statement sent to it, so one is cut off.
  if (text.endsWith(';')) text.chop(1);
  QElapsedTimer timer;
  timer.start();
  SetScreenPointer(Pointer::Wait);
  // Runs at every return below, so a failed query also gets the pointer back and finds the saving
  // disabled.
  const auto done = qScopeGuard([this] {
    SetScreenPointer(Pointer::Default);
    Nastav();
  });
  result_.Close();
  // The grid is detached while the query is replaced and attached again once the widths are
  // limited. After a failure it stays without data.
  source_.Attach(nullptr);
  result_.SetSql(text.remove('\r'));
  if (!ExecQuery(result_, { .Caption = "Takový SQL dotaz nelze otevřít" })) return false;
  LimitResultWidths(result_);
  outdated_ = false;
  source_.Attach(&result_);
  TitleResult(GSQL);
  // The time of day wraps after 24 hours, so a longer run would show only the remainder.
  LCas.SetText(QTime(0, 0).addMSecs(int(timer.elapsed())).toString("hh:mm:ss"));
  return true;
}

// ---- scripts

void TFSQLStat::LoadStatement(size_t index) {
  // Only loads the text; the grid keeps the former result until Run. An index past the end, as
  // with an empty script, clears the memo.
  statement_ = index;
  MSQL.SetLines(index < script_.size() ? script_[index].Lines : QStringList());
  Nastav();
}

bool TFSQLStat::OpenScript() {
  TOpenDialog dialog;
  dialog.Title = "Otevření souboru se SQL dotazy";
  dialog.DefaultExt = "SQL";
  dialog.Filter = "SQL script|*.SQL|Libovolný soubor|*.*";
  dialog.InitialDir = Variant().RunsWholeScripts ? DocumentsDir : WorkDir;
  if (!dialog.Execute()) return false;
  // Results are later saved to this folder, so they land beside the script.
  lastFolder = QFileInfo(dialog.FileName).path() + '/';
  const QByteArray bytes = LoadFile(dialog.FileName);
  // Bytes that form valid UTF-8 are read as such, others as Windows 1250. Plain ASCII reads the
  // same either way, while a 1250 "č", the single byte E8, followed by an ASCII letter is not
  // valid UTF-8.
  script_ = SplitSqlScript(FromCodePage(bytes, bytes.isValidUtf8() ? 65001 : 1250));
  LoadStatement(0);
  return !script_.empty();
}

void TFSQLStat::RunWholeScript() {
  for (size_t i = 0; i < script_.size(); ++i) {
    LoadStatement(i);
    // The third statement is saved as SQL3.TXT. With a name set, TextFileName asks nothing, so the
    // whole script runs without a save dialog.
    outputName_ = QString("SQL%1").arg(i + 1);
    if (Run()) {
      SaveText();
    } else if (const std::optional<QString> former = TextFileName()) {
      QFile::remove(*former);  // last year's result would pass for this one
    }
  }
}

// ---- saving

void TFSQLStat::RGTypClick(TComponent*) {
  SetEnabled({ EOddelovac, RGKod }, RGTyp.ItemIndex() == Separated);
  SetEnabled({ cbApostrof, cbCislo }, RGTyp.ItemIndex() == Excel);
}

// Returns no value only when the user cancels the dialog; a preset name always gives a path and
// leaves lastFolder alone.
std::optional<QString> TFSQLStat::TextFileName() {
  const QString folder = lastFolder.isEmpty() ? WorkDir : lastFolder;
  if (!outputName_.isEmpty()) return folder + outputName_ + ".TXT";
  TSaveDialog dialog;
  dialog.Title = "Výběr souboru pro uložení";
  dialog.Filter = "DBase a FoxPro|*.DBF|Paradox|*.DB|Excel|*.XLS|Textový|*.TXT|Libovolný|*.*";
  // The dialog counts its filters from one: Separated is 3, and the fourth filter is the text one.
  dialog.FilterIndex = Separated + 1;
  dialog.DefaultExt = "TXT";
  dialog.InitialDir = folder;
  dialog.FileName = "VYSTUP.TXT";
  if (!dialog.Execute()) return {};
  lastFolder = QFileInfo(dialog.FileName).path() + '/';
  return dialog.FileName;
}

void TFSQLStat::SaveText() {
  constexpr std::array kCodePages{ 1250, 852, 895 };
  const std::optional<QString> path = TextFileName();
  if (!path) return;
  try {
    TextWriter file(*path, { .CodePage = kCodePages.at(RGKod.ItemIndex()) });
    // Needs a delimiter of at least one character. BUlozClick checks that, and RunWholeScript
    // relies on the "|" set in Lay.
    WriteSeparatedRows(result_, EOddelovac.Text()[0], file);
    if (!file.Close()) ShowMsg("Soubor " + *path + " se nepodařilo celý uložit.");
  } catch (const Error& error) {
    ShowMsg("Soubor " + *path + " nelze otevřít, výstup byl zrušen: " + error.Text);
  }
}

void TFSQLStat::BUlozClick(TComponent*) {
  if (EOddelovac.Text().isEmpty()) {
    ShowMsg("Zadejte oddělovač hodnot pro textový soubor");
    return;
  }
  if (RGTyp.ItemIndex() != Excel) return SaveText();
  try {
    ExportDatasetToExcel(result_, { .AllText = cbApostrof.Checked(), .NumbersFromText = cbCislo.Checked() });
  } catch (const Error&) {  // the writer has shown the reason
    ShowMsg("Nezdařilo se ukládání dat do souboru Excelu!!");
  }
}

void ShowSQLStat(const QStringList& statement) {
  TFSQLStat window;
  window.MSQL.SetLines(statement);
  // A prepared statement hides the query panel, so its user sees only the result. If it fails, the
  // window is not shown at all; without a statement the window opens for typing and nothing is
  // run.
  window.PDotaz.SetVisible(statement.isEmpty());
  if (statement.isEmpty() || window.Run()) window.ShowModal();
}

void RunSqlScriptFile() {
  TFSQLStat window;
  if (!window.OpenScript()) return;
  // In this variant the window serves only as a worker: the statements run and are saved, but it
  // is never shown.
  if (Variant().RunsWholeScripts) return window.RunWholeScript();
  window.NameOutputByScript();
  window.Run();
  window.ShowModal();
}

// These objects are built when the program starts, but each window only when the function given
// here is called.
static const Picture tablesPicture("FPopisTab", [](const QString&) { return new TFPopisTab; });
static const Picture queryPicture("FSQLStat", [](const QString&) {
  auto* window = new TFSQLStat;
  window->MSQL.SetLines({ "select SOBOR, SROC, count(*) POCET", "  from STUD", " group by SOBOR, SROC order by 1, 2" });
  window->Run();
  return window;
});
static const Picture detailPicture("FSQLDetailBlob", [](const QString&) -> TForm* {
  ShowBlobDetail("Student má uznané předměty z předchozího studia.\r\nRozhodnutí ze dne 12. 9. 2026.", "POZNAMKA");
  return detail;
});
