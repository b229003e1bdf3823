#include "programs/applicant/record/application_save.h"

#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/not_built_yet.h"

void BUchaEndEdit(TComponent* sender) {
  if (!FUchazec->Editing()) return;
  if (sender == &FUchazec->BUchaCancel) return void(CancelApplicationEdit());
  NotBuiltYet("Uložení přihlášky");
}
