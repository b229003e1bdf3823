// For the faculty whose applicants choose pairs of half-fields, each with its own limit and capacity: which
// applications still have a partner, and how each ranks in its half-field.
#pragma once
class Dataset;

void OpenHalfFieldRanking(int round);  // 1 and 2 = the rounds of the examination, 3 = the admission

// Before decisions: points may have been put right, and applications stopped, since the pairs were chosen. Somebody is
// admitted to one half only, or refused with a pair that the capacities of both halves would take.
bool ConfirmLoneHalves(Dataset& list);
bool ConfirmPassedPairs(Dataset& list);
