// The programs' queries and data grids. They keep how each user arranged the columns: the layout is stored when the
// query or its window closes, and applied when the query has opened again.
#pragma once
#include "platform/data/query.h"
#include "platform/ui/data_grid.h"

struct TDBGrid;

class TOraQuery : public Query {
 public:
  TDBGrid* ParentDBGrid = nullptr;  // the first grid that showed it
  explicit TOraQuery(const QString& name = {}, Session& session = MainSession());
  ~TOraQuery() override;
  // BeforeOpen and BeforeClose, unless the window puts hooks of its own there: then the grid keeps no layout.
  void MyBeforeOpen();
  void MyBeforeClose();

 private:
  friend struct TDBGrid;
  bool openedWithLayout_ = false;
};

struct TDBGrid : DataGrid {
  std::optional<QString> XMLColumn = {};  // the saved layout; none = not read yet, empty = nothing saved
  bool ZrusilRoleDataDB = false;          // the user deleted it: nothing is stored until he arranges the columns again
  bool ProgramovaObnovaGridu = false;     // code closes and opens the query: closing stores nothing
  QString PovolDragDrop = {};             // "GRID~FIELD": rows can be dragged
  int FDiteDD = -1;                       // that field in the row pressed last
  explicit TDBGrid(const QString& name, TForm* owner = Building);
  ~TDBGrid() override;

 protected:
  void DatasetLinked(Dataset& dataset) override;
  void DatasetOpened() override;
  void ColumnMoved(int from, int to) override;
  void ColumnResized(GridColumn& column) override;
  void TopLeftDblClick() override;
  void RowPressed() override;

 private:
  friend class TOraQuery;
  friend bool ApplySavedGridLayout(TDBGrid& grid, bool force);
  bool openData_ = false;  // the query is opening: its rows will get the layout
  bool applied_ = false;   // they have it
};

struct TCRDBGrid : TDBGrid {
  using TDBGrid::TDBGrid;
  bool CurrentRowSelected() const;  // the current row is the one chosen: nothing else is selected
};

bool IsLayoutExcludedGrid(const TComponent& component);  // its window keeps the layout itself, or not at all
void LoadGridLayoutDocument(TDBGrid& grid);
void StoreGridLayout(TDBGrid& grid);
bool ApplySavedGridLayout(TDBGrid& grid, bool force = true);  // false = none is saved. Force: also a second time
void ResetGridLayout(TDBGrid& grid);                          // asks, then deletes the saved layout
