// The programs' queries and data grids. They keep how each user arranged the columns: the layout is stored when the
// query or its window closes, and applied whenever the query opens.
#pragma once
#include "platform/data/query.h"
#include "platform/ui/data_grid.h"

struct TDBGrid;

class TOraQuery : public Query {
 public:
  TDBGrid* ParentDBGrid = nullptr;  // the first grid that showed it
  explicit TOraQuery(const QString& name = {}, Session& session = MainSession());
  ~TOraQuery() override;
  // These are BeforeOpen and BeforeClose unless the window puts hooks of its own there: then the grid keeps no layout.
  void MyBeforeOpen();
  void MyBeforeClose();

 private:
  friend struct TDBGrid;
  bool keepsLayout_ = false;
};

struct TDBGrid : DataGrid {
  std::optional<QString> XMLColumn = {};  // the saved layout; none = not read yet, empty = nothing is saved
  bool ZrusilRoleDataDB = false;          // the user deleted it: nothing is stored until he arranges the columns again
  QString PovolDragDrop = {};             // "GRID~FIELD": rows can be dragged
  int FDiteDD = -1;                       // that field in the row pressed last
  explicit TDBGrid(const QString& name, TForm* owner = Building);
  ~TDBGrid() override;
  void Arranged();  // the user has just done it

 protected:
  void DatasetLinked(Dataset& dataset) override;
  void DatasetOpened() override;
  void ColumnMoved(int from, int to) override;
  void ColumnResized(GridColumn& column) override;
  void TopLeftDblClick() override;
  void RowPressed() override;

 private:
  friend class TOraQuery;
  friend struct TVanteroForm;
  friend bool ApplySavedGridLayout(TDBGrid& grid, bool again);
  void KeepLayout();
  bool settled_ = false;  // the columns stand as the user left them; else they are those of the design
};

struct TCRDBGrid : TDBGrid {
  using TDBGrid::TDBGrid;
  bool CurrentRowSelected() const;  // nothing is selected, or just the current row
};

bool IsLayoutExcludedGrid(const TDBGrid& grid);               // its window keeps the layout itself, or not at all
void LoadGridLayoutDocument(TDBGrid& grid);                   // XMLColumn as it is saved
void StoreGridLayout(TDBGrid& grid);                          // as the columns stand now
bool ApplySavedGridLayout(TDBGrid& grid, bool again = true);  // false = none is saved
void ResetGridLayout(TDBGrid& grid);  // asks, then deletes it; seen when the window is made anew
