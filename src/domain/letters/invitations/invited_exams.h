// To which parts of the entrance examination a letter invites an applicant.
#pragma once
#include "domain/letters/invitations/invitation.h"

class Dataset;

struct InvitedParts {
  bool Talent = false, SubstituteOnly = false;
  enum Rounds { AllRounds, FirstRound, SecondRound } Round = AllRounds;

  static InvitedParts OfCode(const QString& code);  // as far as the type of the letter tells
};
// Of a row of NUCHA. Loads AdmissionParams.
std::vector<InvitedExam> InvitedExams(Dataset& application, const InvitedParts& parts, bool english);
// The part is recognised, or it is the test of Czech and he is a Czech. AdmissionParams are those of his field.
bool IsExemptFromPart(Dataset& application, int part);
bool IsSubstituteTerm(Dataset& application, int term);
