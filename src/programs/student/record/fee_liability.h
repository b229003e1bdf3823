// From which day a student pays for studying too long, kept in the study as "Od kdy platit", and how many days a study
// has run. The main window computes the first for one study or for its whole list.
#pragma once
class Dataset;

// Null for a study that has not begun. Length is the standard length of the study's field: empty, it is read and left
// there for the next study of the field. Throws what fails.
QDate ComputeFeeLiabilityDate(Dataset& study, QString& length);

// Without the days of interruption; the last day counts. With a day, a study that has ended has none.
int CountStudyDays(Dataset& study, const QDate& until = {});
