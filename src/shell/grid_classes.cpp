#include "shell/grid_classes.h"

#include "common/forms/grid_layout_store.h"
#include "common/sql/row_helpers.h"
#include "shell/column_chooser.h"
#include "shell/login_account.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static std::set<TOraQuery*> queries;  // all there are: one may outlive the grid that shows it

TOraQuery::TOraQuery(const QString& name, Session& session) : Query(session) {
  Name = name;
  BeforeOpen = [this] { MyBeforeOpen(); };
  BeforeClose = [this] { MyBeforeClose(); };
  queries.insert(this);
}

TOraQuery::~TOraQuery() { queries.erase(this); }

void TOraQuery::MyBeforeOpen() {
  keepsLayout_ = true;
  if (ParentDBGrid) ParentDBGrid->settled_ = false;
}

void TOraQuery::MyBeforeClose() {
  if (ParentDBGrid && ParentDBGrid->Data() == this) ParentDBGrid->KeepLayout();
}

TDBGrid::TDBGrid(const QString& name, TForm* owner) : DataGrid(name, owner) {
  Hint = "Dvojím kliknutím se sloupce vrátí do původního uspořádání.";  // the grid shows it at its corner
}

TDBGrid::~TDBGrid() {
  for (TOraQuery* query : queries) {
    if (query->ParentDBGrid == this) query->ParentDBGrid = nullptr;
  }
}

void TDBGrid::DatasetLinked(Dataset& dataset) {
  if (auto* query = dynamic_cast<TOraQuery*>(&dataset); query && !query->ParentDBGrid) query->ParentDBGrid = this;
}

void TDBGrid::DatasetOpened() {
  const auto* query = dynamic_cast<TOraQuery*>(Data());
  if ((!query || query->keepsLayout_) && !IsLayoutExcludedGrid(*this)) ApplySavedGridLayout(*this);
}

// Nothing is kept for a user who never touched the columns: he gets what a new version of the window brings. A query
// may also be closed before its grid got the saved layout, which must not be overwritten then.
void TDBGrid::KeepLayout() {
  if (settled_ && XMLColumn && !XMLColumn->isEmpty() && !IsLayoutExcludedGrid(*this)) StoreGridLayout(*this);
}

void TDBGrid::Arranged() {
  ZrusilRoleDataDB = false;
  settled_ = true;
  if (XMLColumn) XMLColumn = GridLayoutToXml(*this);
}

void TDBGrid::ColumnMoved(int from, int to) {
  DataGrid::ColumnMoved(from, to);
  Arranged();
  static const QStringList atOnce = { "dbgrdVyzva", "dbGrid", "GSULOZ", "ghist", "GZkous", "gDoruceni", "GUPHrom" };
  if (atOnce.contains(Name, Qt::CaseInsensitive)) StoreGridLayout(*this);
}

void TDBGrid::ColumnResized(GridColumn& column) {
  DataGrid::ColumnResized(column);
  Arranged();
}

void TDBGrid::TopLeftDblClick() {
  DataGrid::TopLeftDblClick();
  if (RunningProgram == 'O' && Name.compare("GODVVYBER", Qt::CaseInsensitive) == 0) {
    ChooseColumns(*this);
  } else {
    ResetGridLayout(*this);
  }
}

void TDBGrid::RowPressed() {
  if (PovolDragDrop.isEmpty()) return;
  SetRowDragging(true);
  if (PovolDragDrop.section('~', 0, 0).compare(Name, Qt::CaseInsensitive) != 0) return;
  if (const Field* field = Data()->FindField(PovolDragDrop.section('~', 1))) FDiteDD = field->AsInt();
}

bool TCRDBGrid::CurrentRowSelected() const {
  const Dataset* data = Data();
  if (!data || data->Row() < 0) return false;
  const std::vector<int> selected = SelectedRows();
  return selected.empty() || (selected.size() == 1 && selected[0] == data->Row());
}

bool IsLayoutExcludedGrid(const TDBGrid& grid) {
  static const QStringList grids = { "dbPlatby", "dbPoplatky", "dbgrdFNUM", "dbgrdFNUM2",    "GSQL",
                                     "dbgFFVAR", "dbgZdroj",   "dbIndex",   "dbIndexSloupce" };
  static const QStringList windows = { "FSNotes", "FiltryNove" };
  return grids.contains(grid.Name, Qt::CaseInsensitive) ||
         (grid.Owner && windows.contains(grid.Owner->Name, Qt::CaseInsensitive));
}

void LoadGridLayoutDocument(TDBGrid& grid) { grid.XMLColumn = LoadRoleData(MakeGridRoleDataKey(grid)); }

void StoreGridLayout(TDBGrid& grid) {
  if (grid.ZrusilRoleDataDB) return;
  grid.XMLColumn = GridLayoutToXml(grid);
  UlozRoleData(*grid.XMLColumn, MakeGridRoleDataKey(grid, KeyFor::Writing));
}

bool ApplySavedGridLayout(TDBGrid& grid, bool again) {
  if (grid.Columns().empty() || !grid.Data() || !grid.Data()->Active() || (grid.settled_ && !again)) return false;
  if (!grid.XMLColumn) LoadGridLayoutDocument(grid);
  grid.settled_ = true;
  if (!grid.XMLColumn || grid.XMLColumn->isEmpty()) return false;
  ApplyGridLayoutXml(grid, *grid.XMLColumn, MakeGridRoleDataKey(grid, KeyFor::Writing));
  return true;
}

void ResetGridLayout(TDBGrid& grid) {
  // A borrowed database account.
  if (CurrentDbUser != CurrentLogin && CurrentDbUser.toUpper() != LoginToDbUser(CurrentLogin)) return;
  const QString key = MakeGridRoleDataKey(grid);
  if (!LoadRoleData(key).isEmpty()) {
    if (!AskYesNo("Skutečně si přejete odstranit uložené definice sloupců tabulky?\r\n"
                  "Změny se projeví až po znovuotevření formuláře, pokud mezi tím znovu neprovedete úpravu sloupců."))
      return;
    DeleteRows("ROLEDATA", { "TYP = :TYP and IDXX = :ID", { { "TYP", key }, { "ID", CurrentUserId.toInt() } } });
  }
  if (grid.XMLColumn) grid.XMLColumn = "";
  grid.ZrusilRoleDataDB = true;
}
