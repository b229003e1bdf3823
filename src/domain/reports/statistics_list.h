// The printed form of a user's statistic: a caption on the left and a number on the right of every line.
#pragma once
#include "domain/reports/output_targets.h"

std::unique_ptr<Printable> PrintableStatistic(Dataset& rows);  // rows of HOVADINY, in their order
