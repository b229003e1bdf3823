#pragma once
class Dataset;

// Before a student's request is saved: while it appeals against a decision, that is not in legal force, and one that
// was refused or withdrawn brings it into force on its own day.
void UpdateAppealedDecision(Dataset& request);
