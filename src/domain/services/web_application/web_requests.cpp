#include "domain/services/web_application/web_requests.h"

bool ShowAndFocus(TControl* control) {
  if (!control) return false;
  control->SetVisible(true);
  control->BringIntoView();
  if (!control->CanFocus()) return false;
  control->SetFocus();
  return true;
}
