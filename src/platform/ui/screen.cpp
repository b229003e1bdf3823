/*
 * Ties the program to Qt's application object and to the hub, which holds the forms and the modal
 * windows now running. StartScreen comes first, then RunScreen drives the event loop until
 * QuitScreen. The rest serves the code in between: finding and closing forms, the pointer, the
 * clipboard, and letting events through during long work. PaintWindows and Later share a count of
 * modal windows, so that queued work does not break into a command that only wants its windows
 * painted.
 */
#include "platform/ui/screen.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QScreen>
#include <QTimer>

#include <clocale>

#include "platform/ui/hourglass.h"
#include "platform/ui/hub.h"

namespace {
struct Program : QApplication {
  using QApplication::QApplication;
  bool notify(QObject* receiver, QEvent* event) override {  // the last barrier before the event loop
    bool taken = true;
    // When a handler throws, taken stays true and Qt regards the event as dealt with.
    Guarded([&] { taken = QApplication::notify(receiver, event); });
    return taken;
  }
};
}  // namespace

// Without a display Qt would print half a page about its plugins and abort.
static void EndWithoutDisplay(QtMsgType type, const QMessageLogContext&, const QString&) {
  if (type != QtFatalMsg) return;
  std::fputs("Program nelze spustit, protože se nepodařilo otevřít grafickou plochu (DISPLAY).\n", stderr);
  std::_Exit(1);
}

void StartScreen(int& argc, char** argv) {
  // This handler holds only while the application is created, and swallows lesser messages
  // meanwhile. Qt keeps referring to argc and argv, so both must live as long as the application.
  const QtMessageHandler usual = qInstallMessageHandler(EndWithoutDisplay);
  new Program(argc, argv);  // lives until the process ends
  qInstallMessageHandler(usual);
  Hub::The();
}

// Every program takes over the user's locale when it starts. Libraries that read "595.276" by it would stop at the
// point, because Czech has a comma; pages of PDF would lose their fractions.
static void ReadNumbersWithPoint() { std::setlocale(LC_NUMERIC, "C"); }
// Qt runs this from the application's constructor, after it has set the locale; set earlier, the
// value would be overwritten.
Q_COREAPP_STARTUP_FUNCTION(ReadNumbersWithPoint)

int RunScreen() { return QApplication::exec(); }

void QuitScreen(int exitCode) {
  Hub::The().Quitting = true;  // running modal windows end, too
  QCoreApplication::exit(exitCode);
}

static QtMessageHandler tellOthers = nullptr;

void HushScreenless() {
  // A second call would store this very handler in tellOthers, and it would then call itself
  // without end.
  if (tellOthers) return;
  tellOthers = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext& context, const QString& text) {
    if (text.startsWith("This plugin does not support ") || text.startsWith("QStandardPaths: XDG_RUNTIME_DIR not set"))
      return;
    tellOthers(type, context, text);
  });
}

const std::vector<TForm*>& Forms() { return Hub::The().Forms; }

TForm* FindForm(const QString& name) {
  for (TForm* form : Forms()) {
    if (form->Name.compare(name, Qt::CaseInsensitive) == 0) return form;
  }
  return nullptr;
}

TForm* ActiveForm() { return Hub::The().Active; }

bool CloseDependentWindows() {
  bool closed = true;
  // Runs over a copy, since closing may change the list. One refusal does not keep the others from
  // being asked.
  for (TForm* form : std::vector(Forms())) {
    const bool there = std::ranges::count(Forms(), form) > 0;  // one window may free another
    if (there && form->ClosesWithMainWindow && !form->Close()) closed = false;
  }
  return closed;
}

static Pointer shownPointer = Pointer::Default;

Pointer ScreenPointer() { return shownPointer; }

void SetScreenPointer(Pointer pointer) {
  if (pointer == shownPointer) return;
  // Qt keeps override cursors on a stack; taking the old one off first leaves at most one of ours
  // there.
  if (shownPointer != Pointer::Default) QGuiApplication::restoreOverrideCursor();
  shownPointer = pointer;
  static const Qt::CursorShape shapes[] = { Qt::ArrowCursor, Qt::WaitCursor, Qt::PointingHandCursor, Qt::CrossCursor,
                                            Qt::BusyCursor };
  if (pointer != Pointer::Default) QGuiApplication::setOverrideCursor(shapes[int(pointer)]);
}

static qsizetype paintsAbove = -1;  // modal windows, while PaintWindows runs

static qsizetype ModalWindows() { return qsizetype(Hub::The().Running.size()); }

void PaintWindows() {
  if (Painting()) return;
  const QScopedValueRollback paints(paintsAbove, ModalWindows());
  QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::X11ExcludeTimers);
}

void ProcessMessages() { QCoreApplication::processEvents(); }

void WaitForMessages() {
  // Asked before sleeping, because a program that is ending might get no further event to wake it.
  if (Hub::The().Quitting) throw Abort();
  QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

void Later(std::function<void()> work) {
  QTimer::singleShot(0, qApp, [work = std::move(work)] {
    // PaintWindows stores the number of modal windows it began with; while that still matches, the
    // work queues itself again. Begun with one such window, it holds work back at 1, but lets it
    // run once a second window makes it 2. Otherwise the value is -1, which no count equals.
    if (paintsAbove == ModalWindows()) return Later(work);  // a command has not ended yet
    Guarded(work);
  });
}

bool Painting() {
  const QWidgetList all = QApplication::allWidgets();
  return std::any_of(all.begin(), all.end(),
                     [](const QWidget* widget) { return widget->testAttribute(Qt::WA_WState_InPaintEvent); });
}

void Beep() { QApplication::beep(); }
QRect DesktopArea() { return QGuiApplication::primaryScreen()->availableVirtualGeometry(); }
QString ClipboardText() { return QGuiApplication::clipboard()->text(); }
void SetClipboardText(const QString& text) { QGuiApplication::clipboard()->setText(text); }

QByteArray ClipboardData(const QString& format) {
  const QMimeData* data = QGuiApplication::clipboard()->mimeData();
  return data ? data->data(format) : QByteArray();
}

void SetClipboardData(const QString& text, const QString& format, const QByteArray& data) {
  // One object carries both formats, as a second setting would replace the first. The clipboard
  // takes ownership of it.
  auto* both = new QMimeData;
  both->setText(text);
  both->setData(format, data);
  QGuiApplication::clipboard()->setMimeData(both);
}
