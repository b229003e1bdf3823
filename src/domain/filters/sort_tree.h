// The page "&Třídění" of the filter dialog: a predefined sort, or one that the user composes.
#pragma once
#include "domain/filters/filter_dialog_state.h"
#include "domain/filters/filters_in_force_window.h"
#include "domain/filters/tree_menu.h"
#include "domain/filters/tree_search.h"
#include "shell/base_window.h"

struct SortPage {
  UI(TTabSheet, tsTrideni)
  UI(TRadioButton, rbPreddefinovane, rbPracovni)  // filter_dialog sets their handlers
  UI(TTreeView, tvTrideni)
  TreeSearch SortSearch{ tvTrideni, "2" };
  UI(TBitBtn, btnOdstranVybranouPolTr, btnOdstranVsechnyPolTr)
  UI(TLabel, lTrideni)
  UI(TListView, lvTrideni)
  UI(TSpeedButton, sbHore, sbDole)
  UI(TCheckBox, chbNapovedaTrideni)
  UI(TPanel, pnNapovedaTrideni)
  TFiltryNoveHelpFrame SortHelp{ "Trideni" };
  TreeMenu SortMenu{ tvTrideni, "2" };
  SortPage();
  Item SortPageBody();
  void FillSortTree(tCo table);
  void FillSortList();  // from the sort in force; also marks the tree
  void ClearSortList() { lvTrideni.Clear(); }
  bool HasSortEntries() const { return lvTrideni.Count() > 0; }
  void EnableWorkingSort(bool enabled);  // the buttons that only a sort of the user's own needs
  void ResetSortPage();
  void FocusSortTree() { tvTrideni.SetFocus(); }
  void NastavDefinovaneTrideni(int number);  // chooses the predefined sort of that number

 private:
  void ToggleSortNode(TreeNode& node);
  void SelectPredefinedSort(TreeNode& node);
  void AddSortListItem(const TTrideniPol_Row& field);
  void RebuildWorkingSort();
  void RemoveSortEntry(int index);
  void SwapEntries(int index, int with);
  void EditSortItemOptions();
  TreeNode* NodeOf(const TTrideniPol_Row& field) const;
  std::vector<TTrideniPol_Row> Entries() const;
};

struct TFiltryNovePodmTrid : TVanteroForm {  // how one field of a sort is ordered
  UI(TCheckBox, cbNazev, cbObracene, cbPrazdne)
  UI(TBitBtn, BOK, BNavrat)
  explicit TFiltryNovePodmTrid(const TTrideniPol_Row& field);
};
