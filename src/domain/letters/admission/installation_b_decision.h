// The decision on admission at InstallationB, and there the dean's or the rector's answer to a request for its review.
// In the supplementary procedure the letter is only its head, its heading and the signature.
#pragma once
#include "domain/letters/admission/decision_letter.h"

// Abort: the signatory could not be read, and a message has said so.
PrintedDecision PrintInstitutionADecision(const LetterInputs& letter, const DecisionPrint& print,
                                          const DecisionFacts& facts, const QString& rectorateReference);
