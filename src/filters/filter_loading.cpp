/*
 * Takes an item out of a filter's list by its position; the loading functions leave the current
 * filters and sorts as they are.
 */
#include "filters/filter_loading.h"

void LoadCurrentFilters() {}
void LoadAktFN() {}
void LoadAktTN() {}
void LoadAktVazby() {}
void KontrolaDelky(tCo) {}
void LoadSavedFilter(int, tCo) {}
void LoadSavedSort(int, tCo) {}
std::vector<TTrideniPol_Row> ParsePredefinedSort(const QString&, const QString&, tCo) { return {}; }
void PutFilterItem(tCo, const TPolozka_Row&) {}
void RemoveFilterItemAt(TFiltryN_Row& row, int index) {
  // A position outside the list is ignored. The sign is tested before the cast, which would turn
  // -1 into a huge number.
  if (index >= 0 && size_t(index) < row.Polozky.size()) row.Polozky.erase(row.Polozky.begin() + index);
}
