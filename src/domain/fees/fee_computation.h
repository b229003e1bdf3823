// Runs the steps of the yearly computation of fees in the progress window: all three from the fees menu, one at a time
// from the test panel of the fees overview.
#pragma once

struct FeeComputation {
  bool Obligations = true, Instalments = true, Refunds = true;
  bool BySims = false;
  bool WaitsForUser = false;  // for "Pracuj" before it, and for "Zmiz" after it
};

enum class ComputationEnd { NotStarted, Interrupted, Finished };
// Throws what stopped it; what was stored until then stays.
ComputationEnd RunFeeComputation(const FeeComputation& computation);

void RequireFeesYear();  // when the calendar names none, says so and takes the current year
