// STUDPOTV: the bilingual certificate of acceptance that a foreign applicant needs for a visa.
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct AcceptanceCertificate {  // the letter's AdministeredBy is the contact person
  QString PlaceAndDate = {};
  QString StayFrom = {}, StayTo = {};
  QString Enrolment = {}, Scholarship = {};
};
void PrintAcceptanceCertificate(const LetterInputs& letter, const AcceptanceCertificate& certificate);
