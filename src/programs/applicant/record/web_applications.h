// Finds the applications filled in on the web, whether they were taken over or not, and changes their state.
#pragma once

void ShowWebApplicationCancellation(const QString& faculty, bool allowActions);
