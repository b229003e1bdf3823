// The dialog that asks how invitations to the entrance examination are made: to which examinations, in which language,
// who signs, where and when, and their PDF.
#pragma once
#include "domain/letters/options/letter_options.h"
#include "domain/letters/options/signatory.h"

class Dataset;

struct InvitationOptions {
  LetterOptions Letter = {};  // the action, the place with "dne" and "on", the date and the PDF
  TUdaje Signatory = {};
  enum Tongue { Czech, English, OfInstruction } Language = Czech;
  enum Talents { NoTalent, Talent, MilitaryTalent } Examinations = NoTalent;
  enum Rounds { AllRounds, FirstRound, SecondRound } Round = AllRounds;
  bool SubstituteOnly = false;
  int FontSize = 9;

  QString DocumentCode() const;
  bool InEnglish(const QString& languageOfInstruction) const;
};
// The application, a row of NUCHA, gives the defaults also for the whole list. None: cancelled.
std::optional<InvitationOptions> AskInvitationPrintParams(Dataset& application, bool bulk);
