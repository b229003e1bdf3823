// The page "&Filtry" of the filter dialog: the fields and ready conditions that can be chosen, and what the filter
// holds.
#pragma once
#include "domain/filters/filter_dialog_state.h"
#include "domain/filters/filters_in_force_window.h"
#include "domain/filters/tree_menu.h"
#include "domain/filters/tree_search.h"
#include "shell/base_window.h"

inline TPolozka_Row& FilterItemOf(TreeNode& node) { return node.As<TPolozka_Row>(); }

struct FilterItemPage {
  enum State { NotChosen = 1, Chosen, HasUnused };  // of a node; the last: it has conditions, but is not in the filter
  UI(TTabSheet, tsFiltry)
  UI(TTreeView, tvFiltr)
  TreeSearch FilterSearch{ tvFiltr, "1" };
  UI(TEdit, edNahledPolozky)
  UI(TLabel, lPolozky)
  UI(TStringGrid, sgPolozky)
  UI(TBitBtn, btnOdstranVybranouPol, btnOdstranVsechnyPol)
  UI(TCheckBox, chbNapovedaFiltr, chbSQL)
  UI(TPanel, pnNapovedaFiltr)
  TFiltryNoveHelpFrame FilterHelp{ "Filtr" };
  UI(TMemo, mSQLFiltru)
  TreeMenu FilterMenu{ tvFiltr, "1" };
  FilterItemPage();
  Item FilterPage();  // its place in the dialog
  void FillFilterTree(tCo table);
  void LoadSelectedItems();  // marks and lists the items of the filter in force
  bool HasSelectedItems() const { return !selected_.empty(); }
  void RemoveAllFilterItems();
  void ResetFilterPage();  // at every opening: nothing searched, nothing selected
  void FocusFilterTree() { tvFiltr.SetFocus(); }

 private:
  struct Branch;
  Branch AddCatalogue(TreeNode& under, const QString& table, const QString& path);
  void AddLinkedTables(const Branch& branch, const QString& path);
  void MoveFavouritesIntoTree();
  void PutUnderFavourites(TreeNode& node);
  void MoveToFavourites(TreeNode& node);
  void MoveFromFavourites(TreeNode& node);
  bool IsFavourite(const TreeNode& node) const { return node.Parent() == favourites_; }

  // domain/filters/selected_items.cpp
  void SetUpGrid();
  void ToggleFilterItem(TreeNode& node);
  void EditItemConditions(TreeNode& node);
  void UseItem(TreeNode& node);  // Enter, a double click, a choice from the funnel
  void AddSelectedItem(TreeNode& node);
  void RemoveSelectedItem(TreeNode& node);
  void TakeOut(TreeNode& node);
  void RemoveSelectedFilterItem();
  void ShowSelectedItems(int row);  // the row to be the current one, from 1
  void ShowPreview();
  TreeNode* ItemOfRow(int row) const {
    return row >= 1 && row <= int(selected_.size()) ? selected_[size_t(row) - 1] : nullptr;
  }
  void FitItemColumns();
  void DrawItemCell(Canvas& canvas, const DrawnCell& cell);

  std::vector<TreeNode*> selected_;  // of the grid's rows from 1 on
  TreeNode* favourites_ = nullptr;
  int fittedWidth_ = 0;
};

QString ItemDisplayName(const QString& path, const QString& name);  // with the linked tables on the way to the field
