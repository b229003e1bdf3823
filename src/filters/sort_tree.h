// The page "&Třídění" of the filter dialog: a predefined sort, or one that the user composes.
#pragma once
#include "filters/filter_dialog_state.h"
#include "shell/base_window.h"

struct SortPage {
  UI(TTabSheet, tsTrideni)
  UI(TRadioButton, rbPreddefinovane, rbPracovni)  // filter_dialog sets their handlers
  Item SortPageBody() { return In(tsTrideni, { Row({ rbPreddefinovane("Předdefinované"), rbPracovni("Pracovní"), Spring }) }); }
  void FillSortTree(tCo) {}
  void FillSortList() {}  // from the sort in force; also marks the tree
  void ClearSortList() {}
  bool HasSortEntries() const { return false; }
  void EnableWorkingSort(bool) {}  // the buttons that only a sort of the user's own needs
  void ResetSortPage() {}
  void FocusSortTree() {}
  void NastavDefinovaneTrideni(int) {}  // chooses the predefined sort of that number
};
