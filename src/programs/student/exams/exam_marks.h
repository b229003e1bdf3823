// The marked examinations of the current study, on which most commands of the tab "Zkoušky" work. A mark covers both
// parts of a subject.
#pragma once

bool HasExams();  // the tab shows some

// Puts the cursor on each marked row in turn until `visit` answers false, and then back where it was.
void ForEachMarkedExam(const std::function<bool()>& visit);
void MarkCurrentExam();
void UnmarkCurrentExam();

// New examinations stand marked, to be copied to the next student or taken back. They are no choice of the user: his
// first mark replaces theirs.
void MarkEnrolledExams(const QStringList& marks);
bool AreOnlyEnrolledMarked();

// An office of a second faculty may touch only the subjects of that faculty. The refusal is empty where it may.
QString RefusalOfOtherFaculty(const QString& subject, const QString& subjectFaculty);
