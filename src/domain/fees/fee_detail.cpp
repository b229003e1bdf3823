/*
 * Picks a fee window, shows it modally and returns the fee number that the window reports.
 */
#include "domain/fees/fee_detail.h"

#include "domain/fees/client_fee_window.h"
#include "domain/fees/generic_fee_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// The rvalue reference binds a temporary, which lives until SavedFee has been read.
static int SavedIn(FeeDetailWindow&& window) {
  window.ShowModal();
  return window.SavedFee();
}

int EditujPop(const FeeDetailRequest& request) { return SavedIn(TFPopEdit(request)); }

int EditujPopVQ(const FeeDetailRequest& request) { return SavedIn(TFPopEditVQ(request)); }

int ShowFeeDetail(const FeeDetailRequest& request) {
  const bool ofUniversity = (AtUniversity() || RunningProgram == 'O') && request.CopyOf == 0;
  return ofUniversity ? EditujPopVQ(request) : EditujPop(request);
}
