// "Převod uchazečů": chooses which admitted applications become studies and with which values, and transfers them one
// by one. The menu "Výpočty" opens it.
#pragma once

bool TransferAdmittedApplicants(int year);  // of the admission; true when somebody was transferred
