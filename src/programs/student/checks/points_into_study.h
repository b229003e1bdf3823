// The window "Výpočty" for several years at once: a series of averages or points of every listed study goes into its
// columns SREZC1 to SREZC8, where reports and filters find it. The main window reads its list again afterwards.
#pragma once

void ShowPointsIntoStudy();
