// Theses of a student who ends or interrupts the study: they are archived, and he leaves those he only signed up for.
#pragma once

struct ThesesToArchive {
  int Study = 0;
  QChar Reason = 'Z';          // Z the study ends, P it is interrupted
  QString KeptFaculties = {};  // "*90010*": their theses stay
  QDate Date = {};
  QStringList* Notes = nullptr;  // takes what there is to tell; null = it is shown
};
// Both are parts of a save: they ask nothing.
void ArchiveStudyTheses(const ThesesToArchive& theses);
void ReleaseStudentFromTheses(int study, QStringList* notes = nullptr);
