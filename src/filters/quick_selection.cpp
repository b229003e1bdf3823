/*
 * Each function here returns at once and leaves its arguments untouched.
 */
#include "filters/quick_selection.h"

void ShowQuickSelection(const QuickList&) {}
void RVObnovGrid(const std::optional<QString>&) {}
void LoadControlAgentItems() {}
void QuickSelectionState(QuickState) {}
