#include "domain/persons/field_history.h"

#include "shell/not_built_yet.h"

void ShowFieldHistory(const FieldHistory&) { NotBuiltYet("Historie položky"); }
