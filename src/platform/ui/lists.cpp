/*
 * Puts Qt widgets behind the list box, the tick list, the combo box and the radio group. A
 * control's constructor attaches its widget, and small static functions cast control.Widget() back
 * to that type, so they may be used only after Attach. The list box and the combo box share one
 * item painter, which refers to the control's own draw handler. User input comes in through Qt
 * signals and overridden key events and is passed on to the window's handlers. The radio group
 * listens to toggling instead, so there a choice made by code is reported as well.
 */
#include <QButtonGroup>
#include <QComboBox>
#include <QCoreApplication>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QPointer>
#include <QRadioButton>
#include <QScrollBar>
#include <QStylePainter>
#include <QStyledItemDelegate>

#include "platform/ui/screen.h"
#include "platform/ui/widgets.h"

namespace {
// Paints the items of a list: by the window's own handler, with tab stops, or as usual.
class ItemPainter : public QStyledItemDelegate {
 public:
  // Control and handler are kept as references. A handler that the window assigns after
  // construction is therefore used at the next painting, and the control has to outlive its
  // painter.
  ItemPainter(QObject* parent, const TControl& control, const DrawEvent& handler)
      : QStyledItemDelegate(parent), control_(control), handler_(handler) {}
  // Both are in pixels. Height 0 means a height taken from the font, TabWidth 0 means that tabs
  // are not treated as columns.
  int Height = 0, TabWidth = 0;

  // The window's handler comes first and then paints the item alone. Text without a tab, or a list
  // without a tab width, goes to Qt's own painting.
  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    const bool selected = option.state & QStyle::State_Selected;
    if (handler_) {
      PaintItem(*painter, control_, handler_,
                { index.row(), option.rect, selected, bool(option.state & QStyle::State_Enabled) });
      return;
    }
    if (!TabWidth || !index.data().toString().contains('\t')) return QStyledItemDelegate::paint(painter, option, index);
    painter->save();
    if (selected) painter->fillRect(option.rect, option.palette.highlight());
    painter->setPen(option.palette.color(selected ? QPalette::HighlightedText : QPalette::Text));
    int column = 0;
    for (const QString& part : index.data().toString().split('\t')) {
      // Column n starts at 4 + n * TabWidth: with a TabWidth of 80 the parts begin at 4, 84 and
      // 164. The right edge stays that of the item, so a part longer than its column runs on into
      // the next one.
      painter->drawText(option.rect.adjusted(4 + column++ * TabWidth, 0, 0, 0), Qt::AlignVCenter | Qt::TextSingleLine,
                        part);
    }
    painter->restore();
  }

  // Only the last part is measured, since the ones before it take a fixed width. "a\tb\tc" with a
  // TabWidth of 80 needs 2 * 80, the width of "c" and 10 pixels of margin.
  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    QSize size = QStyledItemDelegate::sizeHint(option, index);
    size.setHeight(Height ? Height : option.fontMetrics.height() + 6);
    if (TabWidth) {
      const QStringList parts = index.data().toString().split('\t');
      size.setWidth(int(parts.size() - 1) * TabWidth + option.fontMetrics.horizontalAdvance(parts.last()) + 10);
    }
    return size;
  }

 private:
  const TControl& control_;
  const DrawEvent& handler_;
};

class ListWidget : public QListWidget {
 public:
  // The painter gets a reference to OnDrawItem itself, not its present value, because the window
  // sets the handler only after the control exists.
  explicit ListWidget(TListBox& list) : Painter(new ItemPainter(this, list, list.OnDrawItem)), list_(list) {
    setItemDelegate(Painter);
    setVerticalScrollMode(ScrollPerPixel);
    setUniformItemSizes(true);
    // Qt sends this signal for the mouse only and just for a hit item. The keyboard is covered by
    // keyPressEvent(), and a selection made by code does not come here.
    connect(this, &QAbstractItemView::clicked, this, [this] { Fire(list_.OnClick, &list_); });
  }
  ItemPainter* const Painter;
  // Qt keeps the sizes it has laid out, so new values in the painter take effect only after this
  // call. The Qt method is protected, hence the public wrapper.
  void Measure() { scheduleDelayedItemsLayout(); }
  QSize sizeHint() const override { return QSize(200, 116) * FontScale(*this); }
  QSize minimumSizeHint() const override { return QSize(80, 48) * FontScale(*this); }

 protected:
  void keyPressEvent(QKeyEvent* event) override {  // moving by keys is a click, too
    // The rows are compared so that a key which moves nothing, such as Up on the first item, does
    // not count as a click.
    const int before = currentRow();
    QListWidget::keyPressEvent(event);
    if (currentRow() != before) Fire(list_.OnClick, &list_);
  }

 private:
  TListBox& list_;
};
}  // namespace

// Valid for the tick list as well, which derives from TListBox and so has the same widget.
static ListWidget& List(const TControl& control) { return *static_cast<ListWidget*>(control.Widget()); }

TListBox::TListBox(const QString& name, TForm* owner) : TList(name, owner) { Attach(new ListWidget(*this)); }

QStringList TListBox::Items() const {
  QStringList items;
  for (int i = 0; i < List(*this).count(); ++i) items << List(*this).item(i)->text();
  return items;
}

int TListBox::Count() const { return List(*this).count(); }

void TListBox::SetItems(const QStringList& items) {
  List(*this).clear();
  List(*this).addItems(items);
}

// With single selection the current item counts only while it is selected, because Qt can keep a
// current item after the selection was cleared. With multiple selection the current item counts
// even if it is not selected itself.
int TListBox::ItemIndex() const {
  const ListWidget& list = List(*this);
  return list.currentItem() &&
                 (list.currentItem()->isSelected() || list.selectionMode() != QAbstractItemView::SingleSelection)
             ? list.currentRow()
             : -1;
}

// For a negative index the selection is cleared first. That alone makes ItemIndex() answer -1 with
// single selection, whatever Qt keeps as the current item.
void TListBox::SetItemIndex(int index) {
  if (index < 0) List(*this).clearSelection();
  List(*this).setCurrentRow(index);
}

void TListBox::Add(const QString& item, const QVariant& data) {
  auto* added = new QListWidgetItem(item);
  // An item without data stores nothing, so Data() answers an invalid QVariant for it, the same as
  // for an index outside the list.
  if (data.isValid()) added->setData(Qt::UserRole, data);
  List(*this).addItem(added);
}

// An index outside the list gives no item in Qt, and the call then does nothing. SetData() and
// SetSelected() keep to the same rule.
void TListBox::SetItem(int index, const QString& item) {
  if (QListWidgetItem* changed = List(*this).item(index)) changed->setText(item);
}

// takeItem() hands the item over to the caller, who has to delete it. For an index outside the
// list it is null, which delete accepts.
void TListBox::Remove(int index) { delete List(*this).takeItem(index); }

QVariant TListBox::Data(int index) const {
  const QListWidgetItem* item = List(*this).item(index);
  return item ? item->data(Qt::UserRole) : QVariant();
}

void TListBox::SetData(int index, const QVariant& data) {
  if (QListWidgetItem* item = List(*this).item(index)) item->setData(Qt::UserRole, data);
}

void TListBox::SetMultiSelect(bool several) {
  // Extended selection means that a plain click selects one item, while Ctrl and Shift add single
  // items or ranges.
  List(*this).setSelectionMode(several ? QAbstractItemView::ExtendedSelection : QAbstractItemView::SingleSelection);
}

bool TListBox::Selected(int index) const {
  const QListWidgetItem* item = List(*this).item(index);
  return item && item->isSelected();
}

void TListBox::SetSelected(int index, bool selected) {
  if (QListWidgetItem* item = List(*this).item(index)) item->setSelected(selected);
}

// In pixels; 0 goes back to the height of the font plus 6.
void TListBox::SetItemHeight(int pixels) {
  List(*this).Painter->Height = pixels;
  List(*this).Measure();
}

void TListBox::SetTabWidth(int pixels) {
  List(*this).Painter->TabWidth = pixels;
  List(*this).Measure();
}

// A value of 0 stays 0 at any factor, so a list that takes its height from the font goes on doing
// so. A height of 20 becomes 25 at a factor of 1.25.
void TListBox::Scaled(double factor) {
  ItemPainter& painter = *List(*this).Painter;
  painter.Height = qRound(painter.Height * factor);
  painter.TabWidth = qRound(painter.TabWidth * factor);
}

// The point is relative to the whole widget, while indexAt() expects the viewport inside the
// frame, hence the mapping. Below the items the index is invalid and its row is -1.
int TListBox::ItemAt(const QPoint& point) const {
  const ListWidget& list = List(*this);
  return list.indexAt(list.viewport()->mapFrom(&list, point)).row();
}

TCheckListBox::TCheckListBox(const QString& name, TForm* owner) : TListBox(name, owner) {
  ListWidget& list = List(*this);
  // New items get their box; a change by the user is told, one by code is not.
  QObject::connect(list.model(), &QAbstractItemModel::rowsInserted, &list,
                   [&list](const QModelIndex&, int first, int last) {
                     const QSignalBlocker quiet(&list);
                     // Qt draws a box only for items that have a check state, so even the unticked
                     // state must be set. Setting it would emit itemChanged and run OnClickCheck,
                     // which the blocker above prevents.
                     for (int i = first; i <= last; ++i) list.item(i)->setCheckState(Qt::Unchecked);
                   });
  QObject::connect(&list, &QListWidget::itemChanged, &list, [this] { Fire(OnClickCheck, this); });
}

bool TCheckListBox::Checked(int index) const {
  const QListWidgetItem* item = List(*this).item(index);
  return item && item->checkState() == Qt::Checked;
}

// While the blocker lives, the list does not emit itemChanged, so OnClickCheck stays silent. The
// repaint is asked for explicitly.
void TCheckListBox::SetChecked(int index, bool checked) {
  const QSignalBlocker quiet(&List(*this));
  if (QListWidgetItem* item = List(*this).item(index)) item->setCheckState(checked ? Qt::Checked : Qt::Unchecked);
  List(*this).viewport()->update();
}

namespace {
// The popup list is painted by the shared item painter, the closed field by paintEvent(). open_ is
// this class's own record of the popup: it guards the key filter and lets OnCloseUp run once for
// each opening.
class ComboWidget : public QComboBox {
 public:
  explicit ComboWidget(TComboBox& combo) : combo_(combo) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    setItemDelegate(new ItemPainter(this, combo, combo.OnDrawItem));
  }
  // In pixels; 0 means that showPopup() measures the items.
  int DropDownWidth = 0;
  bool IsOpen() const { return open_; }

  void showPopup() override {
    // Must come before the measuring, since the handler may fill the list only now.
    Fire(combo_.OnDropDown, &combo_);
    const int widest = view()->sizeHintForColumn(0) + 2 * view()->frameWidth() + 8 +
                       (count() > maxVisibleItems() ? view()->verticalScrollBar()->sizeHint().width() : 0);
    // A width set by code is taken as it is. A measured one is limited to four times the field,
    // which counts as at least 150 pixels: with a field of 100 an item of 700 gets 600, with a
    // field of 200 it gets all 700.
    view()->setMinimumWidth(DropDownWidth ? DropDownWidth : std::min(widest, 4 * std::max(width(), 150)));
    QComboBox::showPopup();
    open_ = true;
    // Qt calls the filter installed last first, and installing one again moves it to the front.
    view()->installEventFilter(this);  // again in front of the one that the list itself has
    if (!OnBlank()) return;
    // On the blank last item the popup would open at its end. Without a marked item it starts at
    // the top, and eventFilter() then has to handle Tab and Enter itself.
    view()->setCurrentIndex({});
    view()->scrollToTop();
  }
  void hidePopup() override {
    QComboBox::hidePopup();
    // The chosen item becomes the current one after this.
    if (std::exchange(open_, false))
      Later([this, alive = QPointer<ComboWidget>(this)] {
        // The pointer is null if the widget was destroyed in the meantime, and then combo_ must
        // not be touched either. A copy of the handler is called, so the handler may replace
        // OnCloseUp while it runs.
        if (alive && combo_.OnCloseUp) Event(combo_.OnCloseUp)(&combo_);
      });
  }
  QSize sizeHint() const override {
    // 20 characters ask for 20 * 8 + 40 = 200 pixels at a font scale of 1; without a number of
    // characters it is 170.
    return { qRound((combo_.Characters() ? combo_.Characters() * 8 + 40 : 170) * FontScale(*this)),
             QComboBox::sizeHint().height() };
  }
  QSize minimumSizeHint() const override { return { qRound(60 * FontScale(*this)), QComboBox::sizeHint().height() }; }

 protected:
  // From the blank item at the end of a list, whose choice is optional, the first way down leads to its begin.
  void keyPressEvent(QKeyEvent* event) override {
    // No item has this letter: somebody has forgotten the tab key, and types a day here.
    const QString typed = event->text();
    // The beep is only a hint, the key is still handled below. The search looks for the typed text
    // anywhere in an item and ignores case.
    if (!isEditable() && !typed.isEmpty() && typed.front().isPrint() && typed != " " &&
        findText(typed, Qt::MatchContains) < 0)
      Beep();
    if (event->key() != Qt::Key_Down || event->modifiers() != Qt::NoModifier || !OnBlank() || count() < 2)
      return QComboBox::keyPressEvent(event);
    setCurrentIndex(0);
    // setCurrentIndex() does not emit activated, so it is sent by hand. Otherwise OnClick and
    // OnChange would miss this choice.
    Q_EMIT activated(0);
  }
  // In the open list the tab key takes the marked item and goes on.
  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() == QEvent::KeyPress && open_ && object == view()) {
      const int key = static_cast<QKeyEvent*>(event)->key();
      const bool tab = key == Qt::Key_Tab || key == Qt::Key_Backtab;
      // Nothing is marked, so there is nothing to take: the list just closes. As open_ is false
      // afterwards, Enter is swallowed below as well.
      if (!view()->currentIndex().isValid() && (tab || key == Qt::Key_Return || key == Qt::Key_Enter)) {
        hidePopup();
      } else if (tab) {
        // Tab is turned into Return for the list. That event passes this filter again, but as it
        // is no tab and an item is marked, it falls through to Qt, which takes the item and closes
        // the list.
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        QCoreApplication::sendEvent(view(), &enter);
      }
      if (tab) focusNextPrevChild(key == Qt::Key_Tab);
      if (tab || !open_) return true;
    }
    return QComboBox::eventFilter(object, event);
  }
  void paintEvent(QPaintEvent* event) override {
    // An editable field, or one without a chosen item, is left to Qt, as there is no item to draw.
    if (!combo_.OnDrawItem || currentIndex() < 0 || isEditable()) return QComboBox::paintEvent(event);
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    // Draws just the frame and the arrow. The content comes from the handler, clipped to the edit
    // field so that it cannot paint over the arrow.
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    const QRect area = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    painter.setClipRect(area);
    PaintItem(painter, combo_, combo_.OnDrawItem, { currentIndex(), area, false, isEnabled() });
  }

 private:
  // Only an empty item in the last place counts as blank: with "A", "B" and "" it is index 2. An
  // empty one further up does not.
  bool OnBlank() const {  // or nothing is chosen yet
    return !isEditable() && (currentIndex() < 0 || currentIndex() == count() - 1) && currentText().isEmpty();
  }
  TComboBox& combo_;
  bool open_ = false;
};
}  // namespace

static ComboWidget& Combo(const TControl& control) { return *static_cast<ComboWidget*>(control.Widget()); }

TComboBox::TComboBox(const QString& name, TForm* owner) : TList(name, owner) {
  auto* combo = new ComboWidget(*this);
  Attach(combo);
  // activated is not emitted by setCurrentIndex(), so SetItemIndex() and SetText() do not run
  // these handlers. told_ is called before OnClick and OnChange.
  QObject::connect(combo, &QComboBox::activated, combo, [this] {  // by the user only
    NoteTyping(*this);
    if (told_) told_(true);
    Fire(OnClick, this);
    Fire(OnChange, this);
  });
}

QString TComboBox::Text() const { return Combo(*this).currentText(); }

// The whole text has to match, with its case. Without a match the index is -1, and a field that is
// not editable shows nothing.
void TComboBox::SetText(const QString& text) {
  ComboWidget& combo = Combo(*this);
  combo.setCurrentIndex(combo.findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive));
  // Must follow setCurrentIndex(), which would replace the typed text by that of the item.
  if (combo.isEditable()) combo.setEditText(text);
}

QStringList TComboBox::Items() const {
  QStringList items;
  for (int i = 0; i < Combo(*this).count(); ++i) items << Combo(*this).itemText(i);
  return items;
}

int TComboBox::Count() const { return Combo(*this).count(); }

void TComboBox::SetItems(const QStringList& items) {
  ComboWidget& combo = Combo(*this);
  combo.clear();
  combo.addItems(items);
  // Qt makes the first item current when an empty combo box is filled; here nothing is to be
  // chosen until code or the user does so.
  combo.setCurrentIndex(-1);
}

int TComboBox::ItemIndex() const { return Combo(*this).currentIndex(); }
void TComboBox::SetItemIndex(int index) { Combo(*this).setCurrentIndex(index); }

void TComboBox::Add(const QString& item, const QVariant& data) {
  const int before = ItemIndex();
  Combo(*this).addItem(item, data);
  // The first item added to an empty box would become the current one, so "nothing chosen" is
  // restored.
  if (before < 0) SetItemIndex(-1);
}

QVariant TComboBox::Data(int index) const { return Combo(*this).itemData(index); }

void TComboBox::SetEditable(bool editable) {
  ComboWidget& combo = Combo(*this);
  combo.setEditable(editable);
  if (!editable) return;
  // By default Qt adds a text confirmed with Enter to the items and completes what is typed; both
  // are switched off.
  combo.setInsertPolicy(QComboBox::NoInsert);
  combo.setCompleter(nullptr);
  // The line edit exists only while the box is editable, so it is connected here. textEdited comes
  // for typing, not for setEditText(), so SetText() does not run OnChange.
  QObject::connect(combo.lineEdit(), &QLineEdit::textEdited, &combo, [this] { Fire(OnChange, this); });
}

// With a number of characters the box keeps the width from sizeHint(); with 0 it grows with its
// layout.
void TComboBox::SetCharacters(int characters) {
  characters_ = characters;
  Combo(*this).setSizePolicy(characters ? QSizePolicy::Fixed : QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void TComboBox::SetDropDownWidth(int pixels) { Combo(*this).DropDownWidth = pixels; }
void TComboBox::SetDropDownCount(int items) { Combo(*this).setMaxVisibleItems(items); }
bool TComboBox::DroppedDown() const { return Combo(*this).IsOpen(); }

// Opening by code runs OnDropDown just as the user's click does. Closing a list that is not open
// runs no OnCloseUp.
void TComboBox::SetDroppedDown(bool open) {
  if (open) {
    Combo(*this).showPopup();
  } else {
    Combo(*this).hidePopup();
  }
}

// 0 stays 0, so a popup measured by its items remains so.
void TComboBox::Scaled(double factor) { Combo(*this).DropDownWidth = qRound(Combo(*this).DropDownWidth * factor); }

namespace {
// The place of a button in Buttons is also its id in Group, so an index can be used for both.
class RadioBox : public QGroupBox {
 public:
  RadioBox() : grid_(new QGridLayout(this)) { setFocusPolicy(Qt::StrongFocus); }
  std::vector<QRadioButton*> Buttons;
  QButtonGroup Group;

  void Arrange(int columns) {  // down the first column, then the second
    // Rounded up: 7 buttons in 3 columns give (7 + 3 - 1) / 3 = 3 rows, and button 4 goes to row
    // 1, column 1. columns must be at least 1, which SetColumns() ensures.
    const int rows = std::max(1, int(Buttons.size() + columns - 1) / columns);
    const int gap = qRound(Space.Line * FontScale(*this));
    grid_->setContentsMargins(gap + 6, gap + 2, gap + 6, gap + 2);
    grid_->setVerticalSpacing(gap);
    grid_->setHorizontalSpacing(3 * gap);
    for (int i = 0; i < int(Buttons.size()); ++i) grid_->addWidget(Buttons[i], i % rows, i / rows);
    grid_->setRowStretch(rows, 1);
    // The group passes the focus on to the chosen button, or to the first one if none is chosen.
    setFocusProxy(Buttons.empty() ? nullptr : Group.checkedButton() ? Group.checkedButton() : Buttons.front());
  }

 private:
  QGridLayout* const grid_;
};
}  // namespace

static RadioBox& Radios(const TControl& control) { return *static_cast<RadioBox*>(control.Widget()); }

TRadioGroup::TRadioGroup(const QString& name, TForm* owner) : TList(name, owner) {
  auto* box = new RadioBox;
  Attach(box);
  // Switching to another button toggles two of them; only the one switched on is reported, so
  // Click() runs once. This also happens for SetItemIndex(), and told_ gets false here.
  QObject::connect(&box->Group, &QButtonGroup::idToggled, box, [this](int, bool on) {
    if (!on) return;
    Radios(*this).setFocusProxy(Radios(*this).Group.checkedButton());
    if (told_) told_(false);
    Click();
  });
  // Comes for the user only, after the toggling, so told_ gets true last. A click on the button
  // already chosen brings just this call.
  QObject::connect(&box->Group, &QButtonGroup::idClicked, box, [this] {
    if (told_) told_(true);
  });
}

QString TRadioGroup::Text() const { return Radios(*this).title(); }
void TRadioGroup::SetText(const QString& text) { Radios(*this).setTitle(text); }

void TRadioGroup::SetItems(const QStringList& items) {
  items_ = items;
  RadioBox& box = Radios(*this);
  // The proxy may be one of the buttons deleted next.
  box.setFocusProxy(nullptr);
  for (QRadioButton* button : box.Buttons) delete button;
  box.Buttons.clear();
  QWidget* before = &box;  // in tab order
  for (const QString& item : items) {
    auto* button = new RadioWidget(item, &box);
    box.Group.addButton(button, int(box.Buttons.size()));
    box.Buttons.push_back(button);
    // Chains the box to the first button, the first to the second and so on, as exchange() returns
    // the previous link.
    QWidget::setTabOrder(std::exchange(before, button), button);
  }
  ShowItems();
}

// The id is the index, and Qt gives -1 if no button is checked.
int TRadioGroup::ItemIndex() const { return Radios(*this).Group.checkedId(); }

// An index outside the list clears the choice. That only toggles a button off, which the
// constructor's handler ignores, so Click() does not run.
void TRadioGroup::SetItemIndex(int index) {
  RadioBox& box = Radios(*this);
  if (index >= 0 && index < int(box.Buttons.size())) {
    box.Buttons[index]->setChecked(true);
  } else if (QAbstractButton* checked = box.Group.checkedButton()) {
    box.Group.setExclusive(false);  // else the last one could not be switched off
    checked->setChecked(false);
    box.Group.setExclusive(true);
  }
}

void TRadioGroup::SetColumns(int columns) {
  columns_ = std::max(1, columns);
  Radios(*this).Arrange(columns_);
}

bool TRadioGroup::ItemEnabled(int index) const {
  // Asks for the button's own switch. isEnabled() would also be false while the whole group is
  // disabled.
  return !Radios(*this).Buttons.at(index)->testAttribute(Qt::WA_ForceDisabled);
}
void TRadioGroup::SetItemEnabled(int index, bool enabled) { Radios(*this).Buttons.at(index)->setEnabled(enabled); }
void TRadioGroup::SetItemHint(int index, const QString& hint) {
  // As HTML the hint keeps its own line breaks and is not wrapped; escaping shows characters such
  // as < as they are.
  Radios(*this).Buttons.at(index)->setToolTip("<div style='white-space: pre'>" + hint.toHtmlEscaped() + "</div>");
}
// Breaks the lines anew from items_, not from the shown texts, so an earlier width leaves no
// trace. items_ and Buttons must have the same length, as SetItems() leaves them.
void TRadioGroup::ShowItems() {
  RadioBox& box = Radios(*this);
  for (int i = 0; i < int(box.Buttons.size()); ++i)
    box.Buttons[i]->setText(BrokenLines(items_[i], widget_->fontMetrics(), wrap_));
  box.Arrange(columns_);
}

void TRadioGroup::SetWordWrap(int width) {
  wrap_ = width;
  ShowItems();
}

void TRadioGroup::Scaled(double factor) { SetWordWrap(qRound(wrap_ * factor)); }
