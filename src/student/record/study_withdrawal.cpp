/*
 * Gives back a null date, an empty string and false, without touching any data.
 */
#include "student/record/study_withdrawal.h"

QDate GetEndInEdit(Dataset&) { return {}; }
QString WithdrawEndingStudy(const EndingStudy&) { return {}; }
bool DeleteWaitlists(int, bool) { return false; }
