// What happens when a row of a study is edited, inserted and posted: old values are kept, and the history of changes
// is written.
#pragma once

inline bool BulkAdvanceInProgress = false;      // the batch of the new academic year posts studies
inline bool BulkStateChangeInProgress = false;  // another batch does
inline bool ReportHistoryWrites = true;         // tells the user what was written
