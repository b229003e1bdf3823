// "Hromadné zpracování odvolání": the appeals of the list in a grid, each stored when the user leaves its row. The
// appeals program opens it from its main window, the applicant program from its list of appeals; both read their lists
// again afterwards.
#pragma once

void ShowBulkAppealProcessing();
