// Reads filters and sorts from the database: at the login those that the user worked with last in the chosen role,
// later the saved ones. Also changes single items of the filters in force.
#pragma once
#include "domain/filters/filter_model.h"

class Dataset;

void LoadCurrentFilters();  // all of it, at the login; shows its own errors

// False: what is in force is not what the user had, and must not be saved over it.
inline bool CurrentFiltersLoaded = false, CurrentSortsLoaded = false;
// As they were read then. The user's other programs keep the same ones: a save writes only those changed in this one.
inline TFiltryN FiltersAtLogin{ FilterableTables };
inline TTRideniN SortsAtLogin{ FilterableTables };
void LoadAktFN();
void LoadAktTN();
void LoadAktVazby();            // the ways to linked tables, from the field catalogue
void KontrolaDelky(tCo table);  // asks whether a filter that takes long is to be used

// A saved filter or sort becomes that of the table; items that it lacks stay, inactive. They throw when it cannot be
// read, and nothing changes.
void LoadSavedFilter(int filter, tCo table);
void LoadSavedSort(int sort, tCo table);

// Sorts of the field catalogue; without fields when the table has no such one.
TTrideniPol_Row SortItemFromFF(Dataset& ff);
TTrideniN_Row FieldSort(const QString& number, tCo table);
TTrideniN_Row PredefinedSort(const QString& number, tCo table);
// codes: column KODY.
std::vector<TTrideniPol_Row> ParsePredefinedSort(const QString& codes, const QString& number, tCo table);

// Changes one item of the filter in force: in place of the same one, added, or taken out when it says nothing any more.
void PutFilterItem(tCo table, const TPolozka_Row& item);
