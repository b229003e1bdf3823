/*
 * Lists the stored reports of one agenda in a modal window and prints, edits, deletes or merely
 * picks one of them. Choosing an agenda sets up the shared report state, rebuilds its conditions
 * and reopens the list, in that order, since the later steps read what the earlier ones set.
 * Commands that load a layout use the same state and reset it when they end. A request with a
 * report number first tries to run that report unseen; the window opens only if the list lacks it.
 */
#include "domain/reports/report_chooser.h"

#include "common/forms/form_texts.h"
#include "common/forms/zoom_and_forms.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filters_in_force_window.h"
#include "domain/reports/definition_dialog.h"
#include "domain/reports/layout_items.h"
#include "domain/reports/report_agendas.h"
#include "domain/reports/run_window.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {
constexpr int kFirstOwnReport = 100;  // those below come with the system

struct TFTisk : TVanteroForm {
  UI(TPanel, PanelHore, PanelDole)
  UI(TComboBox, CBSestava)
  UI(TEdit, EVNazvu, eID)
  UI(TCheckBox, ChBMojeFak)
  UI(TRadioButton, rbMoje, rbMojeNull, rbVse)
  UI(TDBGrid, DBGSestava)
  UI(TLabel, LFiltr, LTrideni)
  UI(TButton, BVyber, TFil3, BZobrazFT)
  UI(TButton, BNovSest, BDefinovat, BVymaz, BTexty, BZvolit, BNic, BTiskTed, BZmiz)
  QString ChosenReportCode;

  explicit TFTisk(const ReportRequest& request);
  bool RunAtOnce(int rid);  // false = the list has no such report

 private:
  void Lay();
  void SetupReportListColumns();
  void Connect();
  void SelectAgenda();
  Where ListCondition();
  void OpenList(const QString& rid = {});
  void ResetReport();
  void ShowButtons();
  void SortBy(GridColumn& column);
  void WithLoadedReport(const std::function<void(const ReportDefinition&)>& work);
  void Define(const ReportDefinition& definition);
  bool ReselectSavedReport(int rid, const QString& name);
  void BVymazClick(TComponent*);
  bool Choosing() const { return request_.Key == kChooseForParameters; }

  const ReportRequest request_;
  const std::vector<tCo> agendas_;  // as the combo lists them
  InformaceOSestavach report_;
  TOraQuery QVyberSest{ "QVyberSest" };
  DataSource source_{ &QVyberSest };
  QString sortedBy_ = "NAZEV";
  bool descending_ = false;
};
}  // namespace

// ---- the window

void TFTisk::Lay() {
  const Item search = Row({ Label("&Název obsahuje"), Fill(EVNazvu), Label("&ID sestavy"), eID, ChBMojeFak,
                            rbMoje("Jen moje"), rbMojeNull("Smím opravit"), rbVse("Všechny"), BVyber("Vý&běr") });
  const Item inForce = Lines({ { Label("Filtr"), Fill(LFiltr) }, { Label("Třídění"), Fill(LTrideni) } });
  Body({ In(PanelHore, { Row({ Label("Z č&eho:"), CBSestava, Spring }) }), search, Fill(DBGSestava),
         In(PanelDole, { Row({ Fill(inForce), TFil3("&Filtr..."), BZobrazFT("Filtry a &třídění") }) }),
         Buttons({ BNovSest("No&vá"), BDefinovat("Opr&ava"), BVymaz("Vy&mazat"), BZvolit("&Zvolit"), BNic("&Nic"),
                   BTexty("Te&xt. soubory") },
                 { BTiskTed("&Příprava tisku"), BZmiz("&Zmiz") }) },
       980, 560);
  CBSestava.SetDropDownCount(24);
  CBSestava.SetWidth(380);
  // Nine digits give at most 999999999, which fits an int, so a typed number cannot overflow
  // toInt.
  eID.SetMaxLength(9);
  for (TLabel* caption : { &LFiltr, &LTrideni }) caption->SetAccelerator(false);
  rbMojeNull.SetHint("sestavy: moje + bez vlastníka");
  rbVse.SetHint("sestavy: moje + bez vlastníka + jiní vlastníci");
  BZvolit.SetHint("Kód vybrané sestavy se přenese do Parametrů.");
  BNic.SetHint("V Parametrech se vynuluje kód sestavy.");
  BZobrazFT.SetHint("Zobrazení filtrů a třídění");
  TFil3.SetHint("Dočasné nastavení filtru a třídění pro tisky");
  AsksAtEscape = false;
  ActiveControl = &DBGSestava;
}

void TFTisk::SetupReportListColumns() {
  DBGSestava.AddColumn("RID", "ID", 46, Align::Right);
  DBGSestava.AddColumn("NAZEV", "Název sestavy", 290).SetTitleBold(true);
  DBGSestava.AddColumn("TEXTTRIDENI", "Uložené třídění", 150);
  DBGSestava.AddColumn("TYPTISKU", "Jak", 36);
  DBGSestava.AddColumn("SLOUPCU", "Sl.", 36, Align::Right);
  DBGSestava.AddColumn("RKDO", "Vlastník", 96);
  DBGSestava.AddColumn("RDT", "Vytvořeno/změněno", 134);
  DBGSestava.AddColumn("DTTISKU", "Datum a čas tisku", 134);
  QVyberSest.ReadOnly = true;
  DBGSestava.SetRowSelect(true);
  DBGSestava.SetDataSource(&source_);
  DBGSestava.OnTitleClick = [this](GridColumn& column) { SortBy(column); };
}

// SelectAgenda comes last because it reads the combo, the number, the owner buttons and the
// faculty box, all of which must have their values by then.
TFTisk::TFTisk(const ReportRequest& request)
    : TVanteroForm("FTisk", "Výběr sestavy pro tisk"),
      request_(request),
      agendas_(request.ReportId == kChooseForOneRecord ? SingleRecordAgendas() : PrintableAgendas()) {
  Lay();
  SetupReportListColumns();
  for (const tCo agenda : agendas_) CBSestava.Add(TableCaptions.at(agenda));
  // An agenda that is not in the list gives the index one past the end, and the remainder turns it
  // into the first: of 12 agendas, place 12 becomes 0 while place 5 stays 5.
  CBSestava.SetItemIndex(int((std::ranges::find(agendas_, request.Agenda) - agendas_.begin()) % agendas_.size()));
  if (request.ReportId > 0) eID.SetText(QString::number(request.ReportId));
  (request.ReportId > 0 ? rbVse : rbMojeNull).SetChecked(true);
  // The caption is also the LIKE pattern of ListCondition, and its first three characters are the
  // prefix in ReselectSavedReport: where characters three and four of the code are 23, it is 23-%.
  ChBMojeFak.SetCaption(CurrentFaculty.mid(2, 2) + "-%");
  ChBMojeFak.SetVisible(IsMultiFaculty && AtUniversity());
  PanelHore.SetVisible(request.Key.isEmpty() || (request.ReportId == kChooseForOneRecord && !Choosing()));
  PanelDole.SetVisible(request.Key.isEmpty());
  SetVisible({ BDefinovat, BVymaz }, !Choosing());
  SetVisible({ BZvolit, BNic }, Choosing());
  Connect();
  SelectAgenda();
}

void TFTisk::Connect() {
  CBSestava.OnChange = BVyber.OnClick = [this](TComponent*) { SelectAgenda(); };
  EVNazvu.OnKeyDown = eID.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code != keyEnter || !key.Plain()) return;
    key.Code = 0;  // what was typed here must first narrow the list that Enter prints from
    SelectAgenda();
    DBGSestava.SetFocus();
  };
  BNovSest.OnClick = [this](TComponent*) {
    const auto reset = qScopeGuard([this] { ResetReport(); });
    Define(NewReportLayout(report_));
  };
  // A double click arrives even while the button is disabled, as with an empty list or a request
  // with a key, hence the test.
  BDefinovat.OnClick = DBGSestava.OnDblClick = [this](TComponent*) {
    if (BDefinovat.Enabled()) WithLoadedReport([this](const ReportDefinition& definition) { Define(definition); });
  };
  BTiskTed.OnClick = [this](TComponent*) {
    WithLoadedReport([this](const ReportDefinition& definition) { RunStoredReport(report_, definition); });
  };
  ON(BVymaz, Click);
  BTexty.OnClick = [](TComponent*) { OpenWithShell(DocumentsDir); };
  BZobrazFT.OnClick = [](TComponent*) { ShowFiltersInForce(); };
  TFil3.OnClick = [this](TComponent*) {
    if (OpenReportFilterDialog(report_.Agenda.Master)) ResetReport();
  };
  // The number is read only when a row exists, because ShowButtons disables BZvolit on an empty
  // list; BNic needs no row. Closing by other means leaves the code empty.
  BZvolit.OnClick = BNic.OnClick = [this](TComponent* sender) {
    ChosenReportCode = sender == &BNic ? "nic" : QVyberSest["RID"].Text();
    Close();
  };
}

void TFTisk::ShowButtons() {
  const bool any = QVyberSest.Active() && !QVyberSest.Empty();
  const bool mayDefine = request_.Key.isEmpty() && (!Variant().RoleChoosesAgenda || CurrentRights.akUchPrezk > 1);
  SetEnabled({ BTiskTed, BZvolit }, any);
  BNovSest.SetEnabled(mayDefine);
  BDefinovat.SetEnabled(any && mayDefine);
  BVymaz.SetEnabled(any && mayDefine && CurrentRights.akTiskUloz);
}

// ---- the list

Where TFTisk::ListCondition() {
  Where where("VSELE = :CODE", { { "CODE", QString(TableNames.at(report_.Chosen)) } });
  // A number that exists overrides the owner, faculty and name filters, as the copy is returned
  // before they are added. If it does not exist, the user is told and the untouched base goes on
  // with those filters. Empty or non-numeric text reads as 0 and is ignored.
  if (const int id = eID.Text().trimmed().toInt(); id > 0) {
    Where one = where;
    AddCondition(one, { "RID = :RID", { { "RID", id } } });
    if (CountRows("SESTAVA", one, "Chyba při zjišťování sestavy").value_or(0) > 0) return one;
    ShowMsg(QString("Neexistuje předpis sestavy ID %1 pro tabulku %2").arg(id).arg(TableCaptions.at(report_.Chosen)));
  }
  // With nvl a report without an owner counts as the user's: null becomes :ME and matches, while
  // another login stays itself and fails.
  if (!rbVse.Checked())
    AddCondition(where, { rbMoje.Checked() ? "RKDO = :ME" : "nvl(RKDO, :ME) = :ME", { { "ME", CurrentLogin } } });
  if (ChBMojeFak.Visible() && ChBMojeFak.Checked())
    AddCondition(where, { "NAZEV like :PREFIX", { { "PREFIX", ChBMojeFak.Caption() } } });
  EVNazvu.SetText(EVNazvu.Text().trimmed());
  if (!EVNazvu.Text().isEmpty()) AddSearchCondition(where, { .Column = "NAZEV", .Value = EVNazvu.Text() });
  return where;
}

void TFTisk::OpenList(const QString& rid) {
  const Where where = ListCondition();
  QString order = sortedBy_ + (descending_ ? " desc" : "");
  // Oracle puts nulls first in a descending sort; this keeps reports without the date at the end
  // in both directions.
  if (sortedBy_ == "RDT" || sortedBy_ == "DTTISKU") order += " nulls last";
  static const QString sql = R"(
    select RID, NAZEV, TEXTTRIDENI, TYPTISKU, SLOUPCU, RKDO, RDT, DTTISKU
      from SESTAVA
     where %1
     order by %2, NAZEV, RID)";
  QVyberSest.Close();
  // Both texts go in through one arg call, so a percent sign with a digit inside the condition is
  // not taken for a placeholder.
  QVyberSest.SetSql(sql.arg(where.Text, order), where.Values);
  if (ExecQuery(QVyberSest) && !rid.isEmpty()) QVyberSest.Locate({ "RID" }, { rid });
  ShowButtons();
}

void TFTisk::SortBy(GridColumn& column) {
  // Must be computed before sortedBy_ changes: a second click on the same title turns the order
  // round, a click on another starts ascending.
  descending_ = sortedBy_ == column.FieldName && !descending_;
  sortedBy_ = column.FieldName;
  for (GridColumn* each : DBGSestava.Columns()) each->SetTitleBold(each == &column);
  OpenList();
}

static void ShowCaption(TLabel& label, const QString& caption) {
  constexpr int kRoom = 620;
  label.SetText(EllipsizeText(caption, label, ZoomSize(kRoom)));
  label.SetHint(caption);
}

// While the window waits, the report holds the conditions in force and no bands.
void TFTisk::ResetReport() {
  report_.TZ.clear();
  // The marker for choosing is not the key of a record, so it must not reach the query as
  // REPORT_KEY.
  report_.ReportKey = Choosing() ? QString() : request_.Key;
  BuildAgendaConditions(report_, true);
  ShowCaption(LFiltr, report_.FilterCaption);
  ShowCaption(LTrideni, report_.SortCaption);
  TFil3.SetEnabled(report_.Agenda.Master < FilterableTables);
}

void TFTisk::SelectAgenda() {
  SetAgendaPairState(report_, agendas_.at(CBSestava.ItemIndex()));
  ResetReport();
  OpenList();
}

// ---- the commands

void TFTisk::WithLoadedReport(const std::function<void(const ReportDefinition&)>& work) {
  // Works also when the layout fails to load or the work throws; otherwise its bands and
  // conditions would stay for the next command.
  const auto reset = qScopeGuard([this] { ResetReport(); });
  const ReportDefinition definition = LoadReportLayout(QVyberSest["RID"].AsInt(), report_, PanelDole.Visible());
  if (!definition.Name.isEmpty() || !report_.TZ.empty()) work(definition);  // else it could not be read at all
  if (QVyberSest.Active()) QVyberSest.Refresh();
  ShowButtons();
}

void TFTisk::Define(const ReportDefinition& definition) {
  EditReportDefinition(report_, definition,
                       [this](int rid, const QString& name) { return ReselectSavedReport(rid, name); });
}

// Sets the owner filter to own and ownerless reports, drops the other filters where they would
// hide the saved report, and reopens the list on it. For a report 24-Marks a faculty box of 23-%
// is unticked, a name filter of mark stays, and a different number is cleared. The result tells
// whether the current row is the saved one.
bool TFTisk::ReselectSavedReport(int rid, const QString& name) {
  rbMojeNull.SetChecked(true);
  if (!name.startsWith(ChBMojeFak.Caption().left(3))) ChBMojeFak.SetChecked(false);
  if (!name.contains(EVNazvu.Text().trimmed(), Qt::CaseInsensitive)) EVNazvu.SetText({});
  if (eID.Text().trimmed().toInt() != rid) eID.SetText({});
  OpenList(QString::number(rid));
  return QVyberSest.Active() && !QVyberSest.Empty() && QVyberSest["RID"].AsInt() == rid;
}

void TFTisk::BVymazClick(TComponent*) {
  const int rid = QVyberSest["RID"].AsInt();
  // Whoever has saved the report since the list was read is its owner now.
  const QString owner = Value("select RKDO from SESTAVA where RID = :RID", { { "RID", rid } }).toString();
  // Both tests must pass: number 99 is refused whoever asks, number 100 depends on its owner.
  if (rid < kFirstOwnReport || !MayChangeReportOf(owner)) {
    ShowMsg("Sestavu nemůžete vymazat!");
  } else if (AskYesNo("Chcete sestavu " + QVyberSest["NAZEV"].Text() + " opravdu vymazat", true)) {
    Change("delete from SESTAVA where RID = :RID", { { "RID", rid } });
    // Left in place, the number would make OpenList announce the deleted report as missing.
    if (eID.Text().trimmed().toInt() == rid) eID.SetText({});
    OpenList();
  }
}

// Relies on the constructor having opened the list for this number. The handler prints the current
// row, so Locate must succeed first. True means only that the printing was started, not that pages
// came out.
bool TFTisk::RunAtOnce(int rid) {
  if (rid <= 0 || !QVyberSest.Active() || !QVyberSest.Locate({ "RID" }, { QString::number(rid) })) return false;
  BTiskTed.OnClick(&BTiskTed);
  return true;
}

QString PrintAgendaReports(const ReportRequest& request) {
  TakeFacultyPrintFont();
  QString chosen;
  // The chooser is created inside the call because its constructor already reads the filters and
  // its dialog may change them. The code is copied out before the window is destroyed at the end
  // of the block.
  ShowWithOwnFilters([&] {
    TFTisk chooser(request);
    if (!chooser.RunAtOnce(request.ReportId)) chooser.ShowModal();
    chosen = chooser.ChosenReportCode;
  });
  return chosen;
}

// The key is the name of an agenda.
static const Picture picture("FTisk", [](const QString& key) { return new TFTisk({ .Agenda = GetTableIndex(key) }); });
