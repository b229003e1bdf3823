// The window "Příprava tisku": the user chooses the form of the output and what is printed, starts it, turns the pages
// of the preview and may interrupt it. The chooser, the definition dialog and the statistics open it.
#pragma once
#include "domain/reports/layout_text.h"

class Dataset;

// Runs the bands that the report holds now, saved or not. Its filter buttons change the report's conditions.
void RunStoredReport(InformaceOSestavach& report, const ReportDefinition& definition);
void PrintStatisticsRows(Dataset& rows, const QString& title);  // rows of HOVADINY

bool OpenReportFilterDialog(tCo agenda);  // false = the agenda has no filters

// What that dialog sets ends with the window that is shown here: the main list, and the commands on it, keep their own.
void ShowWithOwnFilters(const std::function<void()>& show);
