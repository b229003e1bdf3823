// Whether a letter about the end of a study, or the lack of its beginning, fits the state of the study.
#pragma once

inline const QString kLeftByDeclaration = "3";      // the reason (SZSTAV) that SDELZS tells
QString NezpKindCode(const QString& documentType);  // that of the other letters

struct StudyStateQuestion {
  QString Study = {}, State = {}, SubState = {};
  QString KnownState = {}, KnownSubState = {};  // with both, or without a study, the database is not asked
};
bool HasStudyState(const StudyStateQuestion& question);
