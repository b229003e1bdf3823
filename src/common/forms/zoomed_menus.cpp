#include "common/forms/zoomed_menus.h"

#include "common/forms/zoom_and_forms.h"

void StepZoom(const TVanteroForm& form, Zoom direction) {
  if (direction == Zoom::Reduce && form.MyFormZoomCount <= 0) return;
  SaveZoomLevel(ZoomLevel() + (direction == Zoom::Enlarge ? 1 : -1));
  for (TForm* window : std::vector(Forms())) {  // those that are closed follow when they are shown
    if (dynamic_cast<TVanteroForm*>(window) && window->Visible()) ZoomForm(*window, ZoomLevel());
  }
}
