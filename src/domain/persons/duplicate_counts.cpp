#include "domain/persons/duplicate_counts.h"

#include "shell/not_built_yet.h"

void ListPersonApplications(const QString&) { NotBuiltYet("Počet přihlášek osoby"); }

bool StorePersonStudyCounts(const QString&) { NotBuiltYet("Počet studií osoby"); }
