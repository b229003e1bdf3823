#include "domain/fees/fee_detail.h"

#include "domain/fees/client_fee_window.h"
#include "domain/fees/generic_fee_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

void EditujPop(const FeeDetailRequest& request) { TFPopEdit(request).ShowModal(); }

void EditujPopVQ(const FeeDetailRequest& request) { TFPopEditVQ(request).ShowModal(); }

void ShowFeeDetail(const FeeDetailRequest& request) {
  const bool ofUniversity = (AtUniversity() || RunningProgram == 'O') && request.CopyOf == 0;
  ofUniversity ? EditujPopVQ(request) : EditujPop(request);
}
