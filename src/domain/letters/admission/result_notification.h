// Tells an applicant who has passed what he must still prove before the dean can admit him, and where to enrol.
#pragma once
#include "domain/letters/admission/decision_page.h"
#include "domain/letters/admission/decision_statements.h"

struct EnrolmentAppointment {
  QString DateTime = {};  // the date, "*" and the time; empty = none
  QString Room = {}, Building = {};
};
QDate LastDayForDocuments(Dataset& application);  // that the letter names
// Returns the number of its pages.
int PrintResultNotification(const LetterInputs& letter, const DecisionPrint& print, const DecisionFacts& facts,
                            const EnrolmentAppointment& enrolment);
