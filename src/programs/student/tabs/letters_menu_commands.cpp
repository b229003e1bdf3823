// Fills the main window's menu "Písemnosti".
#include "domain/letters/dispatcher/letters_menu.h"
#include "programs/student/window/main_window.h"

// Items without a handler say that they are not available.
static const StudentCommands commands([](TFStudent& window) {
  BuildLettersMenu(window.mniPsemnosti1, window.QStudVyber);
});
