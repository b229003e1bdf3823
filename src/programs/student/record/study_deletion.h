// Deletes a study with all that belongs to it, unless something must not disappear. It is deleted whole or not at all.
#pragma once

enum class StudyDeletion {
  Insured = 1,  // silent only: the student is insured through this study
  Refused,
  Failed,
  Deleted
};
// Silent: asks nothing, and deletes the examinations and the history, too. Refusals and failures are shown, or added to
// the notes. It runs its own transaction and may call the records service, so never call it inside one.
StudyDeletion DeleteStudyWithDependants(int study, bool silent, QStringList* notes = nullptr);

// Applications from which the next transfer of applicants makes a study again once theirs is deleted.
inline constexpr char kStillAdmitted[] = "UPRIJAT = 'A' and nvl(UZAPIS, '-') <> 'N'";
