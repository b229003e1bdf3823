// The letters that the fee windows issue.
#pragma once

class Dataset;

// The decisions ROZP: of one fee, or of all these. Returns when they are made or the user has given up.
void IssueFeeDecisions(const std::vector<int>& fees, bool wholeList);
// The call for payment VYZVP1 or VYZVP2, of a row of POPLATKY.
void IssueFeeCall(const QString& code, Dataset& fee);
QString WhyNoFeeCall(Dataset& fee);  // empty = something of it is owed
