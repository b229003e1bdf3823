// The notices that ask an applicant to complete the application.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct MissingElements {
  QString Czech = {}, English = {};
};
void GenerateVYZVOV(const LetterInputs& letter, const MissingElements& missing);

struct SportsDoctorNotice {
  QString ValidUntil = {};  // how long the doctor's confirmation must hold
  QString SubmitBy = {};
};
void GenerateVYZVPR(const LetterInputs& letter, const SportsDoctorNotice& notice);
