#pragma once
#include <QString>

class Dataset;

// Before a student's request is saved: while it appeals against a decision, that is not in legal force, and one that
// was refused or withdrawn brings it into force on its own day.
void UpdateAppealedDecision(Dataset& request);

// What the user hears when this save corrects the refusal, or its day, by which the study has been ended; else empty.
QString EndedByFormerAnswer(Dataset& request);
