#include "shell/grid_classes.h"

TOraQuery::TOraQuery(const QString& name, Session& session) : Query(session) { Name = name; }
TOraQuery::~TOraQuery() = default;
void TOraQuery::MyBeforeOpen() {}
void TOraQuery::MyBeforeClose() {}

TDBGrid::TDBGrid(const QString& name, TForm* owner) : DataGrid(name, owner) {}
TDBGrid::~TDBGrid() = default;
void TDBGrid::DatasetLinked(Dataset&) {}
void TDBGrid::DatasetOpened() {}
void TDBGrid::ColumnMoved(int from, int to) { DataGrid::ColumnMoved(from, to); }
void TDBGrid::ColumnResized(GridColumn& column) { DataGrid::ColumnResized(column); }
void TDBGrid::TopLeftDblClick() {}
void TDBGrid::RowPressed() {}

bool TCRDBGrid::CurrentRowSelected() const { return false; }

bool IsLayoutExcludedGrid(const TComponent&) { return false; }
void LoadGridLayoutDocument(TDBGrid&) {}
void StoreGridLayout(TDBGrid&) {}
bool ApplySavedGridLayout(TDBGrid&, bool) { return false; }
void ResetGridLayout(TDBGrid&) {}
