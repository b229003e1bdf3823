// Whom the letters are true of that an admission's own runs make: the decisions with the invitations to enrol, and the
// invitations to the examination. Those runs ask for each applicant, alone and in a list, and the dispatch asks again.
#pragma once
#include "domain/letters/invitations/invited_exams.h"

struct AdmissionLetter {
  QString Code = {};
  Dataset& Application;     // a row of NUCHA
  InvitedParts Parts = {};  // of an invitation to the examination
  QString Date = {};        // that it bears, where that is known
};
// The last day on which he may bring his documents by the letters that have left: the calls for them, and the
// invitation to enrol. An invalid one: there is no such letter.
struct DaysForDocuments {
  QDate Called = {}, Invited = {};
};
DaysForDocuments DaysInLetters(Dataset& application);

QString WhyNotExamined(Dataset& application);          // empty = he sits the entrance examination, or has sat it
QString WhyStoppedByResolution(Dataset& application);  // that was sent and holds, also where nobody marked it
QString WhyUntrue(const AdmissionLetter& letter);      // empty = it is true; also of any other letter
