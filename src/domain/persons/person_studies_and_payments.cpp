#include "domain/persons/person_studies_and_payments.h"

#include "shell/not_built_yet.h"

QString ShowDuplicateStudies(const DuplicateStudies&) { NotBuiltYet("Studia a přihlášky osoby"); }

void ShowPersonPayments(const PersonPayments&) { NotBuiltYet("Přijaté platby"); }
