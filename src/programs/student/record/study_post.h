// Every write of a study's row goes through here. The file also shows the dates of changes beside the changed fields,
// and fills the columns that follow from the field of study.
#pragma once
class Dataset;

// Writes the row and its history, or nothing, and returns SIDENT. After a failure it returns a negative number, and
// the row stays in edit with all that was typed. Messages are added to errors, or shown when that is null; a caller
// inside a transaction must pass the list, because no window may open there.
int PostStudyRecord(Dataset& study, bool stamp, QStringList* errors = nullptr);

// Who begins to study by this edit, or is new, is enrolled from the beginning of the study unless a day was typed.
void EnrolWhoBegins(Dataset& study, bool isNew);
// The day on which he was to enrol after an interruption, and his request for it, go when that is over or prolonged;
// one that is entered together with the later end belongs to it.
void ClearDaysOfReturn(Dataset& study);

// Some installations recompute the conditions of the state examination when what they depend on has changed: the state,
// the individual plan or the study plan.
bool RecomputesStateExamConditions(const QString& faculty);
// The study has some, or results and its first plan, and the edit that was posted has changed it.
bool MovesStateExamConditions(Dataset& study);

// Takes the personal number from the student of a new study when another student or applicant holds it, too.
// Returns false when that failed.
bool ResolvePersonalNumberClash(const QString& faculty, int study, QStringList* errors = nullptr);

// Shows the date of the last change beside each tracked field that has one.
void ShowChangeDateEdits(bool editing, bool newStudy);
// Fills faculty, kind, form, field and language of the edited study from this row of the fields' parameters.
void ApplyFieldOfStudyDefaults(const QString& fieldId, bool newStudy);
