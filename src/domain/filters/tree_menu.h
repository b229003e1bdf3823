// The menu of the right button in the trees of the filter dialog: opens and closes branches, keeps favourites.
#pragma once
#include "platform/ui/tree_view.h"

struct TreeMenu {
  // Unset: the tree has no favourites.
  std::function<void(TreeNode&node)> ToFavourites, FromFavourites;
  std::function<bool(TreeNode&node)> MayBeFavourite, IsFavourite;
  TreeMenu(TTreeView& tree, const QString& place);  // place: part of the components' names

 private:
  void Prepare();
  void OpenBranch(bool open);
  void OpenTree(bool open);
  TTreeView& tree_;
  TPopupMenu menu_;
};
