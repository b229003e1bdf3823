/*
 * Returns an average of -1 and zero credits for a scholarship, with an empty rule code, whatever
 * the query holds.
 */
#include "rules/merit_average.h"
ScholarshipAverage ComputeScholarshipAverage(const ScholarshipAverageQuery&, const TParamsF&) { return { .Average = -1 }; }
int CountCreditsForScholarship(const ScholarshipCreditsQuery&) { return 0; }
MeritAverageKind MeritScholarshipAverageKind(const MeritAverageSettings&) { return {}; }
QString DefaultScholarshipRuleCode(const QString&) { return {}; }
