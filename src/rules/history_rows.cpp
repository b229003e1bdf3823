/*
 * Gives fixed answers about history rows: the three inserts return -1, no state history is needed,
 * and dates and states come back empty. SyncThesisField leaves its list as it was.
 */
#include "rules/history_rows.h"

int InsertHistoryRow(const HistoryRow&) { return -1; }
QChar HistoryClassOfType(QChar) { return {}; }
QDate GetHistoryValidFrom(Dataset&, QChar, const QString&, const SavedFieldValues&) { return {}; }
StudyStateValues ReadStudyState(Dataset&) { return {}; }
StudyStateValues ReadStateBeforeEdit(Dataset&, const SavedFieldValues&) { return {}; }
bool IsStateHistoryNeeded(const StateChange&) { return false; }
int InsertStateHistory(const StateHistory&) { return -1; }
int InsertBirthNumberHistory(int, const QString&, const QDateTime&) { return -1; }
void SyncThesisField(int, const StudyFields&, const StudyFields&, QStringList&) {}
