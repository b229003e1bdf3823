// Fields of a study whose editing depends on the study itself, not only on the role: its state, kind, ceremony and
// examinations. It marks them before the window's edit mode unlocks what is marked.
#pragma once
class Dataset;

void SetStudyEditability(bool editing, bool newStudy);
// Some faculties give a doctoral study the department of its supervisor.
bool DepartmentFollowsSupervisor(Dataset& study);
bool StudyHasNoExams();  // asks about the current study; a count that fails gives false
