// Sorts a list by a click on the title of a column, beside the sort in force; copies whole sets of filters and sorts;
// and makes the items of a quick selection the filter of a table.
#pragma once
#include "domain/filters/filter_model.h"

// number: of a predefined sort, else of a field; with "P" behind it only of a field. False = the table has neither, and
// nothing changed. column: the clicked one, in capitals.
bool NastavTrideniNaKlik(tCo table, const QString& number, const QString& column);
bool InvertujTrideniNaKlik(tCo table);
void TakeSort(tCo table, const TTRideniN& sorts);  // the lists of the table follow it from now on

// The target shares nothing with the source. An empty source is told to the user, and the target stays as it was.
bool KlonujFN(const TFiltryN& source, TFiltryN& target);
bool KlonujTN(const TTRideniN& source, TTRideniN& target);

void PrevezmiRV(const std::vector<TPolozka_Row>& items, tCo table);  // the other items of its filter become inactive
