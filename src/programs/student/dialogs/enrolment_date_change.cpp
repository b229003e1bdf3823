#include "programs/student/dialogs/enrolment_date_change.h"

#include "shell/message_window.h"

bool ChangeEnrolmentDate(Dataset&, const QString&) {
  ShowMsg("Oprava zápisu do studia není k dispozici.");
  return false;
}
