// Small routines for the trees of filters and sorts: what a node stands for, and how far a tree is open. The filter
// dialog, the quick selection and the reports use them.
#pragma once
#include "platform/ui/tree_view.h"

// In the trees "tvFiltr" and "tvTrideni" an item stands for its folder, any other node for itself.
TreeNode& GetFilterTreeItemNode(const TTreeView& tree, TreeNode& node);
bool IsFilterNodeExpanded(const TTreeView& tree, TreeNode& node);
bool CanExpandFilterNode(const TTreeView& tree, TreeNode& node);
bool NoFilterNodeExpanded(const TTreeView& tree);    // both look at nodes with children only,
bool AllFilterNodesExpanded(const TTreeView& tree);  // and are false for an empty tree

int FilterTypeCode(const QString& letter);  // picture of an item, for domain/filters/tree_pictures
QString TrimDashes(const QString& text);    // without those at its ends
