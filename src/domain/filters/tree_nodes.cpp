/*
 * Answers questions about the nodes of filter and sort trees from their Data, their parent and
 * their open state. The tests for a single node first go through GetFilterTreeItemNode, so an item
 * gives the answer of its folder; the tests for a whole tree walk down all levels instead.
 */
#include "domain/filters/tree_nodes.h"

#include "domain/filters/filter_model.h"

static bool IsItem(const TreeNode& node) {
  // The pointer form of any_cast gives null for another type, so a node with neither kind of row
  // is simply no item.
  if (const auto* item = std::any_cast<TPolozka_Row>(&node.Data)) return item->druh == "Z";
  const auto* item = std::any_cast<TTrideniPol_Row>(&node.Data);
  return item && item->Druh == "Z";
}

TreeNode& GetFilterTreeItemNode(const TTreeView& tree, TreeNode& node) {
  const bool own = tree.Name.compare("tvFiltr", Qt::CaseInsensitive) == 0 ||
                   tree.Name.compare("tvTrideni", Qt::CaseInsensitive) == 0;
  // An item without a parent stands for itself.
  return own && IsItem(node) && node.Parent() ? *node.Parent() : node;
}

bool IsFilterNodeExpanded(const TTreeView& tree, TreeNode& node) {
  const TreeNode& folder = GetFilterTreeItemNode(tree, node);
  return folder.Expanded() && folder.HasChildren();
}

bool CanExpandFilterNode(const TTreeView& tree, TreeNode& node) {
  const TreeNode& folder = GetFilterTreeItemNode(tree, node);
  return !folder.Expanded() && folder.HasChildren();
}

// Is any node with children open, or closed?
static bool AnyFolder(const std::vector<std::unique_ptr<TreeNode>>& nodes, bool open) {
  return std::any_of(nodes.begin(), nodes.end(), [=](const auto& node) {
    // The search also goes into closed folders: an open folder inside a closed one still counts as
    // open.
    return node->HasChildren() && (node->Expanded() == open || AnyFolder(node->Children(), open));
  });
}

bool NoFilterNodeExpanded(const TTreeView& tree) { return tree.First() && !AnyFolder(tree.Nodes(), true); }
bool AllFilterNodesExpanded(const TTreeView& tree) { return tree.First() && !AnyFolder(tree.Nodes(), false); }

int FilterTypeCode(const QString& letter) {
  // The numbers are those of TreePictureIndex, "D" giving picDate for instance; an unknown letter
  // gives 0, the folder.
  static const QHash<QString, int> codes = { { "1", 7 }, { "A", 8 }, { "I", 5 }, { "D", 6 } };
  return codes.value(letter, 0);
}

QString TrimDashes(const QString& text) {
  qsizetype begin = 0, end = text.size();
  while (begin < end && text[begin] == '-') ++begin;
  while (end > begin && text[end - 1] == '-') --end;
  // "--a-b--" has begin 2 and end 5, which leaves "a-b"; a text of dashes alone becomes empty.
  return text.mid(begin, end - begin);
}
