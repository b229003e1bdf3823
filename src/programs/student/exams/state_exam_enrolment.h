// Enrols the examinations of the parts of the state examination whose conditions the current study has met, and
// recomputes these conditions. The tab "Podmínky SZ" and the batches over the list call it.
#pragma once

struct StateExamEnrolment {
  int Semester = 0;  // 1 or 2 for all; 0 = as the subject begins, and the user is asked where it may begin in both
  QStringList *Written = nullptr, *Errors = nullptr;
  std::function<QStringList(const QStringList& subjects)> LeftOut = {};
};
// For the year of ExamCheckSettings. False: the examinations could not be made.
bool ZapisZkouskySZ(const StateExamEnrolment& enrolment);

// With a list it asks and shows nothing, and adds its lines there, the first one behind the prefix. True: the
// conditions are met and nothing failed.
bool PrepocetPodminekSZ(QStringList* lines = nullptr, const QString& prefix = {});

inline const QString kStudyHasEnded = "Nelze! Student absolvoval či zanechal studia.";
