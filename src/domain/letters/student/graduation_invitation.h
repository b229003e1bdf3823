// The invitation of a graduate to the ceremony at which the diplomas are handed over.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

void GeneratePOZVPROM(const LetterInputs& letter);  // the day and time are the study's; without them it throws Error
