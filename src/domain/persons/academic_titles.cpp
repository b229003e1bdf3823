#include "domain/persons/academic_titles.h"

#include "shell/not_built_yet.h"

bool ShowTitles(const QString&, const QString&) { NotBuiltYet("Tituly"); }
