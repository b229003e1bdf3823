// The final PDF of a decision on an appeal: its number from the records service, its delivery, and the hand-over.
#pragma once

class Dataset;
struct ReportPrint;

bool IsNumberedByRecordsService(Dataset& appeal);

// Draws these exemplars into the open PDF and returns the pages of the original.
using DecisionLayout = std::function<int(const std::vector<int>& exemplars, const QString& reference)>;
// For the current row. True when the decision is stored; the user, or the bulk run, is told how it ended.
bool StoreAppealDecision(const ReportPrint& print, const std::vector<int>& exemplars, const DecisionLayout& layout);
