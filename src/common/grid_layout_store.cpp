#include "common/grid_layout_store.h"

QString MakeRoleDataKey(const QString&, KeyFor) { return {}; }
QString MakeGridRoleDataKey(const TControl&, KeyFor) { return {}; }
QString LoadRoleData(const QString&) { return {}; }
void UlozRoleData(const QString&, const QString&) {}
QString GridLayoutToXml(TDBGrid&, const GridSort&) { return {}; }
GridSort ApplyGridLayoutXml(TDBGrid&, const QString&, const QString&) { return {}; }
void SaveGridColumnsToDb(const QString&, DataGrid&) {}
void LoadGridColumnsFromDb(const QString&, DataGrid&) {}
void SaveColumnWidthsToTags(DataGrid&) {}
void RestoreColumnWidthsFromTags(DataGrid&) {}
