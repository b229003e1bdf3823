// The widget behind a tree: its open nodes as the rows of a surface. For platform/ui only.
#pragma once
#include <QImage>
#include <QKeyEvent>
#include <QPainter>

#include "platform/ui/grid_surface.h"
#include "platform/ui/tree_view.h"
#include "platform/ui/widget_support.h"

// The surface thinks in row numbers, the tree in nodes; NodeOf and RowOf translate between them. A
// row number holds only until the next folding, adding or moving, so whatever has to last is kept
// as a pointer to the node.
struct TreeParts : GridSurface {
  static constexpr int Indent = 18, PictureRoom = 18;  // pixels at 100 %

  TTreeView& Owner;
  // Never shown; it owns the nodes at the top, so that these have a parent_ like all others. Its
  // own parent_ stays null, which ends every walk upwards.
  TreeNode Root;
  // Not owned. Whoever deletes nodes must set it to null first, as Delete and Clear do.
  TreeNode* Selected = nullptr;
  bool Dragging = false;

  // Runs while the tree is itself being constructed: its handlers exist already, since parts_ is
  // its last member, but parts_ is not set yet. Nothing called from here may go through
  // Owner.parts_.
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
    // Set at every change, before the early return, so that Rows is right even while the queued
    // call is still waiting.
    stale_ = true;
    // Only the first change of a batch queues a call: after a thousand Add in a row, ShapeChanged
    // runs once.
    if (std::exchange(queued_, true)) return;
    // With this widget as its context, Qt drops the waiting call if the widget is destroyed
    // before.
    QMetaObject::invokeMethod(
        this,
        [this] {
          // Cleared first, so that a change made during ShapeChanged queues a call of its own.
          queued_ = false;
          ShapeChanged();
        },
        Qt::QueuedConnection);
  }

  // Parents come before their children: an open A with A1 and A2, followed by B, gives the rows A,
  // A1, A2, B; with A folded, A and B. The result is the stored list itself, which the next call
  // after a change refills, so do not hold on to it while changing the tree.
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
  // Gives -1 for null and also for a node under a folded parent, which has no row.
  int RowOf(const TreeNode* node) const {
    const auto found = std::find(Rows().begin(), Rows().end(), node);
    return node && found != Rows().end() ? int(found - Rows().begin()) : -1;
  }

  int Scaled(int pixels) const { return int(std::lround(pixels * ScaleOf(Owner))); }
  // A handler in Marks replaces the whole table below. Mark::None also means that PlacesOf leaves
  // no room for a mark.
  Mark MarkOf(const TreeNode& node) const {
    if (Owner.Marks) return Owner.Marks(node.state_);
    return node.state_ == 1   ? Mark::Empty
           : node.state_ == 2 ? Mark::Ticked
           : node.state_ == 3 ? Mark::Partly
                              : Mark::None;
  }

  struct Places {
    QRect Opener, Mark, Image, Text;
  };
  // Painting, clicks, hints and widths all take their places from here and so agree. At 100 % a
  // node of level 1 starts at 2 + 18 = 20 and its opener fills 18 pixels; without mark and picture
  // its text begins at 38. The opener's room is kept for nodes without children, too, so that
  // siblings line up.
  Places PlacesOf(const TreeNode& node, const QRect& row) const {
    QRect rest = row.adjusted(Scaled(2) + node.Level() * Scaled(Indent), 0, 0, 0);
    // Cuts a piece off the left of what remains. A piece not wanted has the width 0 and contains
    // no point, so the click tests need not ask whether it is there.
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
  // At least the visible width, so that a short tree still fills the widget. Only the left edge of
  // the text matters here, hence a row rectangle without width.
  int ColumnWidth(int) const override {
    int width = viewport()->width();
    for (const TreeNode* node : Rows())
      width = std::max(width, PlacesOf(*node, QRect(0, 0, 0, 10)).Text.left() +
                                  fontMetrics().horizontalAdvance(node->text_) + Scaled(12));
    return width;
  }
  // Multiplied before the division, as these are whole numbers: a font 16 high gives 112 / 5 = 22.
  // All rows are equally high, on which RowTop and RowAtHeight rely.
  int RowHeight() const { return fontMetrics().height() * 7 / 5; }
  int RowTop(int row) const override { return row * RowHeight(); }
  // May give a row beyond the last one, for which NodeOf then returns null.
  int RowAtHeight(int y) const override { return std::max(0, y) / RowHeight(); }
  CellPlace Current() const override { return { 0, RowOf(Selected) }; }

  bool GoTo(const CellPlace& cell) override {
    Select(NodeOf(cell.Row));
    return true;
  }

  // Does not unfold, scroll or end an edit; TTreeView::Select does that and then comes here.
  // Selected is set before OnSelect, so the handler already finds the new node, and choosing the
  // same node again calls nothing.
  void Select(TreeNode* node) {
    if (node == Selected) return;
    Selected = node;
    viewport()->update();
    Guarded(Owner.OnSelect, node);
  }

  // The opener comes first and reports no click, then the mark if somebody listens to it. All
  // else, also the empty opener place of a node without children, counts as a click on the node.
  void ClickedCell(const CellPlace& cell, Qt::KeyboardModifiers) override {
    TreeNode* node = NodeOf(cell.Row);
    if (!node) return;
    const Places places = PlacesOf(*node, CellArea(0, cell.Row));
    if (places.Opener.contains(Pressed()) && node->HasChildren())
      return node->expanded_ ? node->Collapse() : node->Expand();
    if (places.Mark.contains(Pressed()) && Owner.OnMarkClick) return void(Guarded([&] { Owner.OnMarkClick(*node); }));
    Fire(Owner.OnClick, &Owner);
  }

  void DoubleClickedCell(const CellPlace& cell) override {
    TreeNode* node = NodeOf(cell.Row);
    const Places places = PlacesOf(*node, CellArea(0, cell.Row));
    // On opener and mark the second press is simply one more click, so that quick clicking toggles
    // each time.
    if (places.Opener.contains(Pressed()) || places.Mark.contains(Pressed())) return ClickedCell(cell, {});
    if (node->HasChildren()) node->expanded_ ? node->Collapse() : node->Expand();
    Fire(Owner.OnDblClick, &Owner);
  }

  void SizeColumn(int, int) override {}
  bool CanDragRow(int) override { return Dragging; }
  // A null node tells the handler that the place is below the last row. Without OnDragOver nothing
  // can be dropped.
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
    // A hint appears only for a text that is cut off: one that begins at 56 and is 200 wide needs
    // 256 pixels and gets a hint when 240 are visible.
    return !node || VisibleArea(0, cell.Row).width() >= PlacesOf(*node, CellArea(0, cell.Row)).Text.left() +
                                                            fontMetrics().horizontalAdvance(node->text_)
               ? QString()
               : node->text_;
  }
  QString SoughtText(int row) override { return NodeOf(row) ? NodeOf(row)->text_ : QString(); }

  bool PressedKey(QKeyEvent* event) override {
    TreeNode* node = Selected;
    // Keys of the number pad carry a modifier of their own, which must not count, or its plus,
    // minus and asterisk would do nothing. With Shift, Ctrl or Alt the key is left to others.
    if (!node || event->modifiers() & ~Qt::KeypadModifier) return false;
    switch (event->key()) {
      // The first press opens, the next goes to the first child. A node without children swallows
      // the key.
      case Qt::Key_Right:
        if (node->HasChildren() && !node->expanded_) {
          node->Expand();
        } else if (node->HasChildren()) {
          Owner.Select(node->children_.front().get());
        }
        return true;
      // The reverse of Right: fold first, then go to the parent. At the top Parent is null and the
      // selection stays.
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
  // The handler gets a copy that it may alter; the node takes it over only if Guarded reports
  // success, otherwise the old text stays.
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
      // A fifth of the opener's width, 3.6 of 18 pixels: the open sign runs from 3.6 left over the
      // middle to 3.6 right and points down, the closed one is the same turned to the right.
      const double size = places.Opener.width() * 0.2;
      painter.save();
      painter.setRenderHint(QPainter::Antialiasing);
      painter.setPen(QPen(Mixed(colors.Ground, colors.Text, 0.65), 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
      const QPointF across(size, 0), along(0, size);
      if (node.expanded_) {
        painter.drawPolyline(
            QPolygonF({ middle - across - along * 0.5, middle + along * 0.5, middle + across - along * 0.5 }));
      } else {
        painter.drawPolyline(
            QPolygonF({ middle - along - across * 0.5, middle + across * 0.5, middle + along - across * 0.5 }));
      }
      painter.restore();
    }
    DrawMark(painter, places.Mark, MarkOf(node));
    if (places.Image.width() > 0) {
      const QImage image = Owner.Images(node.image_);
      const int size = Scaled(16);
      painter.setRenderHint(QPainter::SmoothPixmapTransform);
      // A picture of 16 in a room of 18 leaves one pixel on either side.
      painter.drawImage(QRect(places.Image.left() + 1, places.Image.center().y() - size / 2, size, size), image);
    }
    // EditorArea lies inside this frame, so the frame stays visible round the open editor.
    if (selected && EditorOpen()) {
      painter.setPen(colors.Accent);
      painter.drawRect(places.Text.adjusted(0, 0, -1, -1));
    }
    // The handler replaces the text only; ground, opener, mark and picture are already painted.
    if (Owner.OnDrawNode) {
      PaintItem(
          painter, Owner,
          [&](Canvas& canvas, const DrawnItem& item) { Owner.OnDrawNode(canvas, node, item.Area, item.Selected); },
          { cell.Row, places.Text, selected });
    } else {
      painter.setPen(ScreenColor(Owner.Ink()));
      DrawCellText(painter, places.Text, node.text_, Qt::AlignLeft);
    }
  }

  // ColumnWidth depends on the visible width.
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
