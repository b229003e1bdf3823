// Finding an item in the trees of the filter dialog: step by step, as a list of all that hold a text (the funnel), or
// by typing into the tree.
#pragma once
#include "domain/filters/search_bar.h"
#include "platform/ui/list_view.h"
#include "platform/ui/tree_view.h"

// From the top, or from the selected node on, in the order of the tree. False: there is no such node.
bool SelectMatchingNode(TTreeView& tree, SearchStep step, const std::function<bool(TreeNode& node)>& matches);

struct TreeSearch : SearchBar {
  TSpeedButton Funnel;
  TPanel Found;
  TListView List;
  TBitBtn Choose, Close;
  std::function<QString(TreeNode& node)> NameOf;         // in the list; empty: the node is no item
  std::function<void(TreeNode&node)> OnShown, OnChosen;  // it is the current one of the list; the user takes it
  TreeSearch(TTreeView& tree, const QString& place);
  Items Parts() override;
  Item FoundPanel();  // below the tree
  void Start() override;
  void ShowFunnel(bool shown);
  void Forget();  // the nodes of the tree are no more
  // Keys in the tree: true = done. Enter and the space go to the item, but a space may belong to the words typed there.
  bool TreeKey(KeyStroke& key);

 protected:
  bool MayStep() const override { return !Found.Visible(); }

 private:
  bool Matches(TreeNode& node, const QString& sought);
  bool GoToMatch(SearchStep step);
  void FunnelSearch();
  void ChooseCurrent();
  bool FindTyped(const QString& word);
  void ShowTyped(TreeNode& node);
  TTreeView& tree_;
  TypedWord typed_;
  std::vector<TreeNode*> opened_;  // folders that only the typed word opened
};
