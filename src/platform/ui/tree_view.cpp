/*
 * Keeps the nodes of a tree and passes their changes on to the widget that shows them. Each parent
 * owns its children through unique_ptr, with a hidden root at the top, so nodes keep their address
 * when lists grow or branches move. Changes of text, folding or structure end in Changed, which
 * gathers them into one new layout, while pictures and states only cause a repaint. Selecting goes
 * through the tree, which unfolds the parents and finishes an edit before the widget takes over
 * the node.
 */
#include "platform/ui/tree_view.h"

#include "platform/ui/tree_parts.h"

// ---- nodes

void TreeNode::SetText(const QString& text) {
  text_ = text;
  tree_->parts_->Changed();
}

void TreeNode::SetImage(int index) {
  image_ = index;
  tree_->parts_->viewport()->update();
}

void TreeNode::SetState(int state) {
  state_ = state;
  tree_->parts_->viewport()->update();
}

// Hides the root from callers. Code in here that has to reach the list of siblings uses parent_
// instead, which is set for top nodes, too.
TreeNode* TreeNode::Parent() const { return parent_ == &tree_->parts_->Root ? nullptr : parent_; }

int TreeNode::Index() const {
  const auto& siblings = parent_->children_;
  return int(std::find_if(siblings.begin(), siblings.end(), [this](const auto& node) { return node.get() == this; }) -
             siblings.begin());
}

int TreeNode::Level() const {
  int level = 0;
  for (const TreeNode* node = Parent(); node; node = node->Parent()) ++level;
  return level;
}

// A node is not under itself; MoveTo therefore tests that case separately.
bool TreeNode::IsUnder(const TreeNode& other) const {
  for (const TreeNode* node = parent_; node; node = node->parent_) {
    if (node == &other) return true;
  }
  return false;
}

// Down to the first child, else to the next sibling, else to the next sibling of the nearest
// ancestor that has one. With A holding A1 and A2 and followed by B, A2 leads to B. Folded nodes
// are visited as well.
TreeNode* TreeNode::Next() const {
  if (!children_.empty()) return children_.front().get();
  for (const TreeNode* node = this; node->parent_; node = node->parent_) {
    const size_t next = size_t(node->Index()) + 1;
    if (next < node->parent_->children_.size()) return node->parent_->children_[next].get();
  }
  return nullptr;
}

// The reverse of Next: the deepest last node below the sibling before, so B leads back to A2; a
// first child leads to its parent.
TreeNode* TreeNode::Prior() const {
  const int index = Index();
  if (index == 0) return Parent();
  TreeNode* node = parent_->children_[size_t(index) - 1].get();
  while (!node->children_.empty()) node = node->children_.back().get();
  return node;
}

// 1 opens this node alone, 2 its children as well. -1 goes on to -2, -3 and never meets 0 or 1, so
// it reaches every leaf. Children come first, so their OnExpanded precedes that of the parent.
void TreeNode::Expand(int levels) {
  if (levels == 0) return;
  // A node without children is marked open silently, so children added later show at once.
  const bool opened = !std::exchange(expanded_, true) && HasChildren();
  for (const auto& child : children_) {
    if (levels != 1) child->Expand(levels - 1);
  }
  tree_->parts_->Changed();
  if (opened)
    Guarded([this] {
      if (tree_->OnExpanded) tree_->OnExpanded(*this);
    });
}

void TreeNode::Collapse(bool descendants) {
  const bool closed = std::exchange(expanded_, false) && HasChildren();
  for (const auto& child : children_) {
    if (descendants) child->Collapse(true);
  }
  // The selection must not vanish into the folded branch, so it moves up to this node, which is
  // reported by OnSelect before OnCollapsed.
  if (tree_->parts_->Selected && tree_->parts_->Selected->IsUnder(*this)) tree_->Select(this);
  tree_->parts_->Changed();
  if (closed)
    Guarded([this] {
      if (tree_->OnCollapsed) tree_->OnCollapsed(*this);
    });
}

void TreeNode::Edit() {
  tree_->Select(this);
  // Lets this one edit begin in a read-only tree, too; afterwards the setting is as before.
  const bool before = std::exchange(tree_->parts_->Editing, true);
  tree_->parts_->OpenEditor();
  tree_->parts_->Editing = before;
}

void TreeNode::MoveTo(TreeNode* parent, int index) {
  TreeNode* target = parent ? parent : &tree_->parts_->Root;
  // Tested before anything is touched: a branch below itself would own itself and hang on no root.
  if (target == this || target->IsUnder(*this)) throw Error("Větev nelze přesunout do ní samé.");
  auto& from = parent_->children_;
  std::unique_ptr<TreeNode> self = std::move(from[size_t(Index())]);
  // The empty place left behind goes before the insertion, so index counts without the moved node:
  // A of A, B, C moved to 2 gives B, C, A.
  std::erase(from, nullptr);
  auto& to = target->children_;
  to.insert(index < 0 || index > int(to.size()) ? to.end() : to.begin() + index, std::move(self));
  parent_ = target;
  tree_->parts_->Changed();
}

// ---- the tree

TTreeView::TTreeView(const QString& name, TForm* owner) : TControl(name, owner), parts_(new TreeParts(*this)) {
  Attach(parts_);
  plainDblClick_ = false;
}

TreeNode& TTreeView::Add(TreeNode* parent, const QString& text, int index) {
  TreeNode& target = parent ? *parent : parts_->Root;
  auto& to = target.children_;
  // An index that is negative or beyond the end appends. The list holds pointers, so the returned
  // reference outlives later additions.
  TreeNode& node = **to.insert(index < 0 || index > int(to.size()) ? to.end() : to.begin() + index,
                               std::unique_ptr<TreeNode>(new TreeNode));
  node.tree_ = this;
  node.parent_ = &target;
  node.text_ = text;
  parts_->Changed();
  return node;
}

// The reference is dead afterwards, as are all nodes below it.
void TTreeView::Delete(TreeNode& node) {
  parts_->DropEditor();
  const bool selected = parts_->Selected && (parts_->Selected == &node || parts_->Selected->IsUnder(node));
  TreeNode* parent = node.parent_;
  const int index = node.Index();
  // Must come before the erase, or Select below would work with a pointer to a freed node.
  if (selected) parts_->Selected = nullptr;
  parent->children_.erase(parent->children_.begin() + index);
  // Directly after the erase, since the stored rows still point to the freed nodes until they are
  // marked stale.
  parts_->Changed();
  if (!selected) return;
  const auto& left = parent->children_;  // the next one, the one before, or the parent
  // Of A, B, C, deleting B (index 1) selects C; deleting C gives min(2, 1) = 1 and so B.
  Select(left.empty() ? (parent == &parts_->Root ? nullptr : parent)
                      : left[size_t(std::min(index, int(left.size()) - 1))].get());
}

void TTreeView::Clear() {
  parts_->DropEditor();
  parts_->Selected = nullptr;
  parts_->Root.children_.clear();
  parts_->Changed();
}

const std::vector<std::unique_ptr<TreeNode>>& TTreeView::Nodes() const { return parts_->Root.children_; }
TreeNode* TTreeView::First() const { return Nodes().empty() ? nullptr : Nodes().front().get(); }

TreeNode* TTreeView::Last() const {
  TreeNode* node = Nodes().empty() ? nullptr : Nodes().back().get();
  while (node && node->HasChildren()) node = node->Children().back().get();
  return node;
}

int TTreeView::Count() const {
  int count = 0;
  for (const TreeNode* node = First(); node; node = node->Next()) ++count;
  return count;
}

TreeNode* TTreeView::Find(const std::function<bool(TreeNode& node)>& wanted) const {
  for (TreeNode* node = First(); node; node = node->Next()) {
    if (wanted(*node)) return node;
  }
  return nullptr;
}

TreeNode* TTreeView::Selected() const { return parts_->Selected; }

void TTreeView::Select(TreeNode* node) {
  // A node under a folded parent has no row to show, so all its parents are opened first; each
  // that was folded reports OnExpanded.
  for (TreeNode* parent = node ? node->Parent() : nullptr; parent; parent = parent->Parent()) {
    if (!parent->expanded_) parent->Expand();
  }
  // Before the change of selection, so that the edit ends while its own node is still the selected
  // one.
  parts_->FinishEditing();
  parts_->Select(node);
  if (!node) return;
  // Done at once and not queued by Changed, because ShowCell needs the new rows right now.
  parts_->ShapeChanged();
  parts_->ShowCell({ -1, parts_->RowOf(node) });
}

// The point is in the control's pixels while the cells count from the viewport, hence the
// conversion. Null below the last row.
TreeNode* TTreeView::NodeAt(const QPoint& point) const {
  return parts_->NodeOf(parts_->CellAt(parts_->viewport()->mapFromParent(point)).Row);
}

bool TTreeView::MarkAt(const QPoint& point) const {
  const TreeNode* node = NodeAt(point);
  return node && parts_->PlacesOf(*node, parts_->CellArea(0, parts_->RowOf(node)))
                     .Mark.contains(parts_->viewport()->mapFromParent(point));
}

void TTreeView::ExpandAll() {
  for (const auto& node : Nodes()) node->Expand(-1);
}
void TTreeView::CollapseAll() {
  for (const auto& node : Nodes()) node->Collapse(true);
}

void TTreeView::SetReadOnly(bool readOnly) { parts_->Editing = !readOnly; }
bool TTreeView::Editing() const { return parts_->EditorOpen(); }
void TTreeView::SetDragging(bool dragging) { parts_->Dragging = dragging; }

// An edit still open is finished here, unlike in Delete and Clear, which drop it.
void TTreeView::Leaving() { parts_->FinishEditing(); }
