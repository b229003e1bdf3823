// Scholarships that are paid every month stop when a study ends, is interrupted, or changes into a form without them.
#pragma once

// Returns the earliest month that waits for its payment, "202701", or an empty text. Throws DbError.
QString FindFirstRegularScholarship(int study);

// Asks from which month the payments are deleted. No answer means that all of them stay.
std::optional<QString> AskScholarshipEnd(const QString& offered);
void DeleteRegularScholarships(int study, const QString& fromMonth);  // throws DbError
