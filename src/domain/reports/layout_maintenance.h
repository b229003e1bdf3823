// Repairs that the maker's staff run at an installation: stored layouts are brought up to the field catalogue or to the
// present form of their lines, and ended studies get the names that their students had then.
#pragma once
#include "domain/reports/field_catalogue.h"

void ShowMaintenanceTools();
bool MayQueryFreely();  // the maker's account, on the test server
void ShowFreeQueries();

struct RefreshedLayout {
  QStringList Lines = {};
  QString SortCaption = {};
};
RefreshedLayout RefreshLayout(const QStringList& lines, const FieldCatalogue& master, const FieldCatalogue& detail);
// Gives the items of an old layout the column of their field's number. None = it has the present form already.
std::optional<QStringList> RestructureLayout(const QStringList& lines, const QString& reportCode);
// Returns the persons who have no row in the journal; their studies stay as they are.
QStringList FillArchiveNames(const std::function<void(int done)>& progress);
