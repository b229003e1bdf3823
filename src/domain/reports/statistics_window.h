// The window "Statistiky": the study office defines lists of counts and of figures computed from them, computes and
// prints them.
#pragma once

void ShowStatistics();
