/*
 * Keeps the definitions of statistics and their rows, and runs the calculation, the clearing and
 * the printing of their numbers. The first page lists the statistics, the second the rows of the
 * chosen one, and the third the records behind one row. The rows are opened for the statistic on
 * which the list stands, and the third page can be reached only from a row with its own filter.
 * One set of buttons serves the first two pages, so most commands begin by asking which page is
 * active. A run over a whole statistic opens the rows afresh and closes them when it ends.
 */
#include "domain/reports/statistics_window.h"

#include "common/forms/form_entries.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/filters/filter_slots.h"
#include "domain/reports/layout_items.h"
#include "domain/reports/run_window.h"
#include "domain/reports/statistics_expression.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/safe_save.h"

namespace {
const QString kOfOthers = " (čísla spočítal někdo, kdo vidí jiné studenty)";

// An edit belongs to the page on which it began: the pages can't be changed until it is saved or
// cancelled. That is why Shown() gives the same query from the start of an edit to its end.
struct TFStat : TVanteroForm {
  UI(TPageControl, PCStat)
  UI(TTabSheet, TSSestavy, TSPopis, TSPrehled)

  UI(TDBGrid, GHlahov)
  UI(TDBEdit, EditNAZEV, EditFILTRSH, EditFILTRSP)
  UI(TDBCheckBox, EditZAMEK)
  UI(TEdit, EEtapa)
  UI(TButton, BFiltrSpol, BVypocet, BTisk, BSmazCisla)

  UI(TLabel, LNazevPopis, LUkazkaText, LUkazkaCislo)
  UI(TDBGrid, GRadky)
  UI(TDBEdit, EditRADKA, EditETAPA, EditFILTRH, EditFILTRP, EditVYRAZ, EditTEXT, EditCISLO)
  UI(TDBCheckBox, EditTISK, EditSTRANKA)
  UI(TButton, BFiltr, BFontText, BFontCislo, BSpocitej)

  UI(TLabel, LNazevPrehled, LTextPrehled)
  UI(TDBGrid, GPrehled)

  UI(TButton, BNova, BKopie, BOprava, BZrusit, BOK, BNavrat, BZmiz)
  TFStat();

 private:
  Item StatisticsPage();
  Item RowsPage();
  void Bind();
  void Connect();
  bool OnRows() const { return PCStat.ActivePage() == &TSPopis; }
  // On the third page this gives the statistics as well, though the buttons that add, change and
  // delete are hidden there.
  TOraQuery& Shown() { return OnRows() ? rows_ : statistics_; }
  bool Editing() const { return statistics_.Editing() || rows_.Editing(); }
  bool HasRowFilter();
  bool CountedForOthers();
  StatisticFilters Filters();
  void ShowState();
  void ShowFonts();
  bool OpenRows();
  void PCStatChange(TComponent*);

  void Add(bool copy);
  void Edit();
  void Cancel();
  void Delete();
  void SaveStatistic();
  void SaveRow();
  bool CheckRow();
  void TakeFilters(const char* ofStudents, const char* ofExams);
  void ChooseFont(const char* column);

  void ForRowsOfStage(const QString& caption, const QString& text, const QString& whenEnded,
                      const std::function<void()>& step);
  void BVypocetClick(TComponent*);
  void BSmazCislaClick(TComponent*);
  void BTiskClick(TComponent*);

  TOraQuery statistics_{ "QHlahov" }, rows_{ "QHovadiny" };
  UsersQuery overview_{ "QPrehled" };
  DataSource statisticsSource_{ &statistics_ }, rowsSource_{ &rows_ }, overviewSource_{ &overview_ };
  TTabSheet* page_ = &TSSestavy;  // before the change
  QString copied_;                // the statistic whose rows the new one gets
  QVariant editedRow_;            // its number before the edit; null for a new one
  bool wasLocked_ = false;
};
}  // namespace

// ---- the window

Item TFStat::StatisticsPage() {
  const Item fields =
      Lines({ { Label("Název sestavy"), EditNAZEV },
                              { Label("Společný filtr Student"), EditFILTRSH },
                              { Label("Společný filtr Zkoušky"), EditFILTRSP } });
  return In(TSSestavy("Sestavy"),
            { Fill(GHlahov), fields, Row({ EditZAMEK("Zamčeno, další výpočet nepřípustný"), Spring, BFiltrSpol("&Filtr...") }),
              Row({ Label("&Etapa výpočtu"), EEtapa, BVypocet("&Výpočet"), BTisk("&Tisk"), BSmazCisla("&Smazat čísla"), Spring }) });
}

Item TFStat::RowsPage() {
  const Item fields =
      Lines({ { Label("Číslo řádky"), EditRADKA, Label("Etapa výpočtu"), EditETAPA },
                              { Label("Text"), EditTEXT },
                              { Label("Filtr Student"), EditFILTRH },
                              { Label("Filtr Zkoušky"), EditFILTRP },
                              { Label("Výraz"), EditVYRAZ, Label("Vypočítaná/dosazená hodnota"), EditCISLO } });
  return In(TSPopis("Popis"),
            { LNazevPopis, Fill(GRadky), fields,
              Row({ EditTISK("Tisknout"), EditSTRANKA("Odstránkovat"), Spring, BFiltr("&Filtr..."), BSpocitej("&Vypočítat řádku") }),
              Row({ BFontText("Font &textu"), Fill(LUkazkaText("Ukázka - text")), BFontCislo("Font čí&sla"),
                    Fill(LUkazkaCislo("Ukázka - číslo")) }) });
}

TFStat::TFStat() : TVanteroForm("FStat", "Statistiky") {
  const Item overview = In(TSPrehled("Přehled"), { LNazevPrehled, LTextPrehled, Fill(GPrehled) });
  Body({ Fill(In(PCStat, { StatisticsPage(), RowsPage(), overview })),
         Buttons({ BNova("&Nová"), BKopie("&Kopie"), BOprava("&Oprava"), BZrusit("Z&rušit") },
                 { BOK("&OK"), BNavrat("&Návrat"), BZmiz("&Zmiz") }) },
       820, 580);
  for (TLabel* name : { &LNazevPopis, &LNazevPrehled, &LTextPrehled }) name->SetAccelerator(false);
  for (TLabel* name : { &LNazevPopis, &LNazevPrehled }) name->SetBold();
  for (TButton* filter : { &BFiltrSpol, &BFiltr }) filter->SetHint("Nastavení filtru a třídění");
  BSpocitej.SetHint("Výpočet plnění povinností");
  EEtapa.SetMaxLength(3);
  EEtapa.Tag = 999;
  AsksAtEscape = false;
  ActiveControl = &GHlahov;
  Bind();
  Connect();
  TakeFacultyPrintFont();
  statistics_.SetSql("select * from HLAHOV order by NAZEV, HLID");
  ExecQuery(statistics_);
  ShowState();
}

void TFStat::Bind() {
  GHlahov.AddColumn("NAZEV", "Název", 600);
  GRadky.AddColumn("RADKA", "Ř.", 44, Align::Right);
  GRadky.AddColumn("ETAPA", "E", 36, Align::Right);
  GRadky.AddColumn("TEXT", "Text", 560);
  GRadky.AddColumn("CISLO", "Hodnota", 90, Align::Right);
  GPrehled.AddColumn("SPRIJMENI", "Příjmení", 170);
  GPrehled.AddColumn("SJMENO", "Jméno", 130);
  GPrehled.AddColumn("SRODC", "Rodné číslo", 100);
  GPrehled.AddColumn("SROC", "Ročník", 56);
  GPrehled.AddColumn("SOBOR", "Obor", 110);
  GPrehled.AddColumn("SSTAV", "Studijní stav", 96);
  GHlahov.SetDataSource(&statisticsSource_);
  GRadky.SetDataSource(&rowsSource_);
  GPrehled.SetDataSource(&overviewSource_);
  // Moving to a field and typing starts no edit. It begins with Add or Edit, which set what the
  // save later relies on: copied_, wasLocked_ and editedRow_.
  statisticsSource_.AutoEdit = rowsSource_.AutoEdit = false;
  overview_.ReadOnly = true;
  for (TDBCheckBox* box : { &EditZAMEK, &EditTISK, &EditSTRANKA }) {
    box->ValueChecked = "T";
    box->ValueUnchecked = "F";
  }
  for (TComponent* component : Components) {
    if (dynamic_cast<TDBEdit*>(component)) component->Tag = -1;
  }
  BindFields(TSSestavy, statisticsSource_);
  BindFields(TSPopis, rowsSource_);
}

void TFStat::Connect() {
  // Without this an edit could be left open on a page that no longer shows, and OK would save the
  // other query.
  PCStat.OnChanging = [this] { return !Editing(); };
  ON(PCStat, Change);
  // A null field stands for a change of the whole record, such as a move to another row. Changes
  // of single fields and those during an edit leave the buttons alone.
  statisticsSource_.OnDataChange = [this](Field* field) {
    if (!field && !Editing()) ShowState();
  };
  rowsSource_.OnDataChange = [this](Field*) { ShowFonts(); };
  BNova.OnClick = BKopie.OnClick = [this](TComponent* sender) { Add(sender == &BKopie); };
  BOprava.OnClick = [this](TComponent*) { Edit(); };
  BZrusit.OnClick = [this](TComponent*) { Delete(); };
  BOK.OnClick = [this](TComponent*) { OnRows() ? SaveRow() : SaveStatistic(); };
  BNavrat.OnClick = [this](TComponent*) { Cancel(); };
  BFiltrSpol.OnClick = [this](TComponent*) { TakeFilters("FILTRSH", "FILTRSP"); };
  BFiltr.OnClick = [this](TComponent*) { TakeFilters("FILTRH", "FILTRP"); };
  BFontText.OnClick = [this](TComponent*) { ChooseFont("FONTTEXT"); };
  BFontCislo.OnClick = [this](TComponent*) { ChooseFont("FONTCISLO"); };
  BSpocitej.OnClick = [this](TComponent*) { ComputeStatisticRow(rows_, Filters()); };
  ON(BVypocet, Click);
  ON(BSmazCisla, Click);
  ON(BTisk, Click);
  OnCloseQuery = [this] { return MayCloseInMode(Editing()) && !InputLocked(); };
}

// Sets the whole window from the two queries and the active page, so it has to run after each
// change of either.
void TFStat::ShowState() {
  const bool editing = Editing(), listed = PCStat.ActivePage() != &TSPrehled;
  const bool any = Shown().Active() && !Shown().Empty();
  // The lock is that of the statistic, and so it also holds on the page of its rows.
  const bool locked = statistics_.Active() && statistics_["ZAMEK"].Text() == "T";
  SetFormEditMode(*this, editing);
  SetVisible({ BNova, BKopie, BOprava, BZrusit }, !editing && listed);
  SetVisible({ BOK, BNavrat }, editing);
  BZmiz.SetVisible(!editing);
  SetEnabled({ BKopie, BOprava, BZrusit }, any);
  SetEnabled({ GHlahov, GRadky }, !editing);
  SetEnabled({ BFiltrSpol, BFiltr, BFontText, BFontCislo }, editing);
  // These work on stored rows, so they wait until the edit is over, and they need a record on the
  // active page and no lock.
  SetEnabled({ EEtapa, BVypocet, BSmazCisla, BTisk, BSpocitej }, !editing && any && !locked);
  // The value field is closed in a locked statistic even while its row is being edited. This has
  // to come after SetFormEditMode, which sets the fields for the edit as a whole.
  if (!locked) return;
  EditCISLO.SetReadOnly(true);
  EditCISLO.SetGround(clWindow);
}

void TFStat::ShowFonts() {
  // Limits the sample only, so that it fits the window: a font of size 24 is shown at 16 but stays
  // 24 in the row.
  constexpr int kLargestSample = 16;
  if (!rows_.Active()) return;
  for (const auto& [sample, column] : { std::pair(&LUkazkaText, "FONTTEXT"), std::pair(&LUkazkaCislo, "FONTCISLO") }) {
    TextFont font = ReadPrintFont(rows_[column].Text());
    font.Size = std::min(font.Size, kLargestSample);
    sample->SetFont(font);
  }
}

// Takes the rows of the statistic on which the list stands. The order by number matters to the
// calculation, where an expression uses the values of the rows above it. False means that the
// query failed, and the callers then stop.
bool TFStat::OpenRows() {
  rows_.Close();
  rows_.SetSql("select * from HOVADINY where HLID = :ID order by RADKA", { { "ID", statistics_["HLID"].Value() } });
  return ExecQuery(rows_);
}

// Only the row's own conditions count here. A row that has nothing but the common filters of the
// statistic is not one that counts records.
bool TFStat::HasRowFilter() { return rows_.Active() && (!rows_["FILTRH"].IsNull() || !rows_["FILTRP"].IsNull()); }

// One row is enough: it has its own filter and a number, and ROZSAH names other studies than those
// the present role counts. Rows with an expression are passed over, and so are numbers without
// ROZSAH, of which nothing is known.
bool TFStat::CountedForOthers() {
  for (int row = 0; row < rows_.Count(); ++row) {
    const Dataset::RowScope at(rows_, row);
    const QString studies = rows_["ROZSAH"].Text();
    if (HasRowFilter() && !rows_["CISLO"].IsNull() && !studies.isEmpty() && studies != StudiesOfCounts()) return true;
  }
  return false;
}

// Joins the current records of both queries, so the rows must be open and stand on the row in
// question.
StatisticFilters TFStat::Filters() {
  return { statistics_["FILTRSH"].Text(), statistics_["FILTRSP"].Text(), rows_["FILTRH"].Text(),
           rows_["FILTRP"].Text() };
}

// The page has already changed when this runs. A change that is not allowed is therefore taken
// back to page_, which still holds the former page.
void TFStat::PCStatChange(TComponent*) {
  TTabSheet* const wanted = PCStat.ActivePage();
  overview_.Close();
  bool allowed = true;
  // The rows are read only on the way from the list. On the way back from the third page they are
  // still open, and the user finds the row he left.
  if (wanted == &TSPopis && page_ == &TSSestavy) allowed = statistics_.Active() && !statistics_.Empty() && OpenRows();
  // From the list straight to the third page is refused, as no row is chosen there.
  if (wanted == &TSPrehled) allowed = page_ == &TSPopis && HasRowFilter();
  if (wanted == &TSPrehled && allowed) {
    overview_.SetSql(StatisticStatement(Filters(), StatisticForm::List));
    // A filter that the database refuses ends here with the number of its row in the caption, and
    // the window stays on the rows.
    allowed = ExecQuery(overview_, { .Caption = "Chybný filtr na řádce " + rows_["RADKA"].Text() });
    LTextPrehled.SetText(rows_["TEXT"].Text());
  }
  if (!allowed) {
    Beep();
    return PCStat.SetActivePage(*page_);
  }
  page_ = wanted;
  // The third page still needs the rows for its text and filters, so they are closed only on the
  // return to the list.
  if (wanted == &TSSestavy) rows_.Close();
  for (TLabel* name : { &LNazevPopis, &LNazevPrehled }) name->SetText(statistics_["NAZEV"].Text());
  // The label has just been set to the bare name, so the note is added once, however often the
  // page is opened.
  if (wanted == &TSPopis && CountedForOthers()) LNazevPopis.SetText(LNazevPopis.Text() + kOfOthers);
  ShowState();
  (wanted == &TSSestavy ? GHlahov : wanted == &TSPopis ? GRadky : GPrehled).SetFocus();
}

// ---- editing

void TFStat::Add(bool copy) {
  TOraQuery& data = Shown();
  // The values are collected before Insert, because after it the query stands on the new, empty
  // record.
  QVariantMap taken;
  if (!OnRows()) {
    // A new statistic starts with the common filters of the current one even when it is no copy.
    // Only a copy sets copied_, by which SaveStatistic later brings over the rows. The lock is not
    // taken over.
    taken = { { "FILTRSH", data["FILTRSH"].Value() }, { "FILTRSP", data["FILTRSP"].Value() }, { "ZAMEK", "F" } };
    copied_ = copy ? data["HLID"].Text() : QString();
  } else if (copy) {
    for (const Field* field : data.Fields()) taken[field->Name] = field->Value();
    // The number must be unique within the statistic, so the user has to type one for the copy.
    // All other fields are kept, HLID among them, and the copy thus belongs to the same statistic.
    taken.remove("RADKA");
  } else {
    // HLID ties the new row to its statistic. It is printed unless the user says otherwise, and no
    // page break follows it.
    taken = { { "HLID", statistics_["HLID"].Value() }, { "TISK", "T" }, { "STRANKA", "F" } };
  }
  wasLocked_ = false;
  // With no former number, CheckRow looks up whatever number the user types.
  editedRow_.clear();
  data.Insert();
  for (auto value = taken.begin(); value != taken.end(); ++value) data[value.key()].Set(*value);
  ShowState();
  (OnRows() ? EditRADKA : EditNAZEV).SetFocus();
}

void TFStat::Edit() {
  // An abandoned copy leaves its source here. Without this, saving an edited statistic would add
  // the rows of that source to it.
  copied_.clear();
  // Remembered because the check box can be changed during the edit: SaveStatistic sets the lock
  // again if there was one.
  wasLocked_ = statistics_["ZAMEK"].Text() == "T";
  if (OnRows()) editedRow_ = rows_["RADKA"].Value();
  Shown().Edit();
  ShowState();
  (OnRows() ? EditRADKA : EditNAZEV).SetFocus();
}

// Also the last step of both saves. Nothing is being edited then, so the question about discarding
// is not asked and only the buttons and the focus are put back.
void TFStat::Cancel() {
  if (Editing() && !MayDiscardTyping()) return;
  Shown().Cancel();
  ShowState();
  (OnRows() ? GRadky : GHlahov).SetFocus();
}

void TFStat::Delete() {
  if (OnRows()) {
    if (AskYesNo("Opravdu chcete zrušit řádku číslo " + rows_["RADKA"].Text(), true)) rows_.Delete();
  } else if (AskYesNo("Opravdu chcete zrušit definici statistiky \"" + statistics_["NAZEV"].Text() + '"', true)) {
    const QVariantMap key{ { "ID", statistics_["HLID"].Value() } };
    // The rows go before their statistic and both in one transaction, so that a failure can't
    // leave a statistic without its rows.
    DbTransaction transaction;
    for (const QString table : { "HOVADINY", "HLAHOV" })
      Change("delete from " + table + " where HLID = :ID", key, "Definici se nepodařilo zrušit");
    transaction.Commit();
    statistics_.Refresh();
  }
  ShowState();
}

// Comes before the save, which takes every statement that fails in its checks for a broken database.
static bool CheckFilter(TDBEdit& edit, bool ofExams, const QString& fault) {
  // Gives false once the user has seen the message, with the focus in the wrong field. An empty
  // filter passes.
  return IsSoundFilter(edit.Text(), ofExams) || !ShowMsgAndFocus(edit, fault);
}

void TFStat::SaveStatistic() {
  // The numbers are copied together with ROZSAH, so the copy still tells whose studies they count
  // and CountedForOthers works on it as well.
  static const QString copyRows = R"(
    insert into HOVADINY (HLID, RADKA, ETAPA, FILTRH, FILTRP, VYRAZ, CISLO, TEXT, FONTTEXT, FONTCISLO, TISK, STRANKA,
                          ROZSAH)
    select :COPY, RADKA, ETAPA, FILTRH, FILTRP, VYRAZ, CISLO, TEXT, FONTTEXT, FONTCISLO, TISK, STRANKA, ROZSAH
      from HOVADINY
     where HLID = :SOURCE)";
  if (!CheckFilter(EditFILTRSH, false, "Chybný společný filtr Student") ||
      !CheckFilter(EditFILTRSP, true, "Chybný společný filtr Zkoušky"))
    return;
  const auto check = [this] {
    TrimDataSetFields(statistics_);
    // A lock that was there before the edit can't be taken off here, whatever the check box says.
    if (wasLocked_) statistics_["ZAMEK"].Set("T");
    return true;
  };
  const auto store = [this](QStringList&) {
    // The statistic is posted first, because the copied rows carry its HLID and need its record.
    statistics_.Post();
    if (copied_.isEmpty()) return;
    Change(copyRows, { { "COPY", statistics_["HLID"].Value() }, { "SOURCE", copied_ } },
           "Nelze zkopírovat všechny řádky definice sestavy");
  };
  if (!SaveRecord(statistics_, { .Check = check, .Store = store, .Failure = "Záznam se nepodařilo uložit" })) return;
  // The key is read before the refresh, which may leave the query on another record. A changed
  // name can also move the statistic within the list.
  const QString key = statistics_["HLID"].Text();
  statistics_.Refresh();
  statistics_.Locate({ "HLID" }, { key });
  Cancel();
}

// Runs inside SaveRecord before the row is stored. The trimming comes first, so that the later
// checks see the values as they will be saved.
bool TFStat::CheckRow() {
  const QString text = EditTEXT.Text();  // its blanks indent the printed line
  TrimDataSetFields(rows_);
  // TrimDataSetFields would turn "   Celkem" into "Celkem", so the typed text is put back. A text
  // of blanks alone stays trimmed.
  if (!text.trimmed().isEmpty()) rows_["TEXT"].Set(text);
  // Reading each font and writing it back brings every spec into the form that MakeFontSpec gives,
  // also for a row in which no font was chosen.
  for (const char* font : { "FONTTEXT", "FONTCISLO" }) rows_[font].Set(MakeFontSpec(ReadPrintFont(rows_[font].Text())));
  // Positions count from 1, so 0 means a sound expression and skips the message.
  if (const int position = FindExpressionFault(EditVYRAZ.Text()))
    return !ShowMsgAndFocus(EditVYRAZ, QString("Chyba ve výrazu v pozici %1").arg(position));
  // A row gets its number in one way only. The common filters don't stand in the way of an
  // expression, since HasRowFilter leaves them out.
  if (HasRowFilter() && !rows_["VYRAZ"].IsNull())
    return !ShowMsgAndFocus(EditVYRAZ, "Nelze počítat podle filtru i výrazu současně. Něco zrušte.");
  if (!CheckDigits({ .Control = EditRADKA, .Label = "Číslo řádky", .Required = true })) return false;
  const QVariantMap key{ { "ID", rows_["HLID"].Value() }, { "NUM", rows_["RADKA"].Value() } };
  // A row that keeps its number would find itself in the table, so it is not looked up. When row 5
  // becomes 7, the query asks for 7; a new row is looked up with any number.
  if (key["NUM"] != editedRow_ && !Rows("select 1 from HOVADINY where HLID = :ID and RADKA = :NUM", key).Empty())
    return !ShowMsgAndFocus(EditRADKA, "Řádka číslo " + rows_["RADKA"].Text() + " už ve statistice je.");
  // The stage may stay empty: such a row is computed only when the run is not limited to a stage.
  return CheckDigits({ EditETAPA, "Etapa výpočtu" });
}

void TFStat::SaveRow() {
  if (!CheckFilter(EditFILTRH, false, "Chybný filtr Student") || !CheckFilter(EditFILTRP, true, "Chybný filtr Zkoušky"))
    return;
  if (!SaveRecord(rows_, { .Check = [this] { return CheckRow(); } })) return;
  const QString number = rows_["RADKA"].Text();
  rows_.Refresh();
  rows_.Locate({ "RADKA" }, { number });
  Cancel();
}

// The dialog is opened once and may change the filters of both tables. The caller names the
// columns that take them: those of the statistic or those of the row.
void TFStat::TakeFilters(const char* ofStudents, const char* ofExams) {
  constexpr int kLongestFilter = 1332;
  for (const tCo table : { tbSTUD, tbZKOUS }) CurrentFilters[table].Zmeneno = false;  // only what is set now
  OpenReportFilterDialog(tbSTUD);
  for (const auto& [table, column] : { std::pair(tbSTUD, ofStudents), std::pair(tbZKOUS, ofExams) }) {
    // A filter that was not touched in the dialog leaves its column as it was.
    if (!CurrentFilters[table].Zmeneno) continue;
    // Each filter is tried by itself: if the one for students is too long, its column keeps the
    // old value and the one for exams is still taken.
    try {
      Shown()[column].Set(JoinQuotedList(CurrentFilters[table].AktualniSQLFiltr, " ", "", kLongestFilter));
    } catch (const EMocDlouhyFiltr&) {
      ShowMsg(QString("Zvolený filtr je moc dlouhý (%1)").arg(table == tbSTUD ? "Student" : "Zkoušky"));
    }
  }
}

void TFStat::ChooseFont(const char* column) {
  TFontDialog dialog;
  dialog.Chosen = ReadPrintFont(rows_[column].Text());
  if (dialog.Execute()) rows_[column].Set(MakeFontSpec(dialog.Chosen));
}

// ---- runs

// Each row is stored by itself: later ones are computed from the earlier.
void TFStat::ForRowsOfStage(const QString& caption, const QString& text, const QString& whenEnded,
                            const std::function<void()>& step) {
  TFPokrok& progress = TFPokrok::The();
  // The lock also keeps the window from being closed during the run, since OnCloseQuery asks for
  // it.
  SetInputLocked(true);
  // Stands before the first return, so that the input is unlocked also when the user doesn't start
  // the run, the rows can't be opened or a row fails.
  const auto done = qScopeGuard([&] {
    progress.Close();
    rows_.Close();
    SetInputLocked(false);
    Show();
  });
  // The rows are read only after the user has confirmed the start.
  if (!progress.WaitForStart(caption + " \"" + statistics_["NAZEV"].Text() + '"', caption, "&Provést") || !OpenRows())
    return;
  try {
    // Step comes before each row and ends the loop when it gives false. The rows go by number, so
    // what an expression names has been computed by then, if it belongs to the run.
    for (; !rows_.Eof() && progress.Step(text); rows_.Next()) {
      // No stage means all rows. Otherwise the typed text is brought to the form of the stored
      // number: "02" becomes "2" and matches stage 2, while a row without a stage is left out.
      if (EEtapa.Text().isEmpty() || rows_["ETAPA"].Text() == QString::number(EEtapa.Text().toInt())) step();
    }
  } catch (const Error& error) {
    ShowMsg(error.Text);
  }
  // Standing before the end means that the run was stopped or a row failed. What was stored up to
  // then remains, and this tells the user that the numbers don't belong together.
  if (!rows_.Eof()) ShowMsg(whenEnded);
}

void TFStat::BVypocetClick(TComponent*) {
  if (!CheckDigits({ EEtapa, "Etapa výpočtu" })) return;
  // Filters() is called for each row anew, because half of its values come from the row on which
  // the run stands.
  ForRowsOfStage("Výpočet statistiky", "Čekejte prosím, počítám ...",
                 "Výpočet přerušen. Statistika není správně spočtena",
                 [this] { ComputeStatisticRow(rows_, Filters()); });
}

void TFStat::BSmazCislaClick(TComponent*) {
  if (!CheckDigits({ EEtapa, "Etapa výpočtu" })) return;
  const QString which = EEtapa.Text().isEmpty() ? "v celé statistice" : "etapy " + EEtapa.Text();
  if (!AskYesNo("Opravdu chcete smazat čísla " + which, true)) return;
  ForRowsOfStage("Mazání čísel statistiky", "Čekejte prosím, pracuji ...", "Mazání přerušeno", [this] {
    // Only the number goes. Filters and expressions stay, so a calculation can fill it again, but
    // a value typed into a row that has neither is lost.
    rows_["CISLO"].Clear();
    if (rows_.Editing()) rows_.Post();
  });
}

void TFStat::BTiskClick(TComponent*) {
  if (!OpenRows()) return;
  // The list page works with closed rows, so they are closed again on every way out, also when the
  // user declines to print.
  const auto close = qScopeGuard([this] { rows_.Close(); });
  if (rows_.Empty()) {
    // The numbers of others can still be printed, but only after the user has agreed to it. The
    // question comes when a single row was counted over other studies.
    ShowMsg("Není co tisknout. Nadefinujte nejprve řádky statistiky.");
  } else if (!CountedForOthers() ||
             AskYesNo("Čísla statistiky spočítal někdo, kdo vidí jiné studenty než vy. Svá čísla dostanete tlačítkem "
                      "Výpočet. Chcete přesto vytisknout čísla, která statistika má",
                      true)) {
    PrintStatisticsRows(rows_, statistics_["NAZEV"].Text());
  }
}

void ShowStatistics() {
  ShowWithOwnFilters([] { TFStat().ShowModal(); });
}

static const Picture picture("FStat", [](const QString&) { return new TFStat; });
