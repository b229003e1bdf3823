#include "domain/persons/intern_import.h"

void ReturnToInternImport(int) { CurrentIntern.reset(); }
