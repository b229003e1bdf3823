// The parts of the state examination that a plan has, and their subjects. The check of obligations walks them. A failed
// statement throws.
#pragma once
#include "domain/checks/obligations_run.h"

struct StateExamTermsQuery {
  QString Plan = {};
  int Year = 0;
  QChar StudyKind = {};
  QStringList LeftOut = {};  // sub-plans whose terms are not added
};
QStringList CollectStateExamTerms(const StateExamTermsQuery& query);  // "SZA", "SZB" …, and "SZ" as the last one

struct StateExamTermSubjects {
  std::vector<StateExamSubject> Subjects = {};  // those of the parts, then those of the whole examination
  QString NotFound = {};                        // codes that the catalogue lacks, each followed by a blank
};
// Of one term or of kAllStateExamTerms. A plan of the planning program always gives the subjects of all its terms.
StateExamTermSubjects ListStateExamTermSubjects(const QString& plan, const QString& term, int year);

// What the plan names for the state examination and the student need not take: the other subjects of a choice that he
// has made, what only a thesis in his other field asks for, and the former codes of both and of what he has passed. He
// makes a choice when he passes enough of a group, or enrols it, when that counts.
QStringList StateExamSubjectsNotChosen(int study, int year, bool enrolledCounts);
