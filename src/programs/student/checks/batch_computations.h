// The window "Výpočty": one average, sum of points, count or fulfilment for the studies of the main window, stored in
// their rows. The main window reads its list again afterwards.
#pragma once

void ShowBatchComputations(bool currentOnly);
