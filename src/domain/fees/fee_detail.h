// The two windows that show and edit one fee: that of the university's own installation, and the generic one of all
// others. The fee lists of the three programs open them here, and read their rows again afterwards.
#pragma once

struct FeeDetailRequest {
  int Fee = 0;     // 0 = a new one
  int Payer = 0;   // of a new fee: the study or application
  int CopyOf = 0;  // a new fee like this one, for the same payer
  bool Editable = false;
  bool OnlyConsolidation = false;  // it is a consolidation fee, or is to become one
};

// Each gives the fee that was saved; 0 = none.
int EditujPop(const FeeDetailRequest& request);
int EditujPopVQ(const FeeDetailRequest& request);
int ShowFeeDetail(const FeeDetailRequest& request);  // in the window of the installation; a copy in the generic one
