// Every save of a study goes through here. Also the dates of changes that stand beside the changed fields, and what
// follows from the field of study.
#pragma once
class Dataset;

// Writes the row and its history, or nothing. SIDENT; negative = not saved: why is told or in errors, and the row stays
// in edit with all that was typed. Inside a transaction errors are needed: nobody may be told there.
int PostStudyRecord(Dataset& study, bool stamp, QStringList* errors = nullptr);

// false: the number could not be released.
bool ResolvePersonalNumberClash(const QString& faculty, int study, QStringList* errors = nullptr);

void ShowChangeDateEdits(bool editing, bool newStudy);
void ApplyFieldOfStudyDefaults(const QString& fieldId, bool newStudy);
