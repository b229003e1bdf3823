// Fills the main window's menu "Písemnosti".
#include "domain/letters/dispatcher/letters_menu.h"
#include "programs/student/calls/study_calls_window.h"
#include "programs/student/window/main_window.h"

// BuildLettersMenu gets two callbacks that both end in RunCallCommand: a new call hands on its
// code, a correction passes only the command.
static const StudentCommands commands([](TFStudent& window) {
  BuildLettersMenu(window.mniPsemnosti1, window.QStudVyber,
                   { .NewCall = [](const QString& code) { RunCallCommand(CallCommand::New, code); },
                     .CorrectCall = [] { RunCallCommand(CallCommand::Correct); } });
});
