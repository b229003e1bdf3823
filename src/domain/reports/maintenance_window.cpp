// The window "Speciální výpočty pro Vantero" with the repairs of layout_maintenance, and the free SQL window behind it.
#include <QElapsedTimer>

#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "domain/reports/layout_lines.h"
#include "domain/reports/layout_maintenance.h"
#include "domain/reports/layout_text.h"
#include "domain/reports/report_agendas.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static QString Duration(const QElapsedTimer& timer, const char* format) {
  return QTime(0, 0).addMSecs(int(timer.elapsed())).toString(format);
}

bool MayQueryFreely() { return IsTestDbHost && SameCode(Settings().ReportMaintenanceAccount, CurrentLogin); }

// ---- any statement, for the maker's account on the test server

namespace {
struct TFDotazy : TVanteroForm {
  UI(TEdit, EDotaz1, EDotaz2)
  UI(TCheckBox, ChBRqL)
  UI(TDBGrid, GDotaz)
  UI(TDBMemo, MDotaz)
  UI(TButton, BVykonej, BZmiz)
  TFDotazy();

 private:
  void BVykonejClick(TComponent*);
  bool ShowResult();
  TOraQuery query_{ "QDotaz" };
  DataSource source_{ &query_ };
};
}  // namespace

TFDotazy::TFDotazy() : TVanteroForm("FDotazy", "\"Dotazník pro nenáročné\"") {
  Body({ Lines({ { Label("&Dotaz"), EDotaz1 }, { Label("&pokračování"), EDotaz2 } }), ChBRqL("RqL"),
         Fill(Row({ Fill(GDotaz), MDotaz })), Buttons({}, { BVykonej("&Vykonej"), BZmiz("&Zmiz") }) },
       820, 480);
  ChBRqL.SetHint("Výsledek lze opravovat");
  MDotaz.SetFieldLabel("Dlouhý text");
  MDotaz.SetVisible(false);
  GDotaz.SetText("Zadejte dotaz a stiskněte Vykonej.");
  GDotaz.SetDataSource(&source_);
  AsksAtEscape = false;
  ON(BVykonej, Click);
  OnCloseQuery = [this] {
    if (query_.Editing()) query_.Post();
    return true;
  };
}

bool TFDotazy::ShowResult() {
  GDotaz.SetText("Dotazu nic neodpovídá.");
  try {
    query_.Open();
  } catch (const DbError&) {
    return !ShowMsg("Takový dotaz nelze otevřít");
  }
  for (const Field* field : query_.Fields()) {
    if (field->Type != DataType::Memo && field->Type != DataType::Blob) continue;
    MDotaz.DataField = field->Name;
    MDotaz.SetDataSource(&source_);
    MDotaz.SetVisible(true);
    break;
  }
  return true;
}

void TFDotazy::BVykonejClick(TComponent*) {
  static const QStringList words{ "SELECT", "INSERT", "DELETE", "UPDATE", "ALTER", "DROP", "CREATE", "REVOKE" };
  const QString first = EDotaz1.Text().trimmed(), word = first.section(' ', 0, 0).toUpper();
  if (!first.contains(' ') || !words.contains(word)) {
    ShowMsg("Dotaz nezačíná správným slovem");
    return;
  }
  if (query_.Editing()) query_.Post();
  MDotaz.SetDataSource(nullptr);
  MDotaz.SetVisible(false);
  query_.Close();
  query_.Sql = { first, EDotaz2.Text() };
  query_.ReadOnly = !ChBRqL.Checked();
  GDotaz.SetEditing(ChBRqL.Checked());
  QElapsedTimer timer;
  timer.start();
  if (word != "SELECT") query_.Execute();
  if (word != "SELECT" || ShowResult()) ShowMsg("Dotaz zpracován za " + Duration(timer, "hh:mm:ss"));
}

// ---- the repairs

namespace {
struct RefreshTrace {  // what a refresh has changed, for the maker's account
  QStringList Before = {}, After = {}, Numbers = {}, Reports = {};
  void Add(const QString& rid, const QStringList& before, const QStringList& after);
  void Save(const QString& duration) const;
};

struct TFVanteroVypo : TVanteroForm {
  UI(TEdit, ESestavy)
  UI(TButton, BOpravaSestav, BJmena, BDotaznik, BPrekopani, BZmiz)
  UI(TLabel, LHotovo, LPocet)
  TFVanteroVypo();

 private:
  void Connect(TButton& button, void (TFVanteroVypo::*run)());
  void ShowDone(const QString& text);
  void RefreshReports();
  void FillNames();
  void RestructureReports();
  const bool maker_ = MayQueryFreely();
};
}  // namespace

void RefreshTrace::Add(const QString& rid, const QStringList& before, const QStringList& after) {
  for (qsizetype i = 0; i < before.size(); ++i) {
    if (before[i] == after[i]) continue;
    Before << rid + '\t' + before[i];
    After << rid + '\t' + after[i];
    const QString number = GetLayoutItemFieldNo(after[i]);
    Numbers << '\'' + (number.isEmpty() ? GetSortItemFieldNo(after[i]) : number) + '\'';
  }
  Numbers.removeDuplicates();
  Reports << '\'' + rid + '\'';
}

void RefreshTrace::Save(const QString& duration) const {
  if (Settings().DebugFolder.isEmpty()) return;
  const QString stem = Settings().DebugFolder + "oprava tisk.sestav ";
  try {
    WriteTextFile(stem + "PRED.txt", Before);
    WriteTextFile(stem + "PO.txt", After);
    WriteTextFile(stem + "FF.CISLO.txt", { Numbers.join(',') });
    WriteTextFile(stem + "RID.txt", { duration, Reports.join(',') });
  } catch (const Error&) {  // the reports are repaired all the same
  }
}

TFVanteroVypo::TFVanteroVypo() : TVanteroForm("FVanteroVypo", "Speciální výpočty pro Vantero") {
  Body({ Lines({ { Label("&Sestavy pro:"), ESestavy } }), BOpravaSestav("&Oprava sestav podle aktuálního FF"),
         BJmena("Doplnit &jméno při ukončení studia"), BDotaznik("&Dotazník pro nenáročné"),
         BPrekopani("&Překopání sestav"), Row({ LHotovo("Hotovo:"), Fill(LPocet("0")) }), Buttons({}, { BZmiz("&Zmiz") }) },
       360);
  ESestavy.SetText("STUD");
  ESestavy.SetReadOnly(!maker_);
  SetVisible({ BDotaznik, BPrekopani, LHotovo, LPocet }, maker_);
  Connect(BOpravaSestav, &TFVanteroVypo::RefreshReports);
  Connect(BJmena, &TFVanteroVypo::FillNames);
  Connect(BPrekopani, &TFVanteroVypo::RestructureReports);
  BDotaznik.OnClick = [](TComponent*) { ShowFreeQueries(); };
  OnCloseQuery = [this] { return BZmiz.Enabled(); };
}

void TFVanteroVypo::Connect(TButton& button, void (TFVanteroVypo::*run)()) {
  button.OnClick = [this, run](TComponent*) {
    const auto showIdle = [this](bool idle) {
      SetEnabled({ BOpravaSestav, BJmena, BDotaznik, BPrekopani, BZmiz }, idle);
      SetVisible({ LHotovo, LPocet }, !idle);
      LPocet.SetText("0");
    };
    showIdle(false);
    const auto done = qScopeGuard([&] { showIdle(true); });
    (this->*run)();
  };
}

void TFVanteroVypo::ShowDone(const QString& text) {
  LPocet.SetText(text);
  PaintWindows();
}

static QString LayoutText(const QStringList& lines) { return lines.join("\r\n") + "\r\n"; }

void TFVanteroVypo::RefreshReports() {
  static const QString reports = R"(
    select RID, VSELE, POPIS, TEXTTRIDENI
      from SESTAVA
     where VSELE = nvl(:CODE, VSELE)
     order by VSELE, RID)";
  QElapsedTimer timer;
  timer.start();
  RefreshTrace trace;
  FieldCatalogue master, detail;
  QString code;
  for (Dataset& row : Rows(reports, { { "CODE", ESestavy.Text().trimmed().toUpper() } }, "Nedoopraveno ...")) {
    if (row["VSELE"].Text() != code) {
      ShowDone(std::exchange(code, row["VSELE"].Text()));
      const AgendaPair pair = GetAgendaPair(GetTableIndex(code));
      master = LoadFieldCatalogue(pair.Master == tbNic ? QStringList{ code } : CatalogueTables(pair.Master));
      detail = pair.Paired() ? LoadFieldCatalogue(CatalogueTables(pair.Detail, pair.Through)) : FieldCatalogue();
    }
    const QStringList lines = SplitLayoutText(row["POPIS"].Text());
    const RefreshedLayout fresh = RefreshLayout(lines, master, detail);
    if (fresh.Lines == lines && fresh.SortCaption == row["TEXTTRIDENI"].Text()) continue;
    try {
      Change("update SESTAVA set POPIS = :POPIS, TEXTTRIDENI = :TRIDENI where RID = :RID",
             { { "POPIS", LayoutText(fresh.Lines) }, { "TRIDENI", fresh.SortCaption }, { "RID", row["RID"].Value() } });
      trace.Add(row["RID"].Text(), lines, fresh.Lines);
    } catch (const Error& error) {
      ShowMsg("Nejde to: " + error.Text);
    }
  }
  if (maker_) trace.Save(Duration(timer, "hh:mm.ss"));
  ShowMsg("Hotovo");
}

void TFVanteroVypo::FillNames() {
  const QStringList question{ "U studií A, Z, u kterých chybí \"Příjmení při ukončení studia\",",
                              "se doplní: \"Jméno\", \"Příjmení\", \"Titul před/za\" a \"Pohlaví\".",
                              "Opravdu chcete doplnit příjmení... při ukončení studia" };
  if (!AskYesNo(question.join("\r\n"), true)) return;
  QStringList missing = FillArchiveNames([this](int done) {
    if (done % 10 == 0) ShowDone(QString::number(done));
  });
  for (QString& person : missing) person.prepend("Chybí OSOBA v Zzzl_Osoba: ");
  if (!missing.isEmpty()) ShowMsg(missing.join("\r\n"));
}

void TFVanteroVypo::RestructureReports() {
  int refused = 0;
  for (Dataset& row : Rows("select RID, VSELE, POPIS from SESTAVA order by RID")) {
    ShowDone(row["RID"].Text());
    const auto lines = RestructureLayout(SplitLayoutText(row["POPIS"].Text()), row["VSELE"].Text());
    refused += !lines;
    if (!lines) continue;
    try {
      Change("update SESTAVA set POPIS = :POPIS where RID = :RID",
             { { "POPIS", LayoutText(*lines) }, { "RID", row["RID"].Value() } });
    } catch (const Error&) {
      ShowMsg("Nejde to...");
    }
  }
  if (refused > 0) ShowMsg(QString("Sestavy, které už mají nový tvar, zůstaly beze změny (%1).").arg(refused));
}

void ShowFreeQueries() { TFDotazy().ShowModal(); }
void ShowMaintenanceTools() { TFVanteroVypo().ShowModal(); }

static const Picture toolsPicture("FVanteroVypo", [](const QString&) { return new TFVanteroVypo; });
static const Picture queryPicture("FDotazy", [](const QString&) { return new TFDotazy; });
