// Recomputes the results of applications whose points or limits have changed: of those that a condition names, and of
// the whole list by "Přepočet kódu nepřijetí".
#pragma once
#include "shell/list_walk.h"
struct Where;

// The condition is on PRIHLASKA; closed files are left alone. The first failure ends it with a message and gives false.
// The caller reads the list again.
bool PracovniQuery(const Where& applications);

// The rows of a list with UIDENT and the name, each in a transaction of its own. A failed row does not stop the others.
WalkEnd RecountApplications(Dataset& list, bool inProgressWindow = false);
