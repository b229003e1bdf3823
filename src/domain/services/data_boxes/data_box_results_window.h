// The data boxes of the persons in the main window's list, each beside the person to whom it is linked.
#pragma once

void VerifyDataBoxesBulk(bool allRows = true);  // those that wait for a clerk, who confirms or rejects them here
void ShowDataBoxBlacklist();                    // those that were rejected or are not valid
