// The fields of an agenda as a tree of folders with a search, in the item editor. Those that the section prints are
// ticked.
#pragma once
#include "domain/filters/tree_menu.h"
#include "domain/filters/tree_search.h"
#include "domain/reports/field_catalogue.h"

struct FieldTree {
  UI(TPanel, pStrom)
  UI(TTreeView, tvFiltr)
  TreeSearch Search{ tvFiltr, "1" };
  TreeMenu Menu{ tvFiltr, "1" };
  std::function<void(const CatalogueField* field)> OnField;  // the user has come to it; null = to a folder
  std::function<void()> OnChosen;                            // he wants the current field in the report

  Item TreePanel();
  void FillTree(const FieldCatalogue& catalogue);  // which must outlive the tree
  void MarkUsedFields(const QStringList& lines);

 private:
  const CatalogueField* FieldOf(TreeNode* node) const;
  void Choose();
  const FieldCatalogue* catalogue_ = nullptr;
};
