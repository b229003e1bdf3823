#pragma once
#include <QString>

class Dataset;

// Before a student's request is saved: while it appeals against a decision, that is not in legal force, and one that
// was refused or withdrawn brings it into force on its own day.
void UpdateAppealedDecision(Dataset& request);

// What the user hears when this save grants the appeal after the study has been ended, as one that came by post, or
// corrects the day of the refusal by which it was; else empty.
QString EndedByFormerAnswer(Dataset& request);

// What the user hears when this save goes on with a request that the rectorate has returned, while the refusal that the
// student has got still holds: it would come into force on its old day, and bars another letter. Else empty.
QString HoldsAfterReturn(Dataset& request);
