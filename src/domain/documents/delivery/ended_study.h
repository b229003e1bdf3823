// Whether a letter about the end of a study, or the lack of its beginning, fits the state of the study.
#pragma once

#include <QString>

inline const QString kLeftByDeclaration = "3";      // the reason (SZSTAV) that SDELZS tells
QString NezpKindCode(const QString& documentType);  // that of the other letters

struct StudyStateQuestion {
  QString Study = {}, State = {}, SubState = {};
  QString KnownState = {}, KnownSubState = {};  // with both, or without a study, the database is not asked
};
bool HasStudyState(const StudyStateQuestion& question);

// Whether another call left after a notice of a missed enrolment was made. A condition on the rows of the notice and of
// the call that it names.
QString CalledAnewSince(const QString& notice, const QString& call);
