/*
 * Puts sorts and filters that come from a click or a quick selection into the shared holders.
 * NastavTrideniNaKlik stores a temporary sort in TemporarySortHolder, and InvertujTrideniNaKlik
 * later changes that stored row in place, so it relies on the first having run. TakeSort hands the
 * result of a set of sorts to the table's slot in CurrentFilters, while PrevezmiRV works on
 * CurrentFilterHolder.
 */
#include "domain/filters/title_sorting.h"

#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "shell/message_window.h"

bool NastavTrideniNaKlik(tCo table, const QString& number, const QString& column) {
  const bool field = number.endsWith('P');
  try {
    // "12P" skips the predefined sorts and looks up field "12"; a plain "12" is tried as a
    // predefined sort first and as a field when that yields Zadne.
    TTrideniN_Row sort = field ? TTrideniN_Row() : PredefinedSort(number, table);
    if (sort.Zadne) sort = FieldSort(field ? number.chopped(1) : number, table);
    if (sort.Zadne) return false;
    sort.Zmeneno = true;
    sort.Docasne = 1;
    sort.DocSloupec = column;
    TemporarySortHolder.SetValue(table, sort);
    return true;
  } catch (const Error&) {  // the list stays as it is
    return false;
  }
}

bool InvertujTrideniNaKlik(tCo table) {
  TTrideniN_Row& sort = TemporarySortHolder.GetValue(table);
  for (TTrideniPol_Row& item : sort.Polozky) item.TrDesc = !item.TrDesc;
  // A second call turns the directions back, but Docasne stays 2.
  sort.Docasne = 2;
  return true;
}

template <class Holder>
static bool Copy(const Holder& source, Holder& target) {
  if (source.Empty()) return !ShowMsg("Chyba KlonujTN -> prázdny zdroj.");
  target = source;
  return true;
}

bool KlonujFN(const TFiltryN& source, TFiltryN& target) { return Copy(source, target); }

bool KlonujTN(const TTRideniN& source, TTRideniN& target) {
  if (!Copy(source, target)) return false;
  // A copy knows neither the clicked title nor that there is no sort.
  for (int table = 0; table < FilterableTables; ++table) {
    // The marks are cleared in the target after the copy, so the source keeps its own.
    TTrideniN_Row& row = target.GetValue(tCo(table));
    row.DocSloupec.clear();
    row.Zadne = false;
    for (TTrideniPol_Row& item : row.Polozky) item.Druh.clear();
  }
  return true;
}

void PrevezmiRV(const std::vector<TPolozka_Row>& items, tCo table) {
  TFiltryN_Row& row = CurrentFilterHolder.GetValue(table);
  // The loop runs over a copy, so it does not depend on what PutFilterItem does to the row's own
  // list.
  const std::vector<TPolozka_Row> before = row.Polozky;
  for (auto item = before.rbegin(); item != before.rend(); ++item) {
    if (!item->aktivni) continue;
    TPolozka_Row inactive = *item;
    inactive.aktivni = false;
    PutFilterItem(table, inactive);
  }
  for (const TPolozka_Row& item : items) PutFilterItem(table, item);
  row.Zmeneno = true;
  RefreshFilterState();
}

void TakeSort(tCo table, const TTRideniN& sorts) {
  FilTrid& slot = CurrentFilters[size_t(table)];
  slot.AktualniSQLTrideni = sorts.GetSQLOrderBy(table);
  slot.AktualniTextTrideni = sorts.GetTrideniCaption(table);
  slot.AktualniPocetPoliVTrideni = int(sorts.GetValue(table).Polozky.size());
  slot.AktualniPolozkyTrideni = sorts.GetActualItems(table);
  slot.JednotlivaPoleTrideni = sorts.GetSingleItems(table);
}
