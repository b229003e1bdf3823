// The refunds of fees, which the fees menus offer. Neither their amounts nor their bank file are known to the programs.
#pragma once

enum class RefundsTo { Faculties, Applicants };
bool PrepareFeeRefunds(RefundsTo to);  // says that it is not done, changes nothing, and answers false
