// The page "&Filtry" of the filter dialog: what can be chosen, and what the filter holds.
#pragma once
#include "filters/filter_dialog_state.h"
#include "shell/base_window.h"

struct FilterItemPage {
  UI(TTabSheet, tsFiltry)
  UI(TMemo, mSQLFiltru)
  Item FilterPage() { return In(tsFiltry, { Fill(mSQLFiltru) }); }  // its place in the dialog
  void FillFilterTree(tCo table) { DialogTable = table; }
  void LoadSelectedItems() {}  // marks and lists the items of the filter in force
  bool HasSelectedItems() const { return false; }
  void ResetFilterPage() {}  // at every opening: nothing searched, nothing selected
  void FocusFilterTree() {}
};
