/*
 * The functions that reload the study and build or open the queries of the tabs have empty bodies,
 * so no dataset changes. CountPublications and PostPendingExamEdit answer false.
 */
#include "student/window/study_datasets.h"

void SynchronizeDetailDataset(Dataset&, const QString&) {}
void ReloadCurrentStudy() {}
void OpenStudyRecord() {}
void ShowFeeErrorIndicator() {}
void LoadLastCheckResult(int) {}
void ShowExamSettingsLabel(const NewExamTarget&) {}
bool CountPublications(int, int) { return false; }
bool PostPendingExamEdit() { return false; }
void BuildHistoryQuery() {}
void BuildThesesQuery() {}
void BuildPublicationsQuery() {}
void BuildFeesQuery() {}
void BuildConsolidatedFeesQuery() {}
void BuildSimsQuery() {}
void BuildRequestsQuery() {}
void BuildStateExamConditionsQuery() {}
void BuildEmailsQuery() {}
void OpenHistoryQuery() {}
void OpenSimsQuery() {}
void OpenAttachmentsQuery(int, int) {}
