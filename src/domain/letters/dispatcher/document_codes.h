// What the tables of document codes share among themselves. For dispatcher/ only.
#pragma once
#include "domain/letters/dispatcher/letter_run.h"

void OfferRemembered(LetterRun& run);
// Refuses a letter that was started without the record that it is about. `window` is a genitive: "poplatku".
void RequireCaller(const LetterRun& run, bool given, const QString& window);
QString TypedInTemplate(const LetterOptions& options);  // for LetterCode::Typed
bool HasDispatchedDecision(const LetterPerson& applicant);

void AddFeeAndScholarshipCodes(LetterCodes& codes);
void AddDefectNoticeCodes(LetterCodes& codes);  // VYZVOO and VYZVOPR, of applicants only
