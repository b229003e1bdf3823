/*
 * Builds a tabbed page control on QTabWidget, with a bar of its own so that the user's changes can
 * be refused. Mouse, arrow keys, Ctrl+Tab and SelectPage all end in UserGoesTo, which asks
 * MayChange, turns the page and then fires OnChange. SetPageIndex and SetActivePage skip that
 * path, but OnShow fires for them too, as it hangs on the widget's signal. Everything relies on
 * pages_[i] being tab i: AddPage appends to both, and the stripes are keyed by the same index.
 */
#include <QKeyEvent>
#include <QPainter>
#include <QStyleOption>
#include <QStylePainter>
#include <QTabBar>
#include <QTabWidget>

#include "platform/ui/containers.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/widget_support.h"

namespace {
// The tabs ask before the user's change and tell of it; changes by code are silent.
class TabBar : public QTabBar {
 public:
  explicit TabBar(TPageControl& pages) : pages_(pages) {
    setDrawBase(false);
    setUsesScrollButtons(true);
  }
  QHash<int, QColor> Stripes;

  // Moving the focus to the page control makes the field finish its input; if the focus does not
  // arrive, the page stays. Only then is OnChanging asked, and a handler that fails counts as a
  // no.
  bool MayChange() {  // the field with the focus is left first; it may refuse
    if (pages_.Owner && pages_.Owner->ActiveControl != &pages_) {
      const TControl* left = pages_.Owner->ActiveControl;
      pages_.SetFocus();
      if (left && !left->CanFocus()) pages_.SetFocus();  // it went with its edit, and the page has taken its place
      if (!pages_.Focused()) return false;
    }
    bool change = true;
    const bool ended = Guarded([&] {
      if (const auto changing = pages_.OnChanging) change = changing();
    });
    return ended && change;
  }

  // MayChange stands last because it moves the focus and runs OnChanging, which must not happen
  // for a click beside the tabs (index -1) or on the current one.
  void UserGoesTo(int index) {
    if (index < 0 || index == currentIndex() || !isTabEnabled(index) || !MayChange()) return;
    setCurrentIndex(index);
    // The page is already current here, and its OnShow has run inside setCurrentIndex.
    Fire(pages_.OnChange, &pages_);
  }

 protected:
  // The base class is not called, since it would turn the page without asking.
  void mousePressEvent(QMouseEvent* event) override {
    if (event->button() == Qt::LeftButton) UserGoesTo(tabAt(event->position().toPoint()));
  }
  void mouseReleaseEvent(QMouseEvent*) override {}
  // The base class would turn pages with the wheel; ignored, the event goes on to the parent.
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }

  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right) {
      pages_.SelectNext(event->key() == Qt::Key_Right);
    } else {
      event->ignore();
    }
  }

  void initStyleOption(QStyleOptionTab* option, int index) const override {
    QTabBar::initStyleOption(option, index);
    if (isTabVisible(index)) return;  // a page without a tab may be the current one
    option->text.clear();
    option->rect = {};
    option->state &= ~QStyle::State_Selected;
  }

  void paintEvent(QPaintEvent* event) override {
    QTabBar::paintEvent(event);
    QPainter painter(this);
    for (int i = 0; i < count(); ++i) {
      if (!isTabVisible(i)) continue;
      const QRect area = tabRect(i);
      if (pages_.OnDrawTab)
        PaintItem(painter, pages_, [&](Canvas& canvas, const DrawnItem& item) { pages_.OnDrawTab(canvas, item); },
                  { i, area.adjusted(1, 3, -1, 0), i == currentIndex(), isTabEnabled(i) });
      // QRect::bottom() is the last row inside: a tab of rows 0 to 23 gets its stripe in rows 21
      // to 23.
      if (Stripes.contains(i))
        painter.fillRect(QRect(area.left() + 1, area.bottom() - 2, area.width() - 2, 3), Stripes[i]);
    }
  }

 private:
  TPageControl& pages_;
};

class PagesWidget : public QTabWidget {
 public:
  // The bar has to be in place before the first tab is added.
  explicit PagesWidget(TPageControl& pages) : Tabs(new TabBar(pages)), pages_(pages) { setTabBar(Tabs); }
  TabBar* const Tabs;

 protected:
  // Ctrl+Shift+Tab usually arrives as Key_Backtab, but Key_Tab with Shift counts as backward as
  // well.
  void keyPressEvent(QKeyEvent* event) override {
    const bool turns =
        event->modifiers() & Qt::ControlModifier && (event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab);
    if (turns) {
      pages_.SelectNext(event->key() == Qt::Key_Tab && !(event->modifiers() & Qt::ShiftModifier));
    } else {
      event->ignore();
    }
  }

 private:
  TPageControl& pages_;
};
}  // namespace

static PagesWidget& Tabs(const TControl& control) { return *static_cast<PagesWidget*>(control.Widget()); }

TPageControl::TPageControl(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* pages = new PagesWidget(*this);
  Attach(pages);
  QObject::connect(pages, &QTabWidget::currentChanged, pages, [this](int index) {
    // The index is -1 when no tab is left.
    if (index >= 0 && index < int(pages_.size())) Fire(pages_[index]->OnShow, pages_[index]);
  });
}

void TPageControl::AddPage(TTabSheet& page) {
  // This comes before addTab, which makes the first page current and so already looks it up here
  // for OnShow.
  pages_.push_back(&page);
  page.pages_ = this;
  Tabs(*this).addTab(page.Widget(), page.Text());
  // What was set before the page had a parent was only stored; now that pages_ is set, it reaches
  // the bar.
  if (!page.tabVisible_) page.SetTabVisible(false);
  if (page.stripe_) page.SetTabColor(*page.stripe_);
}

int TPageControl::PageIndex() const { return Tabs(*this).currentIndex(); }
void TPageControl::SetPageIndex(int index) { Tabs(*this).setCurrentIndex(index); }

TTabSheet* TPageControl::ActivePage() const {
  const int index = PageIndex();
  return index >= 0 && index < int(pages_.size()) ? pages_[index] : nullptr;
}

void TPageControl::SetActivePage(TTabSheet& page) { SetPageIndex(page.PageIndex()); }

void TPageControl::SetTabsVisible(bool visible) {
  tabsVisible_ = visible;
  Tabs(*this).Tabs->setVisible(visible);
}

void TPageControl::SelectNext(bool forward) {
  TabBar& bar = *Tabs(*this).Tabs;
  // Going back is a step of count - 1, so the remainder never gets negative: with 4 tabs, from 0
  // it leads to (0 + 3) % 4 = 3. The loop ends before it would return to the current page.
  const int count = bar.count(), step = forward ? 1 : count - 1;
  int index = PageIndex();
  for (int tries = 1; tries < count; ++tries) {
    index = (index + step) % count;
    if (bar.isTabVisible(index) && bar.isTabEnabled(index)) return bar.UserGoesTo(index);
  }
}

void TPageControl::SelectPage(TTabSheet& page) {
  Tabs(*this).Tabs->UserGoesTo(page.PageIndex());
  // After a refusal the focus stays where it is. A page that was current already passes, so that
  // the focus can still enter it.
  if (!Owner || ActivePage() != &page) return;
  FormWidget& window = WidgetOf(*Owner);
  if (window.Displaced && window.FocusLeftField(*page.Widget())) return;  // a choice that is off between edits
  if (Focused()) window.FocusFirst(page.Widget());
}

TTabSheet::TTabSheet(const QString& name, TForm* owner) : TControl(name, owner) {
  Attach(new QWidget);
  holdsOthers_ = true;
}

void TTabSheet::SetGround(Color color) {
  TControl::SetGround(color);
  widget_->setAutoFillBackground(true);
}

int TTabSheet::PageIndex() const {
  // Until AddPage has run there is no index, so the setters below only store their values.
  if (!pages_) return -1;
  const auto& pages = pages_->Pages();
  return int(std::find(pages.begin(), pages.end(), this) - pages.begin());
}

void TTabSheet::SetText(const QString& text) {
  text_ = text;
  if (pages_) Tabs(*pages_).setTabText(PageIndex(), text);
}

void TTabSheet::SetTabVisible(bool visible) {
  tabVisible_ = visible;
  if (pages_) Tabs(*pages_).setTabVisible(PageIndex(), visible);
}

void TTabSheet::SetTabColor(Color color) {
  stripe_ = color;
  if (!pages_) return;
  Tabs(*pages_).Tabs->Stripes.insert(PageIndex(), ScreenColor(Softened(color)));
  Tabs(*pages_).Tabs->update();
}
