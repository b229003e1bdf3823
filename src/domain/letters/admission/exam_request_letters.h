// The answers to an applicant's requests about the entrance examination: ROZHNT settles the one for another date,
// ROZHUP grants its waiver. The letter's AdministeredBy answers for the counterpart.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct RequestLetter {
  bool Original = true, MarkCopy = false;
  QString HandledBy = {};
};

struct ExamDateRequest {
  QString Delivered = {};
  int Result = 0;     // 1 late, 2 no serious reasons, 3 granted once already; else granted
  QString Date = {};  // of the regular examination (1), or of the letter that granted the first other date (3)
  QString Reasons = {}, ReviewHandledBy = {};
};
// Its body is Czech only: the English letter is a head and a signature.
void PrintExamDateRequestSettlement(const LetterInputs& letter, const RequestLetter& copy,
                                    const ExamDateRequest& request);
void PrintExamWaiverDecision(const LetterInputs& letter, const RequestLetter& copy);
