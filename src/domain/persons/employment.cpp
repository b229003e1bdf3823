#include "domain/persons/employment.h"

#include "shell/not_built_yet.h"

void ShowEmployment(const QString&, const QString&) { NotBuiltYet("Zaměstnanecké úvazky"); }
