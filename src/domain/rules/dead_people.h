// Whose death is recorded: letters and e-mails over a list leave them out, and no study of theirs begins or goes on.
#pragma once

// Keys (OIDENT) of all whose death is recorded. Letters over a list leave them out and name them.
QSet<QString> DeadPeople();
bool IsDead(int person);  // nobody's study goes on after his death
inline const QString kPersonDied = "osoba zemřela";
