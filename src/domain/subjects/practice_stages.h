// The practical training of a subject is divided into stages. Here the office defines which stages a subject has from
// an academic year on, and gives them to the students of the filter in force or takes them back.
#pragma once
#include "domain/subjects/new_practice_dialog.h"

void ShowPracticeGeneration();

enum class PracticeEdit { Existing, New, Copy };
// True when the list of definitions has changed. A copy begins with the stages of the subject in sourceYear.
bool EditPracticeStages(const Practice& practice, PracticeEdit kind, int sourceYear = 0);
