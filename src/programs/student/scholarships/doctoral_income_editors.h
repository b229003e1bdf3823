// The three small dialogs of the window "Doktorský studijní příjem". Each saves its record and marks the decisions that
// rest on it to be confirmed again. An id of 0 enters a new record; the answer is the saved one's id, or 0.
#pragma once

int EditDoctoralDecision(int study, int id);
int EditSurcharge(int decision, int id);
int EditDoctoralIncome(int study, int id);

// Inside a transaction that changes what a decision rests on.
void ReopenDecision(int decision);  // throws when it has been dispatched
void ReopenDecisionsOfStudy(int study);
// Afterwards: proposals that were not paid out yet take the changed amounts. Names the months that were.
QString PassSurchargesOn(int decision);
