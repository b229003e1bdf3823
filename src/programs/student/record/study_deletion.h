// Deletes a study with all that belongs to it, unless something must not disappear.
#pragma once

enum class StudyDeletion {
  Insured = 1,  // silent only: the student is insured through this study
  Refused,
  Failed,
  Deleted
};
StudyDeletion DeleteStudyWithDependants(int study, bool silent);  // silent: asks nothing
