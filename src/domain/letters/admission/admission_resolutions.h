// The dean's resolutions that discontinue an admissions procedure: USNENP the fee was not paid, USNEPP the application
// came late, USNEZP it was withdrawn, USNEZR its defects were not removed.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct AdmissionResolution {
  bool Original = true;   // else the counterpart, which names who answers for the text
  bool MarkCopy = false;  // "ORIGINÁL", "STEJNOPIS" or "Translation" at the top
  bool FitOnOnePage = false;
  QString DeliveredToFaculty = {};  // USNEPP: the application; USNEZP: its withdrawal
  QString HandedToPost = {};        // USNEPP
  // USNEZR: what the application lacked, and the delivered notice VYZVOV that said so.
  QString Missing = {}, MissingEn = {};
  QString NoticeReference = {}, NoticeDelivered = {};
};
// Fitting leaves no pages behind and keeps the stamp and the watermark of the open page.
void GenerateUSNE(const LetterInputs& letter, const AdmissionResolution& resolution);
