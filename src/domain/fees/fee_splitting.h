// Makes two fees of one, the second due in January. The pairing windows of one installation offer it.
#pragma once

enum class SplitRule {
  Fs,      // two halves, and a charge for the split as a third fee
  Formula  // the charge is part of the halves
};

// All or nothing; throws Error with the reason.
void SplitFeeIntoTwoFees(int fee, SplitRule rule);
