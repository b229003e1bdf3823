// Holds every window that has a Picture, with each of its tabs, to the rules for windows that a machine can see.
// Each complaint says how to mend it.
//   windows [WINDOW...]
#include <QAbstractButton>
#include <QAction>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QMenu>
#include <QRegularExpression>
#include <QScrollBar>

#include "platform/ui/alt_letters.h"
#include "platform/ui/data_grid.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/layout_parts.h"
#include "platform/ui/pictures.h"
#include "shell/main_window.h"
#include "workshop/demo_session.h"
#include "workshop/tools.h"
#include "workshop/window_typing.h"

namespace {
// The constructor records which widgets are visible, so an object serves one state of the window:
// after a change of tab or zoom a new one is needed. It keeps references, so the session and the
// form must outlive it.
class Inspection {  // of what a window shows now
 public:
  Inspection(DemoSession& session, TForm& form);
  void CheckFit();
  void CheckCaptions();
  void CheckOverlaps();
  void CheckWidth();
  bool IsMainButton(const AltTarget& target) const;
  void CheckAltLetters();
  void CheckTabOrder();
  void CheckControls();
  void CheckGrid(DataGrid& grid);
  void CheckText(const QWidget& widget, const QString& text);
  void CheckTexts();
  void CheckFirstFocus();
  void CheckMenuItems();

 private:
  void Complain(const QWidget& widget, const QString& text);
  // In coordinates of the window, so that widgets from different boxes can be compared.
  QRect AreaOf(const QWidget& widget) const { return { widget.mapTo(&window_, QPoint()), widget.size() }; }
  void CheckButton(TControl& button);
  DemoSession& session_;
  TForm& form_;
  FormWidget& window_;
  std::vector<QWidget*> shown_;
};
}  // namespace

// ControlOf can answer for an inner part of a control as well. The comparison with Widget() gives
// null for such parts, so that they are not judged as controls of their own.
static TControl* OwnControl(const QWidget& widget) {
  TControl* control = ControlOf(&widget);
  return control && control->Widget() == &widget ? control : nullptr;
}

// A label without a control of its own is told by its text; an inner part goes by the name of the
// control it belongs to.
static QString NameOf(const QWidget& widget) {
  const auto* label = qobject_cast<const QLabel*>(&widget);
  if (label && !OwnControl(widget)) return "the label \"" + label->text() + '"';
  return ControlOf(&widget) ? ControlOf(&widget)->Name : "a part";
}

Inspection::Inspection(DemoSession& session, TForm& form) : session_(session), form_(form), window_(WidgetOf(form)) {
  for (QWidget* widget : window_.findChildren<QWidget*>()) {
    // findChildren also returns children that are windows of their own, such as dialogs; they are
    // left out.
    if (widget->isVisible() && widget->window() == &window_) shown_.push_back(widget);
  }
}

// The name comes first, so the text must go on as a sentence: "is narrower than its caption".
void Inspection::Complain(const QWidget& widget, const QString& text) { session_.Fault(NameOf(widget) + ' ' + text); }

void Inspection::CheckFit() {
  // Qt counts pos() of a window from the outer corner of its frame but leaves the frame out of
  // size(), so only the size is grown.
  const QRect frame(window_.pos(), window_.size().grownBy(window_.Frame()));
  if (!window_.isMaximized() && !window_.Desktop().contains(frame)) {
    session_.Fault("the frame lies outside the screen. Leave the place of the window to the layer.");
  }
  for (const QWidget* widget : shown_) {
    const auto* button = dynamic_cast<TButton*>(OwnControl(*widget));
    if (!button || !button->Cancel()) continue;
    for (const QWidget* box = widget->parentWidget(); box; box = box->parentWidget()) {
      // Each box around the button must contain it whole. A button far down in a scrolled page
      // lies inside the content but outside the viewport, and that is what this finds.
      if (AreaOf(*box).contains(AreaOf(*widget))) continue;
      Complain(*widget, "closes the window but is out of view. Put it into Buttons(), the last item of Body.");
    }
  }
}

void Inspection::CheckWidth() {
  for (QWidget* widget : shown_) {
    const auto* area = qobject_cast<QScrollArea*>(widget);
    // The maximum of the bar is the excess of the content over the view: content of 900 pixels in
    // a view of 850 gives 50, and 0 means that it fits.
    if (!area || area->horizontalScrollBar()->maximum() == 0) continue;
    session_.Fault(QString("the content is %1 pixels too wide for a small screen. Use Flow() for long rows of buttons "
                           "and check boxes, two label columns at most, and fewer fixed widths.")
                       .arg(area->horizontalScrollBar()->maximum()));
  }
}

void Inspection::CheckCaptions() {
  for (QWidget* widget : shown_) {
    const auto* label = dynamic_cast<LabelWidget*>(widget);
    const auto* button = qobject_cast<QAbstractButton*>(widget);
    const QString text = label ? label->text() : button ? button->text() : QString();
    // A wrapping label may be narrower than its text. Past this line a null label means that
    // button is set, which the next line relies on.
    if (text.isEmpty() || (label && label->wordWrap())) continue;
    const int around = label ? 0 : button->isCheckable() && !button->inherits("QToolButton") ? 20 : 4;
    // TextShowMnemonic keeps the "&" from being measured, and one pixel is forgiven. A plain
    // button whose caption takes 70 pixels needs 74 and passes from a width of 73.
    if (widget->fontMetrics().size(Qt::TextShowMnemonic, text).width() + around <= widget->width() + 1) continue;
    Complain(*widget, "is narrower than its caption. Drop its fixed width, or let it wrap by SetWordWrap.");
  }
}

void Inspection::CheckOverlaps() {
  // Grouped by parent because geometry() is relative to it and means nothing between widgets of
  // different boxes. Each widget is compared only with those before it, so a pair is reported
  // once.
  std::map<const QWidget*, std::vector<const QWidget*>> boxes;
  for (const QWidget* widget : shown_) {
    const bool part = OwnControl(*widget) || dynamic_cast<const LabelWidget*>(widget);
    // Where the parent has no layout, places are set by hand and an overlap is not judged.
    if (!part || !widget->parentWidget()->layout()) continue;
    std::vector<const QWidget*>& neighbours = boxes[widget->parentWidget()];
    for (const QWidget* other : neighbours) {
      if (!widget->geometry().intersects(other->geometry())) continue;
      Complain(*widget, "overlaps " + NameOf(*other) + ". Drop the fixed size of the box around them.");
    }
    neighbours.push_back(widget);
  }
}

// The letter of a button that ends the window or does its work means that wherever the focus is. Other letters may
// stand in two boxes: the one with the focus wins.
bool Inspection::IsMainButton(const AltTarget& target) const {
  // The target is matched to its button by caption, "&" included, so every visible button with
  // that caption takes part in the answer.
  return target.What == AltTarget::Button && std::ranges::any_of(form_.Components, [&](const TComponent* component) {
           const auto* button = dynamic_cast<const TButton*>(component);
           return button && button->Caption() == target.Caption && button->Visible() &&
                  (button->Default() || button->Cancel() || button->ModalResult);
         });
}

void Inspection::CheckAltLetters() {
  const std::vector<AltTarget> targets = AltTargets(form_);
  for (auto one = targets.begin(); one != targets.end(); ++one) {
    for (auto other = targets.begin(); other != one; ++other) {
      if (one->Letter != other->Letter || one->What != other->What) continue;
      // Equal captions in two boxes are accepted even for a main button. "&Uložit" as the default
      // button and "&Upravit" in another box clash; if neither were a main button, they would not.
      const bool clash = one->Caption != other->Caption && (IsMainButton(*one) || IsMainButton(*other));
      // Within one box the same letter for the same kind of target is a fault, whatever the
      // captions are.
      if (one->Box != other->Box && !clash) continue;
      session_.Fault(QString(R"(Alt+%1 has no single winner: "%2" and "%3". Move or drop the "&" of the lesser one.)")
                         .arg(one->Letter, other->Caption, one->Caption));
    }
  }
}

// The widget itself when it is a scroll area; null when none is around it.
static const QWidget* ScrollerOf(const QWidget* widget) {
  while (widget && !qobject_cast<const QScrollArea*>(widget)) widget = widget->parentWidget();
  return widget;
}

// The next stop may stand further right or further down, or at the top of the next column.
void Inspection::CheckTabOrder() {
  const QWidget* before = nullptr;
  // The focus chain is a ring, so the walk ends when it comes back to the window.
  for (const QWidget* next = window_.nextInFocusChain(); next != &window_; next = next->nextInFocusChain()) {
    // A widget with a focus proxy hands the focus on, so it is no stop of its own.
    if (!(next->focusPolicy() & Qt::TabFocus) || next->focusProxy() || !next->isVisible()) continue;
    if (next->window() != &window_) continue;
    // Places in different scroll areas depend on how far each is scrolled, and the parts of one
    // control follow its own order; neither pair is compared.
    if (before && ScrollerOf(before) == ScrollerOf(next) && ControlOf(before) != ControlOf(next)) {
      const QRect from = AreaOf(*before), to = AreaOf(*next);
      // From a field at x 200 to 299, y 50 to 69, a stop ending at x 180 is a step back if it
      // begins at y 52, but a normal new row if it begins at y 80.
      const bool back = to.right() < from.left() && to.top() < from.bottom();
      // A stop wholly above is accepted when it begins right of the last one, as the top of the
      // next column does.
      const bool up = to.bottom() < from.top() && to.left() < from.right();
      if (back || up) {
        Complain(*next, "follows " + NameOf(*before) + " by Tab but is read before it. Give Body the reading order.");
      }
    }
    before = next;
  }
}

// Only for controls whose widget is a QAbstractButton, since the cast below is not checked;
// CheckControls passes TButton and TSpeedButton.
void Inspection::CheckButton(TControl& button) {
  const QWidget& widget = *button.Widget();
  const QString caption = button.Caption().remove('&').trimmed();
  const auto* push = dynamic_cast<TButton*>(&button);
  const bool closes = push && (push->ModalResult || push->Cancel());
  const bool words = std::ranges::any_of(caption, [](QChar letter) { return letter.isLetterOrNumber(); });
  // An empty caption counts as a symbol too, and a hint helps only if ShowHint lets it appear.
  if (!words && (!button.ShowHint || button.Hint.isEmpty())) Complain(widget, "shows only a symbol. Call SetHint.");
  if (caption.size() == 1 && caption[0].isLetter() && caption != "X") {
    Complain(widget, "has one letter for a caption. Say what it does.");
  }
  if (words && !button.TabStop() && !button.Caption().contains('&') && !dynamic_cast<TToolBar*>(button.Parent)) {
    Complain(widget, "cannot be reached by keys. Leave it a tab stop.");
  }
  // A checkable button holds a state that others can read, so it needs no handler.
  const bool stays = static_cast<const QAbstractButton&>(widget).isCheckable();
  if (widget.isEnabled() && !button.OnClick && !button.OnMouseDown && !closes && !stays) {
    Complain(widget, "does nothing. Give it a handler or a ModalResult, or remove it.");
  }
}

// Names of columns are capitals without accents; an abbreviation of three letters may be a word of the office.
void Inspection::CheckGrid(DataGrid& grid) {
  const Dataset* data = grid.Data();
  const bool open = data && data->Active();
  // Without an open dataset the grid has no rows to show, so its text must explain why.
  if (!open && grid.Text().isEmpty())
    Complain(*grid.Widget(), "is blank. Say by SetText what brings its rows, or open its dataset.");
  QStringList raw;
  for (const GridColumn* column : grid.Columns()) {
    const QString title = column->Title();
    if (!column->Visible() || column->Width() == 0) continue;
    // A title "JMENO" over the field "jmeno" is raw, while "Jméno" is not.
    if (title.size() > 3 && title == column->FieldName.toUpper()) raw << title;
    if (open && !data->Empty() && column->Data()) CheckText(*grid.Widget(), ShownText(*column->Data()));
  }
  if (!raw.isEmpty())
    Complain(*grid.Widget(), "shows names of columns: " + raw.join(", ") + ". Give them Czech titles.");
}

void Inspection::CheckControls() {
  for (const QWidget* widget : shown_) {
    TControl* control = OwnControl(*widget);
    // The page control is left out of all the rules below, the one for names included.
    if (!control || dynamic_cast<TPageControl*>(control)) continue;
    if (dynamic_cast<TShape*>(control) && dynamic_cast<LegendWidget*>(widget->parentWidget()) &&
        control->Hint.isEmpty()) {
      Complain(*widget, "is a colour without words. Give it a text through SetLegend.");
    }
    if (auto* grid = dynamic_cast<DataGrid*>(control)) CheckGrid(*grid);
    if (dynamic_cast<TButton*>(control) || dynamic_cast<TSpeedButton*>(control)) {
      CheckButton(*control);
      continue;
    }
    // inherits() goes by class name and accepts subclasses. A radio group passes even with an
    // empty caption.
    const bool captioned = (widget->inherits("QAbstractButton") || widget->inherits("QGroupBox")) &&
                           (!control->Caption().isEmpty() || dynamic_cast<TRadioGroup*>(control));
    // Whatever can take the focus needs a name, either its own caption or a field label. Grids
    // come here as well, after their own check.
    if (widget->focusPolicy() != Qt::NoFocus && !captioned && control->FieldLabel().isEmpty()) {
      Complain(*widget, "has no name. Put a label before it, or call SetFieldLabel.");
    }
  }
}

// Other widgets give an empty text, which none of the patterns in CheckText matches.
static QString TextOf(const QWidget& widget) {
  if (const auto* label = qobject_cast<const QLabel*>(&widget)) return label->text();
  const auto* line = qobject_cast<const QLineEdit*>(&widget);
  return line ? line->text() : QString();
}

void Inspection::CheckText(const QWidget& widget, const QString& text) {
  // The first finds "2024 00:00" and "2024 00:00:00" but not "2024 00:00:30", which is a real
  // time; the second finds "1,234.50".
  static const QRegularExpression midnight("\\d{4} 00:00(:00)?(?![:\\d])"), foreign("\\d,\\d{3}\\.\\d\\d\\b"),
      whole("\\d{4} \\d\\d?:\\d\\d:00\\b");
  // Must come before the test for whole minutes, whose pattern matches "2024 00:00:00" too.
  if (text.contains(midnight))
    Complain(widget, "shows a time where there is none: " + text);
  else if (text.contains(whole))
    Complain(widget, "shows the seconds of a whole minute: " + text);
  if (text.contains(foreign)) Complain(widget, "writes a number as other countries do: " + text);
}

void Inspection::CheckTexts() {
  // A frameless window has no title bar, so a missing caption is not seen.
  const bool framed = !(window_.windowFlags() & Qt::FramelessWindowHint);
  if (framed && form_.Caption().trimmed().isEmpty()) session_.Fault("has no title. Call SetCaption.");
  for (const QWidget* widget : shown_) CheckText(*widget, TextOf(*widget));
}

// Letters typed at once must go somewhere.
void Inspection::CheckFirstFocus() {
  const QWidget* now = window_.focusWidget();
  // Any other place of the focus is accepted; only a tab bar or a button swallows typed letters.
  if (!now || !(now->inherits("QTabBar") || now->inherits("QPushButton") || now->inherits("QToolButton"))) return;
  for (const QWidget* widget : shown_) {
    const auto* line = qobject_cast<const QLineEdit*>(widget);
    if (!line || line->isReadOnly() || !line->isEnabled() || !(line->focusPolicy() & Qt::TabFocus)) continue;
    return Complain(*widget, "can be typed into, but the focus stands on " + NameOf(*now) + " when the window opens.");
  }
}

// How many menus are open around it; below 0 when none leads there.
static int Depth(const TMenuItem& item) {
  // Far enough below 0 that the 1 added for each menu on the way back cannot lift it to a valid
  // depth.
  constexpr int kUnreachable = -100;
  const auto* above = dynamic_cast<const TMenuItem*>(item.Parent);
  // An item without a menu item above has depth 0, one in its menu 1, one in a submenu 2.
  return !above ? 0 : above->Action()->menu() ? 1 + Depth(*above) : kUnreachable;
}

void Inspection::CheckMenuItems() {
  constexpr int kDeepestMenu = 1;
  // Menu items are not among the widgets in shown_, so this walks the components of the form.
  for (const TComponent* component : form_.Components) {
    const auto* item = dynamic_cast<const TMenuItem*>(component);
    // The item's own menu lies one level below it: at depth 1 it is the second menu and allowed,
    // at depth 2 the third and a fault.
    if (item && item->Action()->menu() && Depth(*item) > kDeepestMenu)
      session_.Fault(item->Name + " opens a menu below two others. Let the user choose in a window.");
    if (!item || item->OnClick || !item->Items().empty() || item->Caption() == "-") continue;
    if (!item->Enabled() || !item->Visible()) continue;
    session_.Fault(item->Name + " does nothing. Give it a handler, or remove it.");
  }
}

static void Inspect(DemoSession& session, const QString& name) {
  session.Doing(name);
  session.SetZoom(100);
  TForm& form = session.Open(name);
  // Must come before EachPage, since going through the tabs can move the focus that the window
  // opened with.
  Inspection(session, form).CheckFirstFocus();
  for (const int zoom : { 100, 150 }) {
    if (zoom != 100) {
      form.Widget()->setUpdatesEnabled(false);  // painting once is enough
      session.Zoom(form, zoom);
      Settle();
    }
    session.EachPage(form, [&](const TTabSheet* page) {
      session.Doing(name + (page ? ", tab " + page->Name : QString()) + QString(", %1 %").arg(zoom));
      // Made anew for each tab and zoom, because the list of visible widgets is taken in the
      // constructor.
      Inspection inspection(session, form);
      inspection.CheckFit();
      inspection.CheckCaptions();
      inspection.CheckOverlaps();
      // Only the rules on size and place are repeated at 150 %; the others would report the same
      // faults twice.
      if (zoom != 100) return;
      inspection.CheckWidth();
      inspection.CheckAltLetters();
      inspection.CheckTabOrder();
      inspection.CheckControls();
      inspection.CheckMenuItems();
      inspection.CheckTexts();
    });
  }
  form.Hide();
  session.CloseAllBut(nullptr);
  // The zoom belongs to the session and would otherwise carry over to the typing check and the
  // next window.
  session.SetZoom(100);
  session.Doing(name);
  if (!dynamic_cast<MainWindow*>(&form)) CheckTyping(session, name);  // "commands" types into those
}

int InspectWindows(const QStringList& only) {
  // An unknown name ends the run with 2 before a session is made; faults found give 1.
  if (!AreKnown(only, PicturedWindows())) return 2;
  DemoSession session;
  for (const QString& name : PicturedWindows()) {
    const bool sample = name == "Gallery" || name.startsWith("Sample");  // the workshop's own, which only show controls
    // Without names the samples are skipped, but a sample that is named is inspected.
    if (only.isEmpty() ? !sample : only.contains(name)) Guarded([&] { Inspect(session, name); });
  }
  return session.Faults() > 0;
}
