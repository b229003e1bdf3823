// ROZP, the dean's decision that a student must pay the fee for study in a foreign language.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct FeeDecision {
  QString Fee = {};      // POPLATKY.ID; the fee holds the day and the reference number of the decision already
  QString FeeYear = {};  // of the price list, for a fee that has no year itself
  QString Place = {}, PlaceEn = {};
  int CopyNo = 1;  // 1 or 2
  bool TwoCopies = false;
};
void GenerateROZP(const LetterInputs& letter, const FeeDecision& decision);  // the person is the fee's study
