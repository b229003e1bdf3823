// The states of a study: the present one and that of the next academic year. A state is a group of columns: its letter,
// its days, its reason and its note. Whoever gives a study another state sets the group here as a whole, so that
// nothing of the former state stays behind: graduation, transfer, preparation and advance, ends in bulk. What a user
// types in the edit of a study is checked by domain/validation instead. The former state goes into the history when the
// row is posted.
#pragma once
#include "domain/rules/history_rows.h"

struct GivenState {
  QString State = {};  // its letter
  QDate Since = {}, Until = {};
  QString Reason = {};  // of an interruption or of the leaving
  QString Note = {};
};
// An end also empties the next state, and a return from abroad the stay.
void SetPresentState(Dataset& study, const GivenState& state);
void SetNextState(Dataset& study, const GivenState& state);  // without its year of study and group
void ClearNextStateFields(Dataset& study);                   // with them

// As the study stood before the running edit.
struct PreparedYear {
  QString NextState = {};
  int YearOfStudy = 0;  // the present one
};
// The year of study that goes with the next state once that or the present year is put right: who repeats stays in his
// year, who is not to repeat after all goes on. Else what stands there; 0 = none.
int FittingNextYear(Dataset& study, const PreparedYear& before);

void TakeNextState(Dataset& study);  // it becomes the present one; an undetermined one is a conditional enrolment
// Such a one lasts for a day, and then it is to be decided what becomes of him.
bool IsUndetermined(Dataset& study);
// His fulfilment was cleared, so that he is judged by his former year until the new one does it, in December or later.
bool IsJudgedByFormerYear(Dataset& study);
// The present state goes on as a new section of the study. An end that has passed by then is no longer its own; an
// interruption or a stay abroad cannot do without one and keeps its days.
void ContinueState(Dataset& study, const QDate& since);

constexpr char kExamsLockedForGood[] = "99992";  // SZAMSKRSEM
// Once the day of an end is known: the social and the doctoral scholarship end with the study, and its examinations are
// locked where the faculty wants it.
void EndWithStudy(Dataset& study);
void EndSocialScholarship(Dataset& study);  // its part of it, also when the day of the end moves to an earlier one

// A study that does not end passes into another academic year.
bool BeginsAcademicYear(const StudyStateValues& before, const StudyStateValues& now);
// Empties what belongs to one academic year: results, terms and dates of enrolment. The enrolment into the next year
// becomes the present one. What was typed in the running edit is of the new year already and stays.
void BeginAcademicYear(Dataset& study);
