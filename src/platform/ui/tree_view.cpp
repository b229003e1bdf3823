#include "platform/ui/tree_view.h"

#include <QImage>
#include <QKeyEvent>
#include <QPainter>

#include "platform/ui/grid_surface.h"
#include "platform/ui/widget_support.h"

static constexpr int Indent = 18, PictureRoom = 18;  // pixels at 100 %

struct TreeParts : GridSurface {
  TTreeView& Owner;
  TreeNode Root;
  TreeNode* Selected = nullptr;
  bool Dragging = false;

  explicit TreeParts(TTreeView& owner) : Owner(owner) {
    FixedColumns = FixedRows = 0;
    RowSelect = true;
    TypingEdits = Lines = false;
    Root.tree_ = &owner;
    Root.expanded_ = true;
    ShapeChanged();
  }

  // Building a tree changes it thousands of times; its rows are counted anew when somebody asks.
  void Changed() {
    stale_ = true;
    if (std::exchange(queued_, true)) return;
    QMetaObject::invokeMethod(
        this, [this] {
          queued_ = false;
          ShapeChanged();
        },
        Qt::QueuedConnection);
  }

  const std::vector<TreeNode*>& Rows() const {
    if (std::exchange(stale_, false)) {
      rows_.clear();
      const std::function<void(const TreeNode&)> add = [&](const TreeNode& parent) {
        for (const auto& node : parent.children_) {
          rows_.push_back(node.get());
          if (node->expanded_) add(*node);
        }
      };
      add(Root);
    }
    return rows_;
  }

  TreeNode* NodeOf(int row) const { return row >= 0 && row < RowCount() ? Rows()[size_t(row)] : nullptr; }
  int RowOf(const TreeNode* node) const {
    const auto found = std::find(Rows().begin(), Rows().end(), node);
    return node && found != Rows().end() ? int(found - Rows().begin()) : -1;
  }

  int Scaled(int pixels) const { return int(std::lround(pixels * ScaleOf(Owner))); }
  Mark MarkOf(const TreeNode& node) const {
    if (Owner.Marks) return Owner.Marks(node.state_);
    return node.state_ == 1 ? Mark::Empty : node.state_ == 2 ? Mark::Ticked
                                        : node.state_ == 3   ? Mark::Partly
                                                             : Mark::None;
  }

  struct Places {
    QRect Opener, Mark, Image, Text;
  };
  Places PlacesOf(const TreeNode& node, const QRect& row) const {
    QRect rest = row.adjusted(Scaled(2) + node.Level() * Scaled(Indent), 0, 0, 0);
    const auto take = [&](bool wanted) {
      const QRect place(rest.topLeft(), QSize(wanted ? Scaled(PictureRoom) : 0, rest.height()));
      rest.setLeft(rest.left() + place.width());
      return place;
    };
    Places places;
    places.Opener = take(true);
    places.Mark = take(MarkOf(node) != Mark::None);
    places.Image = take(node.image_ >= 0 && Owner.Images);
    places.Text = rest;
    return places;
  }

  int ColumnCount() const override { return 1; }
  int RowCount() const override { return int(Rows().size()); }
  int ColumnWidth(int) const override {
    int width = viewport()->width();
    for (const TreeNode* node : Rows()) width = std::max(width, PlacesOf(*node, QRect(0, 0, 0, 10)).Text.left() + fontMetrics().horizontalAdvance(node->text_) + Scaled(12));
    return width;
  }
  int RowHeight() const { return fontMetrics().height() * 7 / 5; }
  int RowTop(int row) const override { return row * RowHeight(); }
  int RowAtHeight(int y) const override { return std::max(0, y) / RowHeight(); }
  CellPlace Current() const override { return { 0, RowOf(Selected) }; }

  bool GoTo(const CellPlace& cell) override {
    Select(NodeOf(cell.Row));
    return true;
  }

  void Select(TreeNode* node) {
    if (node == Selected) return;
    Selected = node;
    viewport()->update();
    Guarded(Owner.OnSelect, node);
  }

  void ClickedCell(const CellPlace& cell, Qt::KeyboardModifiers) override {
    TreeNode* node = NodeOf(cell.Row);
    if (!node) return;
    const Places places = PlacesOf(*node, CellArea(0, cell.Row));
    if (places.Opener.contains(Pressed()) && node->HasChildren()) return node->expanded_ ? node->Collapse() : node->Expand();
    if (places.Mark.contains(Pressed()) && Owner.OnMarkClick) return void(Guarded([&] { Owner.OnMarkClick(*node); }));
    Fire(Owner.OnClick, &Owner);
  }

  void DoubleClickedCell(const CellPlace& cell) override {
    TreeNode* node = NodeOf(cell.Row);
    const Places places = PlacesOf(*node, CellArea(0, cell.Row));
    if (places.Opener.contains(Pressed()) || places.Mark.contains(Pressed())) return ClickedCell(cell, {});
    if (node->HasChildren()) node->expanded_ ? node->Collapse() : node->Expand();
    Fire(Owner.OnDblClick, &Owner);
  }

  void SizeColumn(int, int) override {}
  bool CanDragRow(int) override { return Dragging; }
  bool CanTake(GridSurface& source, int row) override {
    bool taken = false;
    TControl* from = ControlOf(&source);
    return from && Owner.OnDragOver && Guarded([&] { taken = Owner.OnDragOver(*from, NodeOf(row)); }) && taken;
  }
  void Take(GridSurface& source, int row) override {
    TControl* from = ControlOf(&source);
    Guarded([&] {
      if (Owner.OnDrop) Owner.OnDrop(*from, NodeOf(row));
    });
  }

  QString HintOf(const CellPlace& cell) override {
    const TreeNode* node = NodeOf(cell.Row);
    return !node || VisibleArea(0, cell.Row).width() >= PlacesOf(*node, CellArea(0, cell.Row)).Text.left() + fontMetrics().horizontalAdvance(node->text_) ? QString() : node->text_;
  }
  QString SoughtText(int row) override { return NodeOf(row) ? NodeOf(row)->text_ : QString(); }

  bool PressedKey(QKeyEvent* event) override {
    TreeNode* node = Selected;
    if (!node || event->modifiers() & ~Qt::KeypadModifier) return false;
    switch (event->key()) {
      case Qt::Key_Right:
        if (node->HasChildren() && !node->expanded_) {
          node->Expand();
        } else if (node->HasChildren()) {
          Owner.Select(node->children_.front().get());
        }
        return true;
      case Qt::Key_Left:
        if (node->expanded_ && node->HasChildren()) {
          node->Collapse();
        } else if (node->Parent()) {
          Owner.Select(node->Parent());
        }
        return true;
      case Qt::Key_Plus:
        return node->Expand(), true;
      case Qt::Key_Minus:
        return node->Collapse(), true;
      case Qt::Key_Asterisk:
        return node->Expand(-1), true;
      default:
        return false;
    }
  }

  bool CanEdit(const CellPlace& cell) override {
    bool allowed = true;
    TreeNode* node = NodeOf(cell.Row);
    return node && Guarded([&] { allowed = !Owner.OnEditing || Owner.OnEditing(*node); }) && allowed;
  }
  QString EditedText(const CellPlace& cell) override { return NodeOf(cell.Row) ? NodeOf(cell.Row)->text_ : QString(); }
  QRect EditorArea(const CellPlace& cell) override {
    const TreeNode* node = NodeOf(cell.Row);
    return node ? PlacesOf(*node, CellArea(0, cell.Row)).Text.adjusted(1, 1, -2, -2) : QRect();
  }
  void StoreText(const CellPlace& cell, const QString& text) override {
    TreeNode* node = NodeOf(cell.Row);
    if (!node || text == node->text_) return;
    QString changed = text;
    if (Guarded([&] {
          if (Owner.OnEdited) Owner.OnEdited(*node, changed);
        })) {
      node->SetText(changed);
    }
  }

  void PaintCell(QPainter& painter, const CellPlace& cell, const QRect& area) override {
    const TreeNode& node = *NodeOf(cell.Row);
    const GridColors& colors = Shades();
    const bool selected = &node == Selected;
    const Places places = PlacesOf(node, area);
    painter.fillRect(area, selected ? (hasFocus() ? colors.Selected : colors.Unfocused) : colors.Ground);
    if (node.HasChildren()) {
      const QPointF middle = QRectF(places.Opener).center();
      const double size = places.Opener.width() * 0.2;
      painter.save();
      painter.setRenderHint(QPainter::Antialiasing);
      painter.setPen(QPen(Mixed(colors.Ground, colors.Text, 0.65), 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
      const QPointF across(size, 0), along(0, size);
      if (node.expanded_) {
        painter.drawPolyline(QPolygonF({ middle - across - along * 0.5, middle + along * 0.5, middle + across - along * 0.5 }));
      } else {
        painter.drawPolyline(QPolygonF({ middle - along - across * 0.5, middle + across * 0.5, middle + along - across * 0.5 }));
      }
      painter.restore();
    }
    DrawMark(painter, places.Mark, MarkOf(node));
    if (places.Image.width() > 0) {
      const QImage image = Owner.Images(node.image_);
      const int size = Scaled(16);
      painter.setRenderHint(QPainter::SmoothPixmapTransform);
      painter.drawImage(QRect(places.Image.left() + 1, places.Image.center().y() - size / 2, size, size), image);
    }
    if (selected && EditorOpen()) {
      painter.setPen(colors.Accent);
      painter.drawRect(places.Text.adjusted(0, 0, -1, -1));
    }
    if (Owner.OnDrawNode) {
      PaintItem(
          painter, Owner, [&](Canvas& canvas, const DrawnItem& item) { Owner.OnDrawNode(canvas, node, item.Area, item.Selected); }, { cell.Row, places.Text, selected });
    } else {
      painter.setPen(ScreenColor(Owner.Ink()));
      DrawCellText(painter, places.Text, node.text_, Qt::AlignLeft);
    }
  }

  void resizeEvent(QResizeEvent*) override { ShapeChanged(); }
  void changeEvent(QEvent* event) override {
    GridSurface::changeEvent(event);
    if (event->type() == QEvent::FontChange) ShapeChanged();
  }

 private:
  mutable std::vector<TreeNode*> rows_;  // the nodes that are not folded away
  mutable bool stale_ = true;
  bool queued_ = false;
};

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

TreeNode* TreeNode::Parent() const { return parent_ == &tree_->parts_->Root ? nullptr : parent_; }

int TreeNode::Index() const {
  const auto& siblings = parent_->children_;
  return int(std::find_if(siblings.begin(), siblings.end(), [this](const auto& node) { return node.get() == this; }) - siblings.begin());
}

int TreeNode::Level() const {
  int level = 0;
  for (const TreeNode* node = Parent(); node; node = node->Parent()) ++level;
  return level;
}

bool TreeNode::IsUnder(const TreeNode& other) const {
  for (const TreeNode* node = parent_; node; node = node->parent_) {
    if (node == &other) return true;
  }
  return false;
}

TreeNode* TreeNode::Next() const {
  if (!children_.empty()) return children_.front().get();
  for (const TreeNode* node = this; node->parent_; node = node->parent_) {
    const size_t next = size_t(node->Index()) + 1;
    if (next < node->parent_->children_.size()) return node->parent_->children_[next].get();
  }
  return nullptr;
}

TreeNode* TreeNode::Prior() const {
  const int index = Index();
  if (index == 0) return Parent();
  TreeNode* node = parent_->children_[size_t(index) - 1].get();
  while (!node->children_.empty()) node = node->children_.back().get();
  return node;
}

void TreeNode::Expand(int levels) {
  if (levels == 0) return;
  const bool opened = !std::exchange(expanded_, true) && HasChildren();
  for (const auto& child : children_) {
    if (levels != 1) child->Expand(levels - 1);
  }
  tree_->parts_->Changed();
  if (opened) Guarded([this] {
    if (tree_->OnExpanded) tree_->OnExpanded(*this);
  });
}

void TreeNode::Collapse(bool descendants) {
  const bool closed = std::exchange(expanded_, false) && HasChildren();
  for (const auto& child : children_) {
    if (descendants) child->Collapse(true);
  }
  if (tree_->parts_->Selected && tree_->parts_->Selected->IsUnder(*this)) tree_->Select(this);
  tree_->parts_->Changed();
  if (closed) Guarded([this] {
    if (tree_->OnCollapsed) tree_->OnCollapsed(*this);
  });
}

void TreeNode::Edit() {
  tree_->Select(this);
  const bool before = std::exchange(tree_->parts_->Editing, true);
  tree_->parts_->OpenEditor();
  tree_->parts_->Editing = before;
}

void TreeNode::MoveTo(TreeNode* parent, int index) {
  TreeNode* target = parent ? parent : &tree_->parts_->Root;
  if (target == this || target->IsUnder(*this)) throw Error("Větev nelze přesunout do ní samé.");
  auto& from = parent_->children_;
  std::unique_ptr<TreeNode> self = std::move(from[size_t(Index())]);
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
  TreeNode& node = **to.insert(index < 0 || index > int(to.size()) ? to.end() : to.begin() + index, std::unique_ptr<TreeNode>(new TreeNode));
  node.tree_ = this;
  node.parent_ = &target;
  node.text_ = text;
  parts_->Changed();
  return node;
}

void TTreeView::Delete(TreeNode& node) {
  parts_->DropEditor();
  const bool selected = parts_->Selected && (parts_->Selected == &node || parts_->Selected->IsUnder(node));
  TreeNode* parent = node.parent_;
  const int index = node.Index();
  if (selected) parts_->Selected = nullptr;
  parent->children_.erase(parent->children_.begin() + index);
  parts_->Changed();
  if (!selected) return;
  const auto& left = parent->children_;  // the next one, the one before, or the parent
  Select(left.empty() ? (parent == &parts_->Root ? nullptr : parent) : left[size_t(std::min(index, int(left.size()) - 1))].get());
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
  for (TreeNode* parent = node ? node->Parent() : nullptr; parent; parent = parent->Parent()) {
    if (!parent->expanded_) parent->Expand();
  }
  parts_->FinishEditing();
  parts_->Select(node);
  if (!node) return;
  parts_->ShapeChanged();
  parts_->ShowCell({ -1, parts_->RowOf(node) });
}

TreeNode* TTreeView::NodeAt(const QPoint& point) const { return parts_->NodeOf(parts_->CellAt(parts_->viewport()->mapFromParent(point)).Row); }

bool TTreeView::MarkAt(const QPoint& point) const {
  const TreeNode* node = NodeAt(point);
  return node && parts_->PlacesOf(*node, parts_->CellArea(0, parts_->RowOf(node))).Mark.contains(parts_->viewport()->mapFromParent(point));
}

void TTreeView::ExpandAll() {
  for (const auto& node : Nodes()) node->Expand(-1);
}
void TTreeView::CollapseAll() {
  for (const auto& node : Nodes()) node->Collapse(true);
}

void TTreeView::SetReadOnly(bool readOnly) { parts_->Editing = !readOnly; }
void TTreeView::SetDragging(bool dragging) { parts_->Dragging = dragging; }

void TTreeView::Leaving() { parts_->FinishEditing(); }
