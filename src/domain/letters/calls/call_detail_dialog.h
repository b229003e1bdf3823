// Asks for the texts and dates of a call.
#pragma once
#include "domain/letters/student_calls.h"

bool AskImportCallDefaults(StudentCall& call);  // those of its Kind, for all calls of an import; false = cancelled
