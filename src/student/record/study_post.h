// Every save of a study goes through here; and the dates of changes that stand beside the changed fields.
#pragma once
class Dataset;

int PostStudyRecord(Dataset& study, bool stamp, QStringList* errors = nullptr);  // SIDENT; negative = not saved, and why is told or in errors
void ShowChangeDateEdits(bool editing, bool newStudy);
void ApplyFieldOfStudyDefaults(const QString& fieldId, bool newStudy);
