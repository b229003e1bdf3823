// The page on which an admitted applicant signs that he has collected the decision and will not appeal.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

void PrintReceiptAndWaiver(const LetterInputs& letter);  // on a new fine page
