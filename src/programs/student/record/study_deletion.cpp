#include "programs/student/record/study_deletion.h"

#include "shell/message_window.h"

StudyDeletion DeleteStudyWithDependants(int, bool) {
  ShowMsg("Výmaz studia není k dispozici.");
  return StudyDeletion::Refused;
}
