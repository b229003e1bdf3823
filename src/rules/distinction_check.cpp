/*
 * Returns a value-initialised Distinction and reads neither the dataset nor the query.
 */
#include "rules/distinction_check.h"
Distinction CheckDistinctionConditions(Dataset&, const DistinctionQuery&) { return {}; }
