/*
 * ShowMusInfo does nothing, and CountOpenTheses returns no count, which is not the same as zero.
 */
#include "student/record/study_row_events.h"

void ShowMusInfo() {}
std::optional<int> CountOpenTheses() { return {}; }
