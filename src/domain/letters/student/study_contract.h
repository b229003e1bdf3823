// SMLOUVA, the contract between a private school and an admitted applicant. It is made for the fine surface.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct StudyContract {
  // PDF files that follow the Czech and the English version in a PDF; a preview is given none.
  QString Attachment = {}, AttachmentEn = {};
  QString LifelongForm = {};  // "D" full-time, "E" combined
  bool Discount = false;
  QImage LogoEn = {};  // the inputs hold the Czech one
};
// An English contract is followed by the Czech one. False: the application has no decision, and nothing was drawn.
bool GenerateSMLOUVA(const LetterInputs& letter, const StudyContract& contract);
