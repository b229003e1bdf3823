// Copies examinations from another study of the same person into the current one: the passed ones as recognised, or all
// of them with their attempts.
#pragma once
#include "programs/student/exams/completed_subjects.h"

// What the current study has in the same semester already is passed over. Without `recognised` everything is copied.
void CopyExamsOfStudy(int sourceStudy, const std::optional<RecognisedSubjects>& recognised);
