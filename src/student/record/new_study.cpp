/*
 * Both functions have empty bodies, so neither the click nor the defaults change anything.
 */
#include "student/record/new_study.h"

void MStNovyClick(TComponent*) {}
void SetNewStudyDefaults(const QString&) {}
