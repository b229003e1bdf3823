/*
 * Shows a window with a progress bar while a ProcessState lives, and moves the bar as its owner
 * counts the steps.
 */
#include "domain/bulk_fill/process_state.h"

#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

constexpr int kMovesOfBar = 200;

struct TStavProcesu : TVanteroForm {  // declared in the header
  UI(TLabel, LAkce)
  UI(TProgressBar, Gauge1)

  TStavProcesu(const QString& action, int steps) : TVanteroForm("StavProcesu", "Čekejte prosím") {
    Body({ LAkce(action), Label("Čekejte prosím ......"), Gauge1 }, 420);
    LAkce.SetFont({ .Size = 12, .Bold = true });
    Gauge1.SetMax(std::max(1, steps));
    SetBorder(false);
    SetStayOnTop(true);
  }
};

ProcessState::ProcessState(const QString& action, int steps)
    : window_(std::make_unique<TStavProcesu>(action, steps)), stride_(std::max(1, steps / kMovesOfBar)) {
  window_->Show();
}

// Stands here because unique_ptr can delete TStavProcesu only where the type is complete.
ProcessState::~ProcessState() = default;

void ProcessState::Step() {
  // With 1000 steps every fifth call moves the bar; with 150 the quotient 0 is raised to 1, so
  // each call does.
  if (++done_ % stride_ != 0) return;
  window_->Gauge1.SetPosition(done_);
  PaintWindows();
}

static const Picture picture("StavProcesu", [](const QString&) { return new TStavProcesu("Příprava zkoušek.", 10); });
