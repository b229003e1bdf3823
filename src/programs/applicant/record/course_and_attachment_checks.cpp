#include "programs/applicant/record/course_and_attachment_checks.h"

#include "shell/not_built_yet.h"

bool CheckCourseCapacity(bool blocking) {
  TellNotBuiltYet("Kontrola kapacity kurzu");
  return !blocking;
}
