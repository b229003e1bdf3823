/*
 * Hides what the other windows show while one window fills its screen. The constructor lays a
 * sheet over each other visible top-level form, makes the front window full-screen and puts a
 * frameless sheet on each remaining screen; the destructor only takes the sheets away and leaves
 * the front window as it is.
 */
#include "platform/ui/window_cover.h"

#include <QGuiApplication>
#include <QScreen>

#include "platform/ui/hub.h"
#include "platform/ui/widget_support.h"

namespace {
class Sheet : public QWidget {  // over the whole content of a window
 public:
  explicit Sheet(QWidget* window = nullptr) : QWidget(window) {
    setAutoFillBackground(true);
    setPalette(ScreenColor(clSilver));
    if (!window) return;
    window->installEventFilter(this);
    setGeometry(window->rect());
    raise();
    show();
  }

 protected:
  // A child does not follow its parent's size by itself. Returning false lets the window handle
  // the event too.
  bool eventFilter(QObject* window, QEvent* event) override {
    if (event->type() == QEvent::Resize) setGeometry(static_cast<QWidget*>(window)->rect());
    return false;
  }
};
}  // namespace

WindowCover::WindowCover(TForm& front) {
  for (const TForm* form : Hub::The().Forms) {
    if (form != &front && form->Visible() && form->Widget()->isWindow()) sheets_ << new Sheet(form->Widget());
  }
  QWidget& window = *front.Widget();
  window.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
  window.setWindowState(Qt::WindowFullScreen);
  for (QScreen* screen : QGuiApplication::screens()) {
    if (screen == window.screen()) continue;
    auto* sheet = new Sheet;
    sheets_ << sheet;
    sheet->setWindowFlags(Qt::Tool | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint | Qt::WindowDoesNotAcceptFocus);
    sheet->setAttribute(Qt::WA_ShowWithoutActivating);
    sheet->setGeometry(screen->geometry());
    sheet->showFullScreen();
  }
}

WindowCover::~WindowCover() {
  // A sheet dies with the window that owns it; its pointer is then null, and deleting null does
  // nothing.
  for (const QPointer<QWidget>& sheet : sheets_) delete sheet;
}
