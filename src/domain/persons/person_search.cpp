#include "domain/persons/person_search.h"

#include "shell/not_built_yet.h"

int FindPerson(const PersonCriteria&) { NotBuiltYet("Vyhledávání osob"); }
