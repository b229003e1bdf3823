/*
 * Runs the modal grid in which the columns of a template are filled in for all records of the
 * list. LoadRows reads the records and connects the grid and its tools; from then on each post
 * passes through THromStudBeforePost, which checks the row and stores it. Applications stored this
 * way gather in Records.Unshared and are shared after the post, or once at the end when a common
 * value is being set. The handlers capture the window and work on its own table, so they must not
 * outlive it.
 */
#include "domain/bulk_fill/bulk_fill_grid.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/text/text_functions.h"
#include "domain/bulk_fill/bookmarks_window.h"
#include "domain/bulk_fill/bulk_fill_row_checks.h"
#include "domain/bulk_fill/common_value_dialog.h"
#include "domain/bulk_fill/record_header.h"
#include "domain/bulk_fill/template_store.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/filters/filters_in_force_window.h"
#include "domain/filters/jump_window.h"
#include "domain/rules/study_field_rules.h"
#include "platform/ui/data_grid.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

constexpr int kSortLevels = 4;

struct TFHromStud2 : TVanteroForm, RecordHeader {
  // Must stay above DSHromStud and rows_: members are initialised in the order of their
  // declaration, and both refer to the table in it.
  FilledRecords Records;
  DataSource DSHromStud{ &Records.Table };
  UI(TSpeedButton, TSkok, TZalozky, TZobrazFT, Bprior, Bnext)
  UI(TEdit, LFiltr)
  Numbered<TLabel, kSortLevels> LTrideni{ "LTrideni" };
  Numbered<TSpeedButton, kSortLevels> BUp{ "BUp" }, Bdown{ "Bdown" };
  UI(DataGrid, DBGHrom)
  UI(TButton, TNum, TCancel, TSuma, Tdtto)
  UI(TLabel, lAktualniZaznam)
  UI(TButton, BHotovo, BKonec)

  TFHromStud2(FillKind kind, const std::vector<FillItem>& items);
  bool LoadRows();  // false: there is nothing to show, and the user knows why

 private:
  void LayOut();
  void ShowFilterAndSortCaptions();
  void ConnectGrid();
  void ConnectTools();
  const FillItem* EditableItem();  // of the cursor's column
  QString NameOfRow();
  QString LostWithPlan(const QString& plan, int first);
  void ShowCurrentRow();
  void UpdateToolButtons();
  void FormKeyDown(KeyStroke& key);
  void THromStudBeforePost();
  void TNumClick(TComponent*);
  void TdttoClick(TComponent*);
  void TSumaClick(TComponent*);
  void MoveTo(int row);
  void JumpBySort(int level, bool forward);

  Dataset& rows_ = Records.Table;
  bool toldOfUnknownTypes_ = false;
};

TFHromStud2::TFHromStud2(FillKind kind, const std::vector<FillItem>& items)
    : TVanteroForm("FHromStud2", "Hromadné vyplňování"), Records(kind, items) {
  LayOut();
  OnShow = OnActivate = [this] { DBGHrom.SetFocus(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { FormKeyDown(key); };
  OnCloseQuery = [this] {
    rows_.SettleEdit();  // a refused row throws, and the window stays
    return true;
  };
  // Both windows may be connected to rows_, which ends with this window.
  OnClose = CloseJumpWindows;
}

void TFHromStud2::LayOut() {
  Items sorts{ Label("Třídění:") };
  for (int level = 1; level <= kSortLevels; ++level)
    sorts.insert(sorts.end(), { LTrideni[level], BUp[level], Bdown[level] });
  sorts.insert(sorts.end(), { Spring, Bprior, Bnext });
  Body({ Row({ Label("Filtr:"), Fill(LFiltr), TSkok, TZalozky, TZobrazFT }), Row(sorts), HeaderLines(), Fill(DBGHrom),
         Flow({ TNum("F10=Zobrazení číselníku"), TCancel("F12=Vrať zpátky původní hodnoty"),
                TSuma("Součet hodnot ve sloup&ci"), Tdtto("&Spol. hodnota") }),
         Buttons({ Label("Aktuální záznam:"), lAktualniZaznam }, { BHotovo("&Hotovo"), BKonec("&Zmiz") }) },
       1000, 620);
  LFiltr.SetReadOnly(true);
  LFiltr.SetTabStop(false);
  BHotovo.SetDefault(false);
  BHotovo.ModalResult = mrOk;
  AsksAtEscape = false;
  // The sum is offered only over the agenda, not over fees or requests.
  TSuma.SetVisible(Records.Kind == FillKind::Agenda);
  const auto describe = [](TSpeedButton& tool, Symbol symbol, const QString& hint) {
    tool.SetSymbol(symbol);
    tool.SetHint(hint);
  };
  describe(TSkok, Symbol::Last, "F2=Skok");
  describe(TZalozky, Symbol::Bookmark, "F4=Záložky");
  describe(TZobrazFT, Symbol::Search, "F6=Zobrazení filtrů a třídění");
  describe(Bprior, Symbol::Prior, "Předcházející student");
  describe(Bnext, Symbol::Next, "Další student");
  for (int level = 1; level <= kSortLevels; ++level) {
    describe(BUp[level], Symbol::Up, "Na začátek předchozí skupiny");
    describe(Bdown[level], Symbol::Down, "Na začátek další skupiny");
  }
}

void TFHromStud2::ShowFilterAndSortCaptions() {
  QString filter = ShownCaption(CurrentAgendaTable);
  if (Records.Kind != FillKind::Agenda) {  // it may be left from another task
    const tCo table = TemplateTable(Records.Kind);
    filter += QString(" / ") + TableCaptions[table] + ": " + GetFilterCaptionWithRights(table);
  }
  LFiltr.SetText(filter);
  // The caption names the fields of the sort, separated by commas. With six of them the first four
  // are shown, and the fourth ends with " ..." to tell that there are more.
  const QStringList parts = GetSortCaption(CurrentAgendaTable).split(',');
  for (int level = 1; level <= kSortLevels; ++level) {
    const QString part = parts.value(level - 1).trimmed();
    LTrideni[level].SetText(part + (level == kSortLevels && parts.size() > kSortLevels ? " ..." : ""));
    // A level needs both a caption and an entry in SortColumns, as JumpBySort takes its column
    // from there by the same number.
    SetVisible({ LTrideni[level], BUp[level], Bdown[level] }, !part.isEmpty() && level <= Records.SortColumns.size());
  }
}

bool TFHromStud2::LoadRows() {
  constexpr int kCharacter = 7, kUsualWidth = 10, kWidest = 40;
  // Missing rights are only told here; the filling goes on with whatever items remain, and ends
  // below when there are none.
  if (const QString missing = Records.MissingRights(); !missing.isEmpty()) ShowWarning(missing);
  if (Records.Items.empty()) {
    ShowError("Nelze vyplňovat! Zkuste změnit předpis ... ");
    return false;
  }
  Records.Load();
  if (rows_.Empty()) {
    ShowWarning("Není co vyplňovat! Zkuste změnit filtr ... ");
    return false;
  }
  // An item without a width gets the usual one, 10 * 7 = 70; one with a width of 60 is cut to 40 *
  // 7 = 280.
  for (const FillItem& item : Records.Items)
    DBGHrom.AddColumn(item.Column, item.Heading, kCharacter * std::min(kWidest, item.Width ? item.Width : kUsualWidth));
  // The totals are shown only when the loaded table has them. They are no items of the template,
  // so EditableItem has to cope with their columns.
  for (const auto& [total, title] : { std::pair("CALCUZK", "Celkem"), std::pair("CALCBODY", "Maturita") }) {
    if (rows_.FindField(total)) DBGHrom.AddColumn(total, title, kCharacter * kUsualWidth);
  }
  ShowFilterAndSortCaptions();
  // Comes after the columns are added, as it looks up the first editable one among them. The tools
  // follow only here, when the table is known to have a row.
  ConnectGrid();
  ConnectTools();
  ShowCurrentRow();
  return true;
}

void TFHromStud2::ConnectGrid() {
  // The records are given by the list, so the grid can neither add nor remove one; Abort stops the
  // attempt.
  rows_.BeforeInsert = rows_.BeforeDelete = [] { throw Abort(); };
  rows_.BeforePost = [this] { THromStudBeforePost(); };
  // During a common value the stored applications are left in Records.Unshared, and TdttoClick
  // shares them together when it is over.
  rows_.AfterPost = [this] {
    if (!CommonValueRunning) ShareFilledApplications(Records);
  };
  DBGHrom.SetEditing(true);
  DBGHrom.SetDataSource(&DSHromStud);
  const auto first = std::ranges::find(Records.Items, true, &FillItem::Editable);
  if (first != Records.Items.end()) DBGHrom.SetCurrentColumn(*DBGHrom.FindColumn(first->Column));
  // Without a field the change concerns the whole record, as when the cursor moves; the header and
  // the position are then shown anew. Typing into one field leaves them alone.
  DSHromStud.OnDataChange = [this](Field* changed) {
    if (!changed) ShowCurrentRow();
  };
  DBGHrom.OnColumnEnter = [this](TComponent*) { UpdateToolButtons(); };
  DBGHrom.OnCellStyle = [](Field& field, CellStyle& style) {
    if (field.Editable()) DrawColoredCell(field, style, clYellow);
  };
  DBGHrom.OnTitleClick = [this](GridColumn& column) {
    // TdttoClick takes the column from the cursor, so the clicked one must become current first.
    DBGHrom.SetCurrentColumn(column);
    TdttoClick(&DBGHrom);
  };
}

void TFHromStud2::ConnectTools() {
  ON(TNum, Click);
  ON(Tdtto, Click);
  ON(TSuma, Click);
  TCancel.OnClick = [this](TComponent*) {
    // Drops only the edit of the current row. Rows that the user has left are already stored and
    // stay so.
    rows_.Cancel();
    DBGHrom.SetFocus();
  };
  TSkok.OnClick = [this](TComponent*) { ShowJumpWindow(rows_); };
  TZalozky.OnClick = [this](TComponent*) { ShowBookmarks(rows_); };
  TZobrazFT.OnClick = [](TComponent*) { ShowFiltersInForce(); };
  SetEnabled({ TSkok, TZalozky }, MayJumpIn(rows_));
  Bprior.OnClick = [this](TComponent*) { MoveTo(rows_.Row() - 1); };
  Bnext.OnClick = [this](TComponent*) { MoveTo(rows_.Row() + 1); };
  for (int level = 1; level <= kSortLevels; ++level) {
    // The level is captured by value, as the loop variable is gone by the time of the click.
    BUp[level].OnClick = [=, this](TComponent*) { JumpBySort(level, false); };
    Bdown[level].OnClick = [=, this](TComponent*) { JumpBySort(level, true); };
  }
}

// Null for a column that is only shown, such as a total, and when there is no current column.
// Callers take it as "nothing to fill in here".
const FillItem* TFHromStud2::EditableItem() {
  const GridColumn* column = DBGHrom.CurrentColumn();
  const FillItem* item = column && column->Data() ? Records.ItemOf(*column->Data()) : nullptr;
  return item && item->Editable ? item : nullptr;
}

void TFHromStud2::ShowCurrentRow() {
  ShowBulkFillRecordHeader(Records);
  lAktualniZaznam.SetText(QString("%1 z %2").arg(rows_.Row() + 1).arg(rows_.Count()));
  UpdateToolButtons();
}

void TFHromStud2::UpdateToolButtons() {
  const FillItem* item = EditableItem();
  TNum.SetEnabled(item && !item->CodeList.isEmpty());
  Tdtto.SetEnabled(item);
}

void TFHromStud2::FormKeyDown(KeyStroke& key) {
  const std::map<int, TControl*> tools{
    { keyF2, &TSkok }, { keyF4, &TZalozky }, { keyF6, &TZobrazFT }, { keyF10, &TNum }, { keyF12, &TCancel }
  };
  if (!key.Plain() || !tools.contains(key.Code)) return;
  // The code is set to zero, so that the grid does not handle the same key again. A tool that is
  // disabled only beeps.
  TControl& tool = *tools.at(std::exchange(key.Code, 0));
  tool.Enabled() ? tool.Click() : Beep();
}

void TFHromStud2::THromStudBeforePost() {
  // Taken before the checks, as they rewrite cells: codes become capitals, numbers are rounded,
  // years completed. When the row is refused, the user gets back what was typed and can correct
  // it.
  Dataset::KeptEdit typed(rows_);
  try {
    const QStringList unknown = CheckFilledRow(Records);
    StoreFilledRow(Records);
    // Unknown types do not stop the storing. They are told once for the window, as every further
    // row would repeat them; the flag is set only when there is something to tell.
    if (!unknown.isEmpty() && !std::exchange(toldOfUnknownTypes_, true)) ShowMsg(unknown.join("\r\n"));
  } catch (const Error& error) {
    typed.PutBack();
    // A common value goes through many rows, so no window is opened for each refusal. A database
    // error goes on as it is, and must be tested first; another one becomes LeftOut with its text.
    // Outside of such a run the user is warned and Abort stops the post, so the row stays in edit.
    if (CommonValueRunning && dynamic_cast<const DbError*>(&error)) throw;
    if (CommonValueRunning) throw LeftOut{ error.Text };
    ShowWarning(error.Text);
    throw Abort();
  }
}

void TFHromStud2::TNumClick(TComponent*) {
  DBGHrom.SetFocus();
  // Text still being typed is put into the field first, so that the picker starts from it and not
  // from the former value.
  DBGHrom.StoreTypedText();
  const FillItem* item = EditableItem();
  if (!item || item->CodeList.isEmpty()) return Beep();
  CodeChoice choice{ .Table = item->CodeList, .Required = item->Type != 'M', .Code = rows_[item->Column].Text() };
  // This only changes the row; it is checked and stored when posted, like a typed value.
  if (PickCode(choice)) rows_[item->Column].Set(choice.Code);
}

QString TFHromStud2::NameOfRow() {
  return Records.Key("PRIJMENI").Text() + " " + Records.Key("JMENO").Text() + " (" + Records.Key("IDENT").Text() + ")";
}

// Counts the rows from the given one to the end whose plan would change and whose result was
// judged by the old one. If three of five have another plan and two of these were judged by it,
// the message says 2; with none it is empty and adds nothing to the question.
QString TFHromStud2::LostWithPlan(const QString& plan, int first) {
  int lost = 0;
  for (int row = first; row < rows_.Count(); ++row) {
    // Puts the table on that row for one turn of the loop, as IsJudgedByPlan reads the current
    // record.
    const Dataset::RowScope scope(rows_, row);
    lost += rows_["SPLAN"].Text() != plan.toUpper() && IsJudgedByPlan(rows_);
  }
  return lost == 0 ? QString()
                   : "\r\nVymaže se jim Splnil 2, vyhodnocené podle původního plánu: " + QString::number(lost);
}

void TFHromStud2::TdttoClick(TComponent*) {
  const FillItem* item = EditableItem();
  if (!item) return Beep();
  // An edit in progress is posted before the run, so it is shared on its own and a refusal of it
  // ends this method before anything is asked.
  rows_.SettleEdit();
  std::function<QString(const QString& value, int first)> alsoLost;
  // Stays empty for other columns, as only a new plan takes something else away with it.
  if (item->Column == "SPLAN") alsoLost = [this](const QString& plan, int first) { return LostWithPlan(plan, first); };
  const bool kept = SetCommonValue({ .Rows = rows_,
                                     .Column = item->Column,
                                     .Caption = item->Heading,
                                     .CodeList = item->CodeList,
                                     .Name = [this](Dataset&) { return NameOfRow(); },
                                     .AsksFirst = AtUniversity(),
                                     .AlsoLost = alsoLost,
                                     .Stores = AtUniversity() ? CommonValue::EachRun : CommonValue::WhenConfirmed,
                                     .OffersStop = true });
  // When the values were not kept, there is nothing to share. What is cleared comes from this run
  // alone, since every post before it has emptied the list.
  kept ? ShareFilledApplications(Records) : Records.Unshared.clear();
  DBGHrom.SetFocus();
}

void TFHromStud2::TSumaClick(TComponent*) {
  rows_.SettleEdit();
  // The field belongs to the table, not to a row: its text follows the row that the loop sets. The
  // column need not be editable, so the totals can be summed, too.
  const Field& field = *DBGHrom.CurrentColumn()->Data();
  double sum = 0;
  for (int row = 0; row < rows_.Count(); ++row) {
    const Dataset::RowScope scope(rows_, row);
    sum += StrToFloatSafe(field.Text());
  }
  ShowInformation("Součet hodnot: " + FormatDecimal(-4, true, sum));
  DBGHrom.SetFocus();
}

void TFHromStud2::MoveTo(int row) {
  // Past either end it beeps and stays at the edge: of 10 rows, -1 gives 0 and 10 gives 9. The
  // table must not be empty, or the bounds of the clamp would be reversed; LoadRows sees to that
  // before the tools are connected.
  if (row < 0 || row >= rows_.Count()) Beep();
  rows_.GoTo(std::clamp(row, 0, rows_.Count() - 1));
}

// To the first row of the next or the previous group with one value in that field of the sort.
void TFHromStud2::JumpBySort(int level, bool forward) {
  rows_.SettleEdit();
  const Field& field = rows_[Records.SortColumns.at(level - 1)];
  const auto valueAt = [&](int row) {
    const Dataset::RowScope scope(rows_, row);
    return field.Text();
  };
  // Gives the first row outside the group in the chosen direction: -1 above the first row, Count()
  // below the last one.
  const auto beyondGroup = [&](int row) {
    const QString value = valueAt(row);
    while (row >= 0 && row < rows_.Count() && valueAt(row) == value) row += forward ? 1 : -1;
    return row;
  };
  const int row = beyondGroup(rows_.Row());
  // Going back takes two steps: out of this group, then through the previous one to its first row.
  // With the values A A B B C and the cursor on C (row 4), the first step gives 3, the second 1,
  // and 1 + 1 = 2 is the first B. From the group at the top the first step gives -1, and MoveTo
  // beeps and goes to row 0.
  MoveTo(forward || row < 0 ? row : beyondGroup(row) + 1);
}

}  // namespace

void OpenBulkFillGrid(FillKind kind, const std::vector<FillItem>& items) {
  TFHromStud2 window(kind, items);
  // When there is nothing to fill in, LoadRows has already told why, and the window is never
  // shown.
  if (window.LoadRows()) window.ShowModal();
}

// The key of the picture is that of a template.
static const Picture picture("FHromStud2", [](const QString& key) {
  Picture::All().at("FStudent")("1");
  // Without a key template 11 is taken. The window is returned to the caller, so it is not a local
  // one as in OpenBulkFillGrid.
  auto* window = new TFHromStud2(FillKind::Agenda, ReadFillItems(key.isEmpty() ? 11 : key.toInt(), tbSTUD));
  window->LoadRows();
  return window;
});
