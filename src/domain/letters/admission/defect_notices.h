// The calls to remove the defects of a submission: VYZVOO of an appeal, VYZVOPR of a request to waive the examination.
#pragma once
#include "domain/letters/options/letter_options.h"

// Always in Czech. The appeals program writes to the appeal's address and under the rectorate's footer.
struct AppealDefectNotice {
  QString Appealed = {}, Decided = {}, Decision = {};  // two days, and the reference number of the decision
  QString Days = {};
  QString PlaceAndDate = {};
  AppealDefect PowerOfAttorney = {}, Reasons = {}, Signature = {};
  LetterSigner Holder = {}, Deputy = {};  // of the office, and who signs on his behalf, if anybody
};
void PrintAppealDefectNotice(const LetterInputs& letter, const AppealDefectNotice& notice);

void PrintWaiverDefectNotice(const LetterInputs& letter, const Wording& documents);  // that are to be supplied
