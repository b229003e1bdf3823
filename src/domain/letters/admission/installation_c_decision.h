// The decision of admission at InstallationC, to a degree programme or to lifelong learning. It always admits.
#pragma once
#include "domain/letters/admission/decision_page.h"

int PrintInstitutionCAdmissionDecision(const LetterInputs& letter, const DecisionPrint& print);  // its pages
