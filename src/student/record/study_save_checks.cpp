/*
 * Refuses the save: it shows a message and returns false, whatever its argument.
 */
#include "student/record/study_save_checks.h"

#include "shell/message_window.h"

bool ValidateStudyBeforeSave(bool) {
  ShowMsg("Kontrola studia není k dispozici, studium nelze uložit.");
  return false;
}
