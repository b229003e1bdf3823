// The one rule by which a date that a person typed is read, in fields, pickers, prompts and parameters alike.
#pragma once

// Reads "1.2.2024", "1. 2. 24", and "1.2." or "1.2" of this year. Anything else gives a null date.
QDate ReadTypedDate(const QString& text);
// Reads such a date, which may be followed by a time: "1.2.24 8", "1.2.24 8:30", "1.2.24 8:30:15".
QDateTime ReadTypedDateTime(const QString& text);
