// Where the programs keep how a user left the windows: column layouts of grids, the zoom, sizes. Each value has a key
// made of faculty, name and program, and one of its own on every computer where it was saved.
#pragma once
#include "shell/grid_classes.h"

enum class KeyFor { Reading,    // this computer's value when there is one, else the one for all
                    Writing };  // always this computer's own

QString MakeRoleDataKey(const QString& name, KeyFor use = KeyFor::Reading);
QString MakeGridRoleDataKey(const TControl& grid, KeyFor use = KeyFor::Reading);  // empty when nothing holds it
QString LoadRoleData(const QString& key);                                         // of the signed-in user; "" also when it cannot be read
void UlozRoleData(const QString& value, const QString& key);                      // reports failures. Nothing under a borrowed database account

struct GridSort {  // what a window keeps of its sorting beside the columns
  QString Text = {};
  int Index = -1;
};
QString GridLayoutToXml(TDBGrid& grid, const GridSort& sort = {});                        // the document "DBgridCols"
GridSort ApplyGridLayoutXml(TDBGrid& grid, const QString& document, const QString& key);  // the key stands in messages

// One window keeps its widths in SLOUPCEGRIDU, and the original ones in the tags of the fields.
void SaveGridColumnsToDb(const QString& formName, DataGrid& grid);
void LoadGridColumnsFromDb(const QString& formName, DataGrid& grid);
void SaveColumnWidthsToTags(DataGrid& grid);
void RestoreColumnWidthsFromTags(DataGrid& grid);
