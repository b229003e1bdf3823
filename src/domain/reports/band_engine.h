// Walks the rows of a report through its bands onto pages: opens and closes groups, counts and sums, breaks pages.
#pragma once
#include "domain/reports/report_pages.h"
#include "domain/reports/report_queries.h"

// Throws NothingToPrint when head and foot leave no room, RunEnded, and whatever the data throw.
void RunReportBands(ReportData& data, ReportPages& pages);
