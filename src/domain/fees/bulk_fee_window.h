// "Hromadné generování poplatků": one other fee for every study or application in the filter. The main windows open it.
#pragma once

void OpenBulkFees();
