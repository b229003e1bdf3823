// What happens when the row of a study is edited, inserted and posted: old values are kept, and the history of changes
// is written. Batches that post studies through the main window's row set these flags meanwhile, each by a
// QScopedValueRollback: an error must not leave one behind.
#pragma once

inline bool BulkAdvanceInProgress = false;      // the batch of the new academic year posts studies
inline bool BulkStateChangeInProgress = false;  // another batch does
// A study is transferred to a new one, which writes the change of its field itself.
inline bool TransferInProgress = false;
inline bool ReportHistoryWrites = true;  // the user gets a message about the history rows written

// Record of recognised parenthood that covers an interruption: when the edit began, and as its checks found it; 0 =
// none.
inline int ParenthoodRecordAtEdit = 0, ParenthoodRecordNow = 0;

inline int LastHistoryRow = 0;  // HID that the last post of a study wrote; 0 = none

void ShowMusInfo();  // shows the name and the partners of an inter-university study
// Counts those of the current study. After a failure it shows a message and returns nothing.
std::optional<int> CountOpenTheses();
