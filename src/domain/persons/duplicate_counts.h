// How often a person stands in the records: the studies and applications counted, and listed in the jump window.
#pragma once

void ListPersonApplications(const QString& person);
bool StorePersonStudyCounts(const QString& person);  // lists the studies and stores OSDUPL and OSDUPLS
bool RecountPersonDuplicates();  // both counters of all the faculty's students; false: the user did not start it
