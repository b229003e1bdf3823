// Whom letters and e-mails over a list leave out.
#pragma once

// Keys (OIDENT) of all whose death is recorded. Letters over a list leave them out and name them.
QSet<QString> DeadPeople();
inline const QString kPersonDied = "osoba zemřela";
