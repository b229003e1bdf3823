// What the office is asked before a list gets decisions, or is chosen from: points may have come, but lie where the
// command does not see them, and a place may have gone to somebody else.
#pragma once
class Dataset;

// Nobody is told yet that he did not come, as long as the faculty enters results. One installation sends no refusals.
bool IsTooEarlyToDecide(Dataset& application);
// Before decisions: an examination that has been held, and of which nobody of the field has points yet, would be
// told as missed. So would be a forgotten average of the school as too few points, and one to which the applicant
// was never invited. `selects`: before those are chosen who go on to the next round.
bool ConfirmMissingPoints(Dataset& list, bool selects = false);
// Likewise a part that was recognised and has got no points, for want of which the applicant would be refused.
bool ConfirmRecognisedParts(Dataset& list);
// Likewise of those who are admitted: the committee's correction or that of a test has taken away points that they
// need.
bool ConfirmLoweredPoints(Dataset& list);
// Likewise where places decide: after the bulk admission somebody has sat a substitute term, or a test was corrected;
// or that admission was forgotten.
bool ConfirmPassedOver(Dataset& list);
