/*
 * Builds the popup menu of a tree anew each time it opens, so that the entries are enabled by the
 * state of the tree and its selected node at that moment. Without a selected node it holds the two
 * entries for the whole tree and no others.
 */
#include "domain/filters/tree_menu.h"

#include "domain/filters/tree_nodes.h"

TreeMenu::TreeMenu(TTreeView& tree, const QString& place) : tree_(tree), menu_("pmStrom" + place) {
  tree.PopupMenu = &menu_;
  menu_.OnPopup = [this](TComponent*) { Prepare(); };
}

void TreeMenu::Prepare() {
  menu_.Clear();
  TreeNode* node = tree_.Selected();  // the right button has selected it
  const auto add = [&](const char* name, const char* caption, bool enabled, const std::function<void()>& action) {
    menu_.Add(name, caption, [action](TComponent*) { action(); }).SetEnabled(enabled);
  };
  // For an empty tree both tests are false, so both entries are enabled.
  add("miZabalitStrom", "Zabalit celý strom", !NoFilterNodeExpanded(tree_), [this] { OpenTree(false); });
  add("miRozbalitStrom", "Rozbalit celý strom", !AllFilterNodesExpanded(tree_), [this] { OpenTree(true); });
  if (!node) return;
  // ToFavourites decides for all four functions: the others must be set with it, as calling an
  // empty std::function throws.
  if (ToFavourites) {
    add("miOblibene", "Přesunout do oblíbených", MayBeFavourite(*node), [=, this] { ToFavourites(*node); });
    add("miPryc", "Přesunout pryč z oblíbených", IsFavourite(*node), [=, this] { FromFavourites(*node); });
  }
  add("miRozbalitVetev", "Rozbalit větev", CanExpandFilterNode(tree_, *node), [this] { OpenBranch(true); });
  add("miZabalitVetev", "Zabalit větev", IsFilterNodeExpanded(tree_, *node), [this] { OpenBranch(false); });
}

void TreeMenu::OpenBranch(bool open) {
  TreeNode* node = tree_.Selected();
  if (!node) return;
  // With an item selected in the trees of filters or sorts, its folder is opened or closed.
  TreeNode& folder = GetFilterTreeItemNode(tree_, *node);
  const bool sorts = !ToFavourites;
  open ? folder.Expand() : folder.Collapse(sorts);
}

void TreeMenu::OpenTree(bool open) {
  open ? tree_.ExpandAll() : tree_.CollapseAll();
  tree_.Select(tree_.First());
  // The first top node is opened again, so a closed tree still shows that node's children.
  if (!open && tree_.First()) tree_.First()->Expand();
}
