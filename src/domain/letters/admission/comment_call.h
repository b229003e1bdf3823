// VYZVOP: before the rector decides on an appeal, the appellant may comment on the documents. Always in Czech.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

// A signer with both functions signs for the head in place of the head's usual deputy.
void GenerateVYZVOP(const LetterInputs& letter);
bool WasCommentCallSent(const QString& application);  // and may not be made again
