// Fields of a study whose editing depends on the study itself, not only on the role: its state, kind, ceremony and
// examinations. It marks them before the window's edit mode unlocks what is marked.
#pragma once

void SetStudyEditability(bool editing, bool newStudy);
bool StudyHasNoExams();  // of the current study; false also when they could not be counted
