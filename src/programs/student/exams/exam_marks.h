// The marked examinations of the current study, on which most commands of the tab "Zkoušky" work. A mark covers both
// parts of a subject.
#pragma once

bool HasExams();  // the tab shows some

// Puts the cursor on each marked row in turn until `visit` answers false, and then back where it was.
void ForEachMarkedExam(const std::function<bool()>& visit);
void UnmarkCurrentExam();

// An office of a second faculty may touch only the subjects of that faculty. The refusal is empty where it may.
QString RefusalOfOtherFaculty(const QString& subject, const QString& subjectFaculty);
