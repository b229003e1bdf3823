// Archiving and finalisation of theses, which the database decides: for the theses tab, for a graduation, and for a
// student who ends or interrupts the study.
#pragma once

struct ThesisAction {
  int Thesis = 0;
  QChar Action = 'A';     // A archive, F finalise; B and G take these back
  QString Reason = {};    // of the archiving, a code of DIPLNEDOK
  QDate Date = {};        // null = now
  bool Override = false;  // warnings do not hold it back
  // For a part of a save: takes the refusals, nothing is shown or asked, and a failed statement throws.
  QStringList* Notes = nullptr;
};
// False means that nothing was done. Warnings that held the action back come back to the caller; anything else is told.
bool CallDiplArchFin(const ThesisAction& action, QString& warnings);
bool RunThesisAction(ThesisAction action);  // shows the warnings, and goes on when the user accepts them

struct ThesesToArchive {
  int Study = 0;
  QChar Reason = 'Z';          // Z the study ends, P it is interrupted or passes to another faculty
  QString KeptFaculties = {};  // "*90010*": their theses stay
  QDate Date = {};
  QStringList* Notes = nullptr;  // as in ThesisAction
};
void ArchiveStudyTheses(const ThesesToArchive& theses);
// The study ended, or passed to another faculty, on another day than was entered. Throws.
struct ArchivingDay {
  int Study = 0;
  QChar Reason = 'Z';
  QDate From = {}, To = {};
};
void MoveArchivingDay(const ArchivingDay& moved);
// The end of that day never was: those that it has archived are open again, and one whose defence was entered since has
// its result. A part of the save. Returns how many.
int ReopenTheses(int study, const QDate& ended, QStringList& notes);
// For the clerk, once the student is back: whether he goes on with them is not known. Of one faculty, or of all.
QStringList NameArchivedTheses(int study, QChar reason, const QString& faculty = {});
// Those he only signed up for; throws. Kept: as above. Returns how many he had.
int ReleaseStudentFromTheses(int study, QStringList* notes = nullptr, const QString& keptFaculties = {});
// Both, for a student who leaves. A part of the save.
void LeaveTheses(int study, const QDate& since, QStringList& notes);
