/*
 * Finds the latest running dialog and ties a window to it as its transient child before showing
 * it, so that it stays above.
 */
#include "platform/ui/window_in_front.h"

#include <QWindow>

#include "platform/ui/form_widget.h"
#include "platform/ui/forms.h"
#include "platform/ui/hub.h"

TForm* RunningDialog() {
  const std::vector<TForm*>& running = Hub::The().Running;
  return running.empty() ? nullptr : running.back();
}

void ShowAboveDialog(TForm& window) {
  const TForm* dialog = RunningDialog();
  if (dialog && dialog != &window)  // X11 keeps dialogs alone above their owner
    static_cast<FormWidget*>(window.Widget())->BecomeDialog(dialog, false);
  window.Widget()->winId();  // makes its native window
  // Null also undoes the tie of an earlier call; a window cannot be its own parent.
  window.Widget()->windowHandle()->setTransientParent(dialog && dialog != &window ? dialog->Widget()->windowHandle()
                                                                                  : nullptr);
  window.Show();
}
