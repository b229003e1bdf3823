/*
 * Each of the four questions returns an empty optional at once, without asking, so the caller gets
 * no date.
 */
#include "student/persons/change_date_dialog.h"

std::optional<QDateTime> AskDate(const DateQuestion&) { return {}; }
std::optional<QDateTime> AskDateWithReference(const DateAfterQuestion&) { return {}; }
std::optional<QDate> AskChangeDate(const ChangeDateQuestion&) { return {}; }
std::optional<BirthNumberChange> AskBirthNumberChange(const ChangeDateQuestion&) { return {}; }
