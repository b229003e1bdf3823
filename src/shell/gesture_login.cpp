#include "shell/gesture_login.h"

#include "shell/message_window.h"

bool ShowGestureDialog(const GestureQuestion&, TEdit&, TEdit&) {
  ShowMsg("Přihlášení gestem není k dispozici.");
  return false;
}
