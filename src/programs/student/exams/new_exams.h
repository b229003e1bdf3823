// New examinations of the current study: from typed or picked codes, the enrolment in advance, blocks and the plan.
// Every way ends in NaplnAPridejPredmety. Subjects travel as selection lines (domain/checks/exam_lines.h).
#pragma once

struct NewExams {
  QStringList Subjects = {};
  // Set: this answer, or the user, decides the semester of subjects that may begin in either. Else the lines do.
  int* KeptSemester = nullptr;
  bool WithoutCredits = false;      // all of them
  QStringList Differential = {};    // or these
  QStringList* Written = nullptr;   // takes the codes that were enrolled
  QStringList* Findings = nullptr;  // takes "Chyby:" and "Komentare:" with their lines
};
// Checks the enrolment for the year of ExamCheckSettings, lets the user decide about its findings, and makes all
// records or none. The new ones stand marked. False: nothing was made, and the user knows why.
bool NaplnAPridejPredmety(const NewExams& exams);

// After the end of a study asks whether the year of ExamCheckSettings is meant: what was recognised later may still be
// added to it.
bool ConfirmAfterEnd();

// Lets the user edit the codes and pick more, then enrols them. The remarks stand beside the codes.
void PridejZkouskyZeSeznamu(QStringList subjects, const QStringList& remarks = {}, bool withoutCredits = false);

bool ExpandSubjectsOrTell(QStringList& subjects, bool expandGroups = true);  // drops unknown codes; false = there were

// Adds a row to the tab's examinations, with the history that it needs, inside the caller's transaction.
void AppendExamRow(const QVariantMap& columns, QStringList& notes, const QString& recognitionNote = {});
