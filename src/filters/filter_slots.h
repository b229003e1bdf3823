// The filter and the sort in force of every agenda table, and the texts in which the user's memo keeps lists of names.
#pragma once

// Each of UserStateLists as its name, "--- (", its lines and "--- );".
QStringList UserStateListsToText();
void UserStateListsFromText(const QStringList& lines);
