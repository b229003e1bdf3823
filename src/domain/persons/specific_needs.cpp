#include "domain/persons/specific_needs.h"

#include "shell/not_built_yet.h"

void ShowSpecificNeeds(const NeedsOfPerson&) { NotBuiltYet("Specifické potřeby"); }
