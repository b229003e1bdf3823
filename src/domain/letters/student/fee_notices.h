// The notices to pay a fee that is overdue: VYZVP1 in Czech, VYZVP2 in English for a study in a foreign language.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct FeeNotice {
  QString Fee = {};            // POPLATKY.ID; a fee of the letter's study
  QString Study = {};          // empty = the letter's person
  QString Instalment = "SP1";  // or "SP2": which columns of the fee count
  int OutputKind = 4;          // of the fee window; only 4 is a letter
  QString DueDate = {};        // empty = that of the instalment
  QString DaysToPay = "30";
  QString DecisionDelivered = {}, ReceiptMail = {};  // VYZVP2
};
// Else the dean has decided, or nobody had to.
bool IsAssessedByRector(Dataset& fee);

// Without a reference number in the inputs it takes that of the instalment's notice. False: there is no letter, and a
// message has said why.
bool GenerateVYZVP(const LetterInputs& letter, const FeeNotice& notice);
