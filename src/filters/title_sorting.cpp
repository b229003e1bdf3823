/*
 * Answers title clicks and copy requests with fixed results: only the inversion reports true, and
 * no argument is changed.
 */
#include "filters/title_sorting.h"

bool NastavTrideniNaKlik(tCo, const QString&, const QString&) { return false; }
bool InvertujTrideniNaKlik(tCo) { return true; }
bool KlonujFN(const TFiltryN&, TFiltryN&) { return false; }
bool KlonujTN(const TTRideniN&, TTRideniN&) { return false; }
void PrevezmiRV(const std::vector<TPolozka_Row>&, tCo) {}
