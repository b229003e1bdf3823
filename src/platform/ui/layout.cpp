/*
 * Turns a tree of Items into Qt widgets and layouts for one form, and sets single controls beside
 * others afterwards. TForm::Body starts a LayoutMaker, whose MakeForm splits the top items into
 * tool bars, content, closing buttons and status bar. From there the Fill and Make methods call
 * each other down the tree: MakeNested for items that become a layout, MakeWidget for single
 * widgets. On the way, labels_ carries the labels that name the next fields, and a Place the
 * parent component and the label columns to align with. PlaceAfter and PlaceInsteadOf search a
 * finished layout, so their neighbour must already stand in one.
 */
#include "platform/ui/layout.h"

#include <QMenuBar>
#include <QToolButton>

#include "platform/ui/form_widget.h"
#include "platform/ui/layout_parts.h"

// Number becomes the index of the first right button, counted after the spring: with two buttons
// on the left and one on the right it is 3, and Inside holds four items. MakeClosing reads from
// there on, so it gives the left ones no role.
Item Buttons(Items left, Items right) {
  left.push_back(Spring);
  const int firstRight = int(left.size());
  left.insert(left.end(), right.begin(), right.end());
  return { Item::ButtonsKind, firstRight, std::move(left) };
}

class LayoutMaker {  // declared in the header
 public:
  explicit LayoutMaker(TForm& form) : form_(form), widget_(WidgetOf(form)) {}
  void MakeForm(const Items& items);

 private:
  // Whoever passes a Place on unchanged shares its Columns, and the labels line up. A Place made
  // from a parent alone gets new Columns and aligns by itself.
  struct Place {
    TComponent* Parent;  // the named container
    std::shared_ptr<PageColumns> Columns = std::make_shared<PageColumns>();
  };

  void FillColumn(QBoxLayout& column, const Items& items, const Place& place);
  // With inLine, as in the cell of a line or grid, a field and its pickers get no closer layout of
  // their own, buttons are not made equally wide, and a nested row that begins with a label gets a
  // gap before it.
  void FillRow(QBoxLayout& row, const Items& items, const Place& place, bool inLine = false);
  void FillBox(TControl& box, const Items& items, const Place& place);
  void FillPages(TPageControl& pages, const Items& items, const Place& place);
  QLayout* MakeLines(const Items& lines, const Place& place);
  QLayout* MakeGrid(int columns, const Items& items, const Place& place);
  QLayout* MakeNested(const Item& item, const Place& place);  // null for a single widget
  QWidget* MakeWidget(const Item& item, const Place& place);
  QLayout* MakeCoded(const Items& items, const Place& place);
  void MakeClosing(const Item& buttons);
  void Name(const Item& item, QWidget& widget);
  void JoinLabels(QWidget* label, int column, const Place& place);
  void SetBuddy(const Item& label, QWidget* labelWidget, const Item& field);

  static bool IsLabel(const Item& item) {
    return item.What == Item::Text || (item.What == Item::Control && dynamic_cast<TLabel*>(item.Member));
  }
  static bool Grows(const Item& item, Qt::Orientation along);

  TForm& form_;
  FormWidget& widget_;
  FieldLabels labels_;  // those that stand before the place being filled
};

template <class Type>
static Type* As(const Item& item) {
  // Member is looked at for these two kinds alone. For the others the answer is null, so callers
  // may ask this of a spring or a row, too.
  return item.What == Item::Control || item.What == Item::BoxKind ? dynamic_cast<Type*>(item.Member) : nullptr;
}

// Fill counts along the direction in which the items around stand: Fill in a Row is about width.
bool LayoutMaker::Grows(const Item& item, Qt::Orientation along) {
  const bool across = item.What == Item::RowKind;
  // The item's own Grows flag is not read here; FillColumn and FillRow test it themselves.
  switch (item.What) {
    case Item::SpringKind:
      return true;
    case Item::ButtonsKind:
    case Item::FlowKind:
    case Item::LegendKind:
      return along == Qt::Horizontal;
    case Item::Control:
      return item.Member->Widget()->sizePolicy().expandingDirections() & along;
    case Item::Text:
    case Item::GapKind:
    case Item::FreeKind:
      return false;
    case Item::BoxKind:
      // A box takes width in any case. Pages and scroll boxes also take height, whatever they
      // hold; another box does so if something inside grows.
      if (along == Qt::Horizontal || As<TPageControl>(item) || As<TScrollBox>(item)) return true;
      break;
    default:
      if (along == Qt::Horizontal && !across) return true;
  }
  // A Fill inside counts along the container's own direction: in a row it is about width and does
  // not make the row taller. What an inner item takes by its own nature counts both ways. A spring
  // inside spreads the items but does not make the container grow.
  return std::any_of(item.Inside.begin(), item.Inside.end(), [=](const Item& inner) {
    const bool here = across == (along == Qt::Horizontal);
    return (here && inner.Grows) || (inner.What != Item::SpringKind && Grows(inner, along));
  });
}

// Once an item is marked or a spring stands among them, those that would grow by their own nature
// get stretch 0. Of two expanding lists side by side both get kGrow, but with Fill on the second,
// the second alone.
static bool AnyFill(const Items& items) {
  return std::any_of(items.begin(), items.end(),
                     [](const Item& item) { return item.Grows || item.What == Item::SpringKind; });
}

void LayoutMaker::SetBuddy(const Item& label, QWidget* labelWidget, const Item& field) {
  // In a coded group the first item, the code, takes the focus.
  if (field.What == Item::CodedKind) return SetBuddy(label, labelWidget, field.Inside.front());
  if (field.What != Item::Control && field.What != Item::BoxKind) return;
  TControl& control = *field.Member;
  if (dynamic_cast<TLabel*>(&control) || dynamic_cast<TButton*>(&control) ||
      control.Widget()->focusPolicy() == Qt::NoFocus)
    return;
  if (auto* named = dynamic_cast<TLabel*>(label.Member)) {
    // A focus control that the form has set itself is kept.
    if (!named->FocusControl()) named->SetFocusControl(control);
  } else if (auto* text = qobject_cast<QLabel*>(labelWidget)) {
    // MakeWidget has left out the '&', since a QLabel without a buddy would show it as a plain
    // character. With a buddy it marks the shortcut, so the full caption comes back.
    text->setText(label.Caption);
    text->setBuddy(control.Widget());
  }
}

// The first label after a reset goes to Line, each later one replaces Near, and a field gets a
// copy of both as they are at that moment. In one row of "Address", "Street", field, "Town",
// field, the first field has Address and Street, the second Address and Town. So a label has to be
// made before its field.
void LayoutMaker::Name(const Item& item, QWidget& widget) {
  if (!IsLabel(item)) return void(widget.setProperty(kFieldLabels, QVariant::fromValue(labels_)));
  if (dynamic_cast<TDBText*>(item.Member)) return;
  (labels_.Line ? labels_.Near : labels_.Line) = static_cast<QLabel*>(&widget);
}

QWidget* LayoutMaker::MakeWidget(const Item& item, const Place& place) {
  switch (item.What) {
    case Item::Text: {
      auto* text = new LabelWidget;
      text->setTextFormat(Qt::PlainText);
      text->setText(QString(item.Caption).remove('&'));
      Name(item, *text);
      return text;
    }
    case Item::LegendKind: {
      auto* legend = new LegendWidget;
      // What stands in a legend or a free area comes here without passing MakeNested, so it must
      // be a single widget. A row or column would fall through to the default case, which reads
      // Member.
      for (const Item& inner : item.Inside) MakeWidget(inner, place)->setParent(legend);
      return legend;
    }
    case Item::GapKind:
      return new GapWidget(item.Number);
    case Item::FreeKind: {
      auto* area = new FreeArea;
      for (const Item& inner : item.Inside) {
        QWidget* child = MakeWidget(inner, place);
        child->setParent(area);
        child->adjustSize();
      }
      return area;
    }
    case Item::BoxKind:
      FillBox(*item.Member, item.Inside, place);
      [[fallthrough]];
    default:
      break;
  }
  TControl& control = *item.Member;
  // Qt would take a widget out of its first layout when it is added to a second, and leave a hole
  // there. The exception shows the mistake as soon as the form is built.
  if (control.placed_)
    throw std::logic_error(
        qPrintable("The component " + control.Name + " stands twice in the layout of " + form_.Name));
  control.Parent = place.Parent;
  control.placed_ = true;
  // A child that was hidden explicitly stays hidden when Qt shows the window with all its
  // children.
  if (!control.visible_) control.widget_->hide();
  Name(item, *control.widget_);
  return control.widget_;
}

// The items count by position: the code, what stands beside it, and perhaps a picker. The first
// two must be there and have a Member, as they are read without a check.
QLayout* LayoutMaker::MakeCoded(const Items& items, const Place& place) {
  TControl* picker = items.size() > 2 ? items[2].Member : nullptr;
  auto* row = new CodedLayout(*items[1].Member->Widget(), picker ? picker->Widget() : nullptr);
  widget_.Keep(*row, {}, Space.Tight + 2);
  if (auto* code = dynamic_cast<EditWidget*>(items[0].Member->Widget())) code->HoldCode();
  // Caption and hint are read at this moment, so a form that wants its own must set them before
  // Body. Without a caption the picker shows a symbol and is left out of the tab order.
  if (auto* button = dynamic_cast<TButton*>(picker); button && button->Caption().isEmpty()) {
    button->SetSymbol(Symbol::Pick);
    button->SetTabStop(false);
    button->SetWidth(Space.Field);
  }
  if (picker && picker->Hint.isEmpty()) picker->SetHint("Výběr z číselníku (Alt+↓)");
  FillRow(*row, items, place, true);
  return row;
}

// Gives Escape and Enter their buttons among those on the right. With "Save" and "&Návrat", the
// second cancels and the first becomes the default. The captions are compared here once, so they
// must be set before.
void LayoutMaker::MakeClosing(const Item& buttons) {
  std::vector<TButton*> right;
  for (size_t at = size_t(buttons.Number); at < buttons.Inside.size(); ++at) {
    if (auto* button = As<TButton>(buttons.Inside[at])) right.push_back(button);
  }
  if (right.empty()) return;
  for (TButton* button : right) {
    const QString caption = button->Caption().remove('&').trimmed();
    if (caption == "Návrat" || caption == "Zmiz") button->SetCancel(true);
  }
  // If no caption fits and no button was made Cancel before, the last one takes that part.
  if (std::ranges::none_of(right, &TButton::Cancel)) right.back()->SetCancel(true);
  // A window whose first right button cancels, such as one with a single button, gets no default
  // here and does not set AsksAtEscape.
  if (right.front()->Cancel()) return;
  right.front()->SetDefault(true);
  form_.AsksAtEscape = true;
}

QLayout* LayoutMaker::MakeNested(const Item& item, const Place& place) {
  switch (item.What) {
    case Item::ButtonsKind:
      MakeClosing(item);
      [[fallthrough]];
    case Item::FlowKind: {
      auto* row = new FlowLayout(item.What == Item::ButtonsKind);
      widget_.Keep(*row, {}, Space.Gap);
      FillRow(*row, item.Inside, place);
      return row;
    }
    case Item::CodedKind:
      return MakeCoded(item.Inside, place);
    case Item::RowKind: {
      auto* row = new QHBoxLayout;
      widget_.Keep(*row, {}, Space.Gap);
      FillRow(*row, item.Inside, place);
      return row;
    }
    case Item::ColumnKind: {
      auto* column = new QVBoxLayout;
      widget_.Keep(*column, {}, Space.Line);
      FillColumn(*column, item.Inside, place);
      return column;
    }
    case Item::LinesKind:
      return MakeLines(item.Inside, place);
    case Item::GridKind:
      return MakeGrid(item.Number, item.Inside, place);
    default:
      return nullptr;
  }
}

void LayoutMaker::FillColumn(QBoxLayout& column, const Items& items, const Place& place) {
  const bool fill = AnyFill(items);
  const bool onlyButtons = std::all_of(items.begin(), items.end(), [](const Item& item) {
    return As<TButton>(item) || item.What == Item::SpringKind || item.What == Item::GapKind;
  });
  const Item* before = nullptr;
  QWidget* beforeWidget = nullptr;
  const FieldLabels around = labels_;
  for (const Item& item : items) {
    // A label names just the item that follows it. After label, field, field, the second field
    // finds a field before it, and labels_ goes back to what surrounds the column. A second label
    // in a row also starts afresh.
    if (!before || !IsLabel(*before) || IsLabel(item)) labels_ = around;
    const int stretch = item.Grows || (!fill && Grows(item, Qt::Vertical)) ? kGrow : 0;
    if (item.What == Item::SpringKind) {
      column.addStretch(kGrow);
      continue;
    }
    if (QLayout* nested = MakeNested(item, place)) {
      column.addLayout(nested, stretch);
      // What follows a nested layout must not be joined to a label before it.
      before = nullptr;
      continue;
    }
    QWidget* widget = MakeWidget(item, place);
    const bool tall =
        widget->sizePolicy().expandingDirections() & Qt::Vertical || item.What == Item::BoxKind || item.Grows;
    // In a column of nothing but buttons each takes the full width, so they come out equally wide.
    if (tall || onlyButtons || IsLabel(item)) {
      column.addWidget(widget, stretch);
    } else {  // a single field or button keeps its own width
      auto* row = new QHBoxLayout;
      row->addWidget(widget, kGrow);
      row->addStretch(kRest);
      // Buttons and check boxes get no share of the spare width; it all goes to the stretch behind
      // them. Index 0 is the widget just added.
      if (As<TButton>(item) || As<TCheckBox>(item) || As<TSpeedButton>(item)) row->setStretch(0, 0);
      column.addLayout(row, stretch);
    }
    if (before && IsLabel(*before)) SetBuddy(*before, beforeWidget, item);
    before = &item;
    beforeWidget = widget;
  }
  // If nothing in the column grows, the spare height gathers here instead of spreading between the
  // items.
  column.addStretch(kRest);
  labels_ = around;
}

void LayoutMaker::FillRow(QBoxLayout& row, const Items& items, const Place& place, bool inLine) {
  const bool fill = AnyFill(items);
  const bool tall = std::any_of(items.begin(), items.end(), [](const Item& item) {
    return item.What != Item::SpringKind && Grows(item, Qt::Vertical);
  });
  std::shared_ptr<Even<QPushButton>::Group> buttons;  // equally wide; those of a flow keep their own widths
  if (!dynamic_cast<FlowLayout*>(&row)) buttons = std::make_shared<Even<QPushButton>::Group>();
  const Item* before = nullptr;
  QWidget* beforeWidget = nullptr;
  QBoxLayout* into = &row;
  for (size_t at = 0; at < items.size(); ++at) {
    const Item& item = items[at];
    const int stretch = item.Grows || (!fill && Grows(item, Qt::Horizontal)) ? kGrow : 0;
    if (item.What == Item::SpringKind) {
      row.addStretch(kGrow);
      // Buttons on the two sides of a spring do not share a width.
      buttons = std::make_shared<Even<QPushButton>::Group>();
      into = &row;
      continue;
    }
    // New Columns for each item: lines inside a row stand side by side with others, so their
    // labels must not be widened by those of the page.
    const Place own{ place.Parent };
    if (inLine && at > 0 && item.What == Item::RowKind && !item.Inside.empty() && IsLabel(item.Inside.front()))
      row.addWidget(new GapWidget(0));
    if (QLayout* nested = MakeNested(item, own)) {
      row.addLayout(nested, stretch);
      if (before && IsLabel(*before)) SetBuddy(*before, beforeWidget, item);
      before = nullptr;
      into = &row;
      continue;
    }
    QWidget* widget = MakeWidget(item, own);
    const bool entry =
        item.What == Item::Control && !IsLabel(item) && widget->focusPolicy() != Qt::NoFocus && !As<TButton>(item);
    const bool picker = As<TSpeedButton>(item) != nullptr;
    // A field and its pickers stand close.
    if (!inLine && entry && at + 1 < items.size() && As<TSpeedButton>(items[at + 1])) {
      // This layout stays in use for all the pickers that follow directly; the next item of
      // another kind goes back to the row.
      into = new QHBoxLayout;
      widget_.Keep(*into, {}, Space.Tight);
      row.addLayout(into, stretch);
    } else if (!picker) {
      into = &row;
    }
    // Beside a tall neighbour, a label or a widget of fixed height would otherwise be centred. It
    // belongs at the top, next to the first line.
    const bool low = tall && (IsLabel(item) || !(widget->sizePolicy().verticalPolicy() & QSizePolicy::GrowFlag));
    into->addWidget(widget, stretch, low ? Qt::AlignTop : Qt::Alignment());
    if (auto* button = dynamic_cast<ButtonWidget*>(widget); button && buttons && !inLine) button->Join(buttons);
    if (before && IsLabel(*before)) SetBuddy(*before, beforeWidget, item);
    before = &item;
    beforeWidget = widget;
  }
  row.addStretch(kRest);
}

void LayoutMaker::JoinLabels(QWidget* label, int column, const Place& place) {
  // Label columns 0 and 2 use the shared groups 0 and 1; labels further right keep their own
  // widths. The cast is unchecked, so the widget of each label must be a LabelWidget.
  if (column <= 2) static_cast<LabelWidget*>(label)->Join(place.Columns->Labels[column / 2]);
}

QLayout* LayoutMaker::MakeLines(const Items& lines, const Place& place) {
  auto* grid = new LinesLayout;
  widget_.KeepGrid(*grid, Space.Gap, Space.Line);
  int columns = 2;
  for (const Item& line : lines) {
    int labels = 0;
    for (const Item& item : line.Inside) labels += IsLabel(item);
    if (!line.Inside.empty() && !IsLabel(line.Inside.front())) ++labels;  // the first label's place stays empty
    // Each label and the cell behind it take two columns. Label, field, label, field makes 4, and
    // so does field, label, field, whose first label place is counted though empty.
    columns = std::max(columns, 2 * labels);
  }
  if (columns == 4) grid->Share(place.Columns);
  for (int row = 0; row < int(lines.size()); ++row) {
    const Items& items = lines[row].Inside;
    size_t at = 0;
    int column = 0;
    while (at < items.size()) {
      const Item* label = IsLabel(items[at]) ? &items[at++] : nullptr;
      // Each cell starts without labels, so that the label of the cell before does not name its
      // fields.
      labels_ = {};
      QWidget* labelWidget = label ? MakeWidget(*label, place) : nullptr;
      if (labelWidget) {
        JoinLabels(labelWidget, column, place);
        grid->addWidget(labelWidget, row, column);
      }
      size_t end = at;
      while (end < items.size() && !IsLabel(items[end])) ++end;
      // All items up to the next label form one cell. After two labels in succession it is empty,
      // but the column still moves on by two, as it was counted above.
      const Items cell(items.begin() + at, items.begin() + end);
      if (!cell.empty()) {
        auto* box = new QHBoxLayout;
        const int offNextColumn = end < items.size() ? Space.Margin : 0;
        widget_.Keep(*box, { 0, 0, offNextColumn, 0 }, Space.Tight + 2);
        FillRow(*box, cell, place, true);
        if (label) SetBuddy(*label, labelWidget, cell.front());
        // The last cell of a line reaches to the right edge of the grid. In a grid of 4 columns, a
        // line with one label has column 0 here and its cell spans 3; a cell in the second pair
        // spans 1.
        grid->addLayout(box, row, column + 1, 1, end == items.size() ? columns - column - 1 : 1);
        if (labelWidget && Grows(lines[row], Qt::Vertical)) grid->setAlignment(labelWidget, Qt::AlignTop);
      }
      at = end;
      column += 2;
    }
    if (Grows(lines[row], Qt::Vertical)) grid->setRowStretch(row, kGrow);
  }
  // The column behind the last one holds nothing but takes spare width, which keeps the others to
  // the left.
  grid->setColumnStretch(columns, kRest);
  return grid;
}

QLayout* LayoutMaker::MakeGrid(int columns, const Items& items, const Place& place) {
  auto* grid = new QGridLayout;
  widget_.KeepGrid(*grid, Space.Gap, Space.Line);
  QWidget* beforeWidget = nullptr;
  for (int at = 0; at < int(items.size()); ++at) {
    const Item& item = items[at];
    // Places are filled row by row: with 3 columns, item 5 stands in row 1, column 2. So columns
    // must not be 0, and an empty place needs an item of its own, such as an empty row.
    const int row = at / columns, column = at % columns;
    if (IsLabel(item)) {
      labels_ = {};
      beforeWidget = MakeWidget(item, place);
      if (column == 0) JoinLabels(beforeWidget, column, place);
      grid->addWidget(beforeWidget, row, column);
      continue;
    }
    auto* box = new QHBoxLayout;
    widget_.Keep(*box, {}, Space.Tight + 2);
    const bool rowKind = item.What == Item::RowKind;
    // A row is unpacked into the cell, so its items are filled by the inLine rules and not once
    // more as a nested row.
    FillRow(*box, rowKind ? item.Inside : Items{ item }, place, true);
    // An empty row has no front item that could become the buddy.
    if (at > 0 && IsLabel(items[at - 1]) && !(rowKind && item.Inside.empty()))
      SetBuddy(items[at - 1], beforeWidget, rowKind ? item.Inside.front() : item);
    grid->addLayout(box, row, column);
    if (at > 0 && IsLabel(items[at - 1]) && Grows(item, Qt::Vertical)) grid->setAlignment(beforeWidget, Qt::AlignTop);
    if (Grows(item, Qt::Horizontal)) grid->setColumnStretch(column, kGrow);
    if (Grows(item, Qt::Vertical)) grid->setRowStretch(row, kGrow);
  }
  grid->setColumnStretch(columns, kRest);
  return grid;
}

void LayoutMaker::FillPages(TPageControl& pages, const Items& items, const Place&) {
  for (const Item& item : items) {
    auto* page = As<TTabSheet>(item);
    // Pages do not pass MakeWidget, so their kind is checked here, and Parent and placed_ are set
    // below.
    if (!page) throw std::logic_error(qPrintable("Only pages stand in " + pages.Name));
    labels_ = {};
    // The Place has new Columns: labels line up within a page, not from one page to another.
    FillBox(*page, item.Inside, { page });
    page->Parent = &pages;
    page->placed_ = true;
    pages.AddPage(*page);
  }
}

void LayoutMaker::FillBox(TControl& box, const Items& items, const Place& place) {
  if (auto* pages = dynamic_cast<TPageControl*>(&box)) return FillPages(*pages, items, place);
  QWidget* inside = box.Inside();
  // A scroll box aligns its labels by itself, while those in other boxes line up with the labels
  // around the box.
  const Place here = dynamic_cast<TScrollBox*>(&box) ? Place{ &box } : Place{ &box, place.Columns };
  if (dynamic_cast<TToolBar*>(&box)) {
    const bool inner = place.Parent != &form_,
               holdsBoxes = std::ranges::any_of(items, [](const Item&item) { return item.What == Item::BoxKind; });
    auto* row = new FlowLayout(!holdsBoxes);
    inside->setLayout(row);
    widget_.Keep(*row, inner ? QMargins() : QMargins(Space.BoxMargin, 3, Space.BoxMargin, 3), Space.Tight);
    FillRow(*row, items, here);
    // This comes after FillRow, when the buttons have become children of the bar. Without a focus
    // policy, a click on one leaves the focus in the field where the user is typing.
    for (QToolButton* button : inside->findChildren<QToolButton*>()) {
      button->setAutoRaise(true);
      button->setFocusPolicy(Qt::NoFocus);
    }
    for (QObject* part : inside->children()) {
      auto* gap = dynamic_cast<GapWidget*>(part);
      if (!gap) continue;
      gap->Line = true;
      gap->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    }
    return;
  }
  auto* column = new QVBoxLayout(inside);
  // The margins stay at zero for a box that is not set off from its surroundings, such as a panel
  // in clBtnFace; its content then lines up with what is outside.
  QMargins margins;
  if (dynamic_cast<TGroupBox*>(&box))
    margins = { Space.BoxMargin + 2, Space.BoxMargin, Space.BoxMargin + 2, Space.BoxMargin + 2 };
  if (dynamic_cast<TTabSheet*>(&box)) margins = { Space.Margin, Space.Margin, Space.Margin, Space.Margin };
  if (dynamic_cast<TPanel*>(&box) && box.Ground() != clBtnFace)
    margins = { Space.BoxMargin, Space.BoxMargin, Space.BoxMargin, Space.BoxMargin };
  widget_.Keep(*column, margins, Space.Line);
  FillColumn(*column, items, here);
}

// The row of closing buttons, also inside a panel that shows and hides it.
static bool Closes(const Item& item) {
  // An empty row passes this test, too.
  if (item.What == Item::RowKind)
    return std::ranges::all_of(item.Inside,
                               [](const Item& inner) { return As<TButton>(inner) || inner.What == Item::SpringKind; });
  return item.What == Item::ButtonsKind || (As<TPanel>(item) && item.Inside.size() == 1 && Closes(item.Inside[0]));
}

// Tool bars above and a status bar below reach from edge to edge; the rest keeps the window's margin. They and the
// closing buttons stay where they are when the content scrolls.
void LayoutMaker::MakeForm(const Items& items) {
  auto* outer = new WindowLayout(&widget_);
  outer->setContentsMargins(0, 0, 0, 0);
  outer->setSpacing(0);
  for (TComponent* component : form_.Components) {
    if (auto* menu = dynamic_cast<MainMenu*>(component)) outer->setMenuBar(menu->Bar());
  }
  const Place place{ &form_ };
  // Three ends move towards each other. With tool bar, lines, buttons, status bar, first goes to
  // 1, end to 3 and closing to 2: the lines scroll and the buttons stay. At least one item is left
  // as content, so a window with nothing but a row of buttons has it there.
  auto first = items.begin(), end = items.end();
  while (first < end && As<TToolBar>(*first)) outer->addWidget(MakeWidget(*first++, place));
  const Item* status = end > first && As<TStatusBar>(end[-1]) ? &*--end : nullptr;
  auto closing = end;
  while (closing - first > 1 && Closes(closing[-1])) --closing;

  auto* body = new QVBoxLayout;
  outer->addLayout(body, kGrow);
  widget_.Keep(*body, { Space.Margin, Space.Margin, Space.Margin, Space.Margin }, Space.Gap);
  widget_.Content = new ContentArea;
  body->addWidget(widget_.Content, kGrow);
  auto* content = new QVBoxLayout(widget_.Content->widget());
  content->setSizeConstraint(QLayout::SetNoConstraint);
  widget_.Keep(*content, {}, Space.Gap);
  FillColumn(*content, Items(first, closing), place);
  FillColumn(*body, Items(closing, end), place);
  if (status) outer->addWidget(MakeWidget(*status, place));
}

void TForm::Body(Items items, int width, int height) {
  // The font comes before the layout and the polishing before NaturalSize, because size hints
  // depend on font and style.
  widget_->setFont(ScreenFont({}, scale_));
  LayoutMaker(*this).MakeForm(items);
  widget_->ensurePolished();
  asked_ = { width, height };
  WidgetOf(*this).Resize(NaturalSize());
  // Built runs last, when the layout and the size are there and Building is back at outer_.
  Building = outer_;
  Built();
}

// Searches the layout and those nested in it, depth first, and gives the box layout that holds the
// widget directly, with its index. A widget that stands directly in a grid, as the label of a line
// does, is not found, and PutInto throws.
static std::pair<QBoxLayout*, int> Find(QLayout* in, QWidget* widget) {
  if (!in) return {};
  auto* box = qobject_cast<QBoxLayout*>(in);
  for (int i = 0; i < in->count(); ++i) {
    QLayoutItem* item = in->itemAt(i);
    if (item->widget() == widget && box) return { box, i };
    if (item->layout()) {
      if (const auto found = Find(item->layout(), widget); found.first) return found;
    }
  }
  return {};
}

static void PutInto(TControl& control, TControl& neighbour, int behind) {
  QWidget* beside = neighbour.Widget();
  const auto [layout, index] = Find(beside->parentWidget() ? beside->parentWidget()->layout() : nullptr, beside);
  if (!layout) throw std::logic_error(qPrintable(neighbour.Name + " does not stand in a layout"));
  // The new control goes into the innermost box with its neighbour's stretch. FillColumn gives a
  // single field a row of its own, so a control placed after it stands to its right, not beneath
  // it.
  layout->insertWidget(index + behind, control.Widget(), layout->stretch(index));
  // Qt needs both widgets in the same window for this, so the control has to be inserted first.
  QWidget::setTabOrder(beside, control.Widget());
}

void TControl::PlaceAfter(TControl& neighbour) {
  PutInto(*this, neighbour, 1);
  Parent = neighbour.Parent;
  placed_ = true;
  // Qt hides a widget that gets a new parent, so the control's own state is applied again.
  SetVisible(visible_);
}

void TControl::PlaceInsteadOf(TControl& old) {
  // The old control stays in the layout, hidden and without taking room, so it can still serve as
  // a neighbour. The new one follows its own visibility, not that of the old.
  PlaceAfter(old);
  old.SetVisible(false);
}
