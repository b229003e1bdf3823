// Scholarships that are paid every month stop when a study ends, is interrupted, or changes into a form without them.
#pragma once

// Earliest month that waits for its payment, "202701"; empty = none. Throws DbError.
QString FindFirstRegularScholarship(int study);

// The month from which they stop, offered with the earliest one; none: nothing is to be deleted.
std::optional<QString> AskScholarshipEnd(const QString& firstMonth);
void DeleteRegularScholarships(int study, const QString& fromMonth);  // throws DbError
