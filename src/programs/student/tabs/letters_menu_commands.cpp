// Fills the main window's menu "Písemnosti".
#include "domain/letters/dispatcher/letters_menu.h"
#include "programs/student/window/main_window.h"
#include "shell/organisation_settings.h"

static const StudentCommands commands([](TFStudent& window) {
  const auto call = [](const QString& code) {
    AtUniversity() ? TMenuVyzva::VyzvyVQ(code) : TMenuVyzva::PisNovaOpravaVyzva(code);
  };
  BuildLettersMenu(window.mniPsemnosti1, window.QStudVyber, { .NewCall = call, .CorrectCall = [call] { call({}); } });
});
