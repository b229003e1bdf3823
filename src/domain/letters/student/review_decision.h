// The rector's answer to a student's request for the review of a dean's decision, where no template serves the kind of
// request. It is printed, not stored; the caller opens the printer or its preview.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct ReviewDecision {  // of a row of SPREZKUMY
  QString State = "2";   // 2 approved by the faculty; 8 decided by the rectorate, whose head the letter then has
  QString Kind = {};     // TYP
  QString Result = {};   // M changed, N confirmed, V annulled
  QString Justification = {};
  QString RectorsReference = {};
  QString DeansReference = {}, DecidedOn = {};  // of the decision that is reviewed
};
// It has words only for the reviews of certain decisions, and for a result. A request for anything else gets none.
bool HasWordsFor(const ReviewDecision& review);
void PrintReviewDecision(const LetterInputs& letter, const ReviewDecision& review);
