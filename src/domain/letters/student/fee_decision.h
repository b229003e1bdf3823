// ROZP, the dean's decision that a student must pay the fee for study in a foreign language.
#pragma once
#include "domain/fees/price_list.h"
#include "domain/letters/engine/letter_inputs.h"

// By the price list of the year in which the student was admitted, which often holds for all his study, or by that of
// the fee. Of the two the one that is assessed. None when neither has a price for his study.
std::optional<FeePrice> FindPublishedPrice(const LetterPerson& student, Dataset& fee);

struct FeeDecision {
  QString Fee = {};      // POPLATKY.ID; the fee holds the day and the reference number of the decision already
  QString FeeYear = {};  // of the price list, for a fee that has no year itself
  QString Place = {}, PlaceEn = {};
  int CopyNo = 1;  // 1 or 2
  bool TwoCopies = false;
};
void GenerateROZP(const LetterInputs& letter, const FeeDecision& decision);  // the person is the fee's study
