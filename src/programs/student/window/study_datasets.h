// Keeps the datasets of the tabs in step with the row of the list. The list's row and the change of tabs call it, and
// so do commands that changed the study or its examinations.
#pragma once
#include "platform/data/query.h"

// Opens the dataset anew when it shows another study or the filter of its table was changed. keyField: the column of
// the study's key in it, as "SIDENT" for QStud1 or "ZIDENT" for QZkous.
void SynchronizeDetailDataset(Dataset& dataset, const QString& keyField);

void ReloadCurrentStudy();  // QStud1 read again, and its header
void ReadChangedStudy();    // the same only if a colleague has changed it; the choices for new examinations stay
void OpenStudyRecord();     // QStud1 on the list's row

void ShowFeeErrorIndicator();
// The year of study in which examinations of that academic year are taken.
int YearOfNewExams(Dataset& study, int academicYear);
inline QStringList LastCheckResultLines;  // of the study's last check of obligations
void LoadLastCheckResult(int sident);
struct NewExamTarget {
  int Year = 0, YearOfStudy = 0;
  bool RequestsOnly = false;
};
void ShowExamSettingsLabel(const NewExamTarget& target);
bool CountPublications(int sident, int limit);  // more than the limit are marked for print
bool PostPendingExamEdit();                     // false = refused; the edit is lost and the user was told why

// Each makes the statement of its dataset for the list's row and opens nothing.
void BuildHistoryQuery();
void BuildThesesQuery();
void BuildPublicationsQuery();
void BuildFeesQuery();
void BuildConsolidatedFeesQuery();
void BuildSimsQuery();
void BuildRequestsQuery();
void BuildStateExamConditionsQuery();
void BuildEmailsQuery();

void OpenHistoryQuery();  // as built
void OpenSimsQuery();
void OpenAttachmentsQuery(int sident, int attachment = 0);  // with the cursor on the attachment
