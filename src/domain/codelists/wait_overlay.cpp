/*
 * Shows a borderless window with a text and a row of moving squares while a loop keeps the program
 * busy. The overlay, the frozen window and the call counter are shared here, so one overlay exists
 * at a time. The first ShowWaitOverlay builds it; later calls only count and now and then handle
 * messages, which the animation needs. HideWaitOverlay ends both the freeze and the overlay.
 */
#include "domain/codelists/wait_overlay.h"

#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/main_window.h"

namespace {
struct TFWait : TVanteroForm {
  UI(TPanel, pnlInfo)
  UI(TPaintBox, img1)
  UI(TTimer, tmr1, Beat)
  explicit TFWait(const QString& text);

 private:
  int beat_ = 0;
};

TFWait::TFWait(const QString& text) : TVanteroForm("FWait", "") {
  Body({ In(pnlInfo(text), {}), img1 }, 414);
  SetBorder(false);
  SetStayOnTop(true);
  SetGround(clWhite);
  pnlInfo.SetHeight(30);
  pnlInfo.SetGround(Color::Rgb(43, 102, 168));
  pnlInfo.SetInk(clWhite);
  pnlInfo.SetFont({ .Size = 10, .Bold = true });
  img1.SetHeight(16);
  img1.OnPaint = [this](Canvas& canvas, const QRect& area) {  // five squares, a dark one wanders
    // With a height of 16 the squares are 8 wide and 16 apart; the row starts 36 left of the
    // centre and spans 72, so it sits in the middle.
    const int size = area.height() / 2, step = 2 * size, left = area.center().x() - 5 * step / 2 + size / 2;
    for (int i = 0; i < 5; ++i)
      canvas.Fill({ left + i * step, area.top() + size / 2, size, size },
                  i == beat_ % 5 ? Color::Rgb(43, 102, 168) : Color::Rgb(207, 225, 245));
  };
  Beat.SetInterval(150);
  Beat.OnTimer = [this](TComponent*) {
    ++beat_;
    img1.Repaint();
  };
  Beat.SetEnabled(true);
}

std::unique_ptr<TFWait> shown;
TForm* frozen = nullptr;
int steps = 0;
}  // namespace

static void Unfreeze() {
  TForm* window = std::exchange(frozen, nullptr);
  // The window may have been closed during the loop, so its pointer is looked up among the open
  // forms before it is used.
  if (std::count(Forms().begin(), Forms().end(), window)) window->SetFrozen(false);
}

void ShowWaitOverlay(const WaitOverlay& overlay) {
  if (shown) {
    // With an interval of 10, ten calls return here and the eleventh handles the messages.
    if (++steps <= overlay.StepInterval) return;
    steps = 0;
    ProcessMessages();
    return;
  }
  steps = 0;
  shown = std::make_unique<TFWait>(overlay.Text.isEmpty() ? "Čekejte prosím..." : overlay.Text);
  if (overlay.AutoStopSeconds > 0) {
    shown->tmr1.SetInterval(1000 * overlay.AutoStopSeconds);
    // Deferred, so that the form is not destroyed inside its own timer's handler.
    shown->tmr1.OnTimer = [](TComponent*) { Later([] { shown.reset(); }); };
    shown->tmr1.SetEnabled(true);
  }
  shown->Show();
  ProcessMessages();
  frozen = overlay.Frozen ? overlay.Frozen : HostMainWindow ? &HostMainWindow->Form() : nullptr;
  if (frozen) frozen->SetFrozen(true);
}

void HideWaitOverlay() {
  Unfreeze();
  shown.reset();
}

static const Picture picture("FWait", [](const QString&) { return new TFWait("Čekejte prosím..."); });
