// What hangs on an examination record and must go with it: sign-ups for terms and entries in the timetable. The
// deletion of marked examinations and the batch that deletes unattended ones use it. Failures throw.
#pragma once
#include "domain/rules/exam_terms.h"

class Dataset;

// Of a row of ZKOUS, in all years from that of its enrolment to the one that it was moved to.
std::vector<TermSignUp> LoadTermSignUps(Dataset& exam);
// Throws an Error at the first one that the database refuses. `student` heads its text, where the user works on many.
void SignOffTerms(const std::vector<TermSignUp>& signUps, const QString& student = {});

struct TimetableEntry {
  int Study = 0;
  QString Subject = {}, Year = {}, Semester = {};
};
TimetableEntry TimetableEntryOf(Dataset& exam);
void DeleteFromTimetable(const TimetableEntry& entry,
                         const QString& failure = "Nepodařil se výmaz předmětu z rozvrhu.");

// Both parts, with what is kept by their number, as the next subject of the study may get it. Those in a locked period
// ("20261") leave a trace in the history. Goes through all rows. False: somebody has deleted them before.
bool DeleteExam(Dataset& parts, const QString& lockedPeriod, const QString& failure);
