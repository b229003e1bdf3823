// Where the programs keep how a user left the windows: column layouts of grids, the zoom, sizes. A key is made of
// faculty, name and program; each computer on which the user changed something has a value of its own.
#pragma once
#include "shell/grid_classes.h"

enum class KeyFor {
  Reading,  // this computer's value when there is one, else the one for all
  Writing   // always this computer's own
};

QString MakeRoleDataKey(const QString& name, KeyFor use = KeyFor::Reading);
QString MakeGridRoleDataKey(const TControl& grid, KeyFor use = KeyFor::Reading);
QString LoadRoleData(const QString& key);                     // of the signed-in user; "" also when it cannot be read
void UlozRoleData(const QString& value, const QString& key);  // nothing under a borrowed database account. Shows errors

struct GridSort {  // what a window keeps of its sorting beside the columns
  QString Text = {};
  int Index = -1;
};
QString GridLayoutToXml(TDBGrid& grid, const GridSort& sort = {});                        // the document "DBgridCols"
GridSort ApplyGridLayoutXml(TDBGrid& grid, const QString& document, const QString& key);  // the key stands in messages
// Returns true when the saved layout knows the widths of all these columns, or of none.
bool LayoutCovers(const QString& document, const QStringList& fields);

// One window keeps the widths in SLOUPCEGRIDU, and those of its design in the tags of the fields.
void SaveGridColumnsToDb(const QString& formName, DataGrid& grid);
void LoadGridColumnsFromDb(const QString& formName, DataGrid& grid);
void SaveColumnWidthsToTags(DataGrid& grid);
void RestoreColumnWidthsFromTags(DataGrid& grid);
