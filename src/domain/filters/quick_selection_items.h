// The fields that the quick selection offers for a table, and those of them that each user wants to see: the page
// "Nastavení" of its window. Also makes a filter item from a row of the field catalogue, for everything that selects
// so.
#pragma once
#include "domain/filters/filter_model.h"
#include "platform/data/dataset.h"
#include "platform/ui/tree_view.h"

TPolozka_Row NaplnRadek(Dataset& ff);  // the row may also have NAZEVUZIV and USTYP, from the table RYCHLYVYBER

struct QuickSettingsPage {
  UI(TTabSheet, tsNastaveni)
  UI(TTreeView, tvVyber)
  UI(TComboBox, cmbPredvolene)
  Item SettingsPage();  // its place in the window

  // Shows what is offered for the table with the user's choice ticked, everything the first time; answers the ticked
  // ones.
  std::vector<TPolozka_Row> LoadQuickSelection(tCo table);
  bool IsPresetItem(const TPolozka_Row& item) const;                     // the one that is selected from the start
  std::optional<TPolozka_Row> OfferedItem(const QString& column) const;  // ticked or not

 private:
  void BuildItemTree();
  void InitUserItems();
  void FillPresetCombo();
  void PolozkaPlusMinus(TreeNode& node);
  bool SetPresetItem(const TPolozka_Row& item);
  std::vector<TPolozka_Row> TickedItems() const;
  tCo table_ = tbNic;
  QString presetType_, presetNumber_;
};
