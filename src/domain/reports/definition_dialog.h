// The window in which a report is defined: its name, the section to be edited, saving, and a trial run. The chooser
// opens it for a new report and for a stored one.
#pragma once
#include "domain/reports/layout_text.h"

// Changes the bands of the report; what is not saved is lost with them. After each save `listed` gets the number and
// name of the report, and says whether the chooser's list shows it.
void EditReportDefinition(InformaceOSestavach& report, const ReportDefinition& definition,
                          const std::function<bool(int rid, const QString& name)>& listed);
