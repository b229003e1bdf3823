// The dialogs that ask how invitations to the entrance examination and its protocols are made: who signs, where and
// when, and their PDF. That of invitations also asks for the examinations and the language.
#pragma once
#include "domain/letters/invitations/invited_exams.h"
#include "domain/letters/options/letter_options.h"
#include "domain/letters/options/signatory.h"

class Dataset;

struct InvitationOptions {
  LetterOptions Letter = {};  // the action, the place with "dne" and "on", the date and the PDF
  TUdaje Signatory = {};
  bool StandsIn = false;  // for the one whose signature the faculty has as a picture
  enum Tongue { Czech, English, OfInstruction } Language = Czech;
  enum Talents { NoTalent, Talent, MilitaryTalent } Examinations = NoTalent;
  InvitedParts::Rounds Round = InvitedParts::AllRounds;
  bool SubstituteOnly = false;
  int FontSize = 9;

  QString DocumentCode() const;
  InvitedParts Parts() const { return { Examinations != NoTalent, SubstituteOnly, Round }; }
  bool InEnglish(const QString& languageOfInstruction) const;
};
// The application, a row of NUCHA, gives the defaults also for the whole list. But where the list has several languages
// of instruction, everybody is to be invited in his own. None: cancelled.
std::optional<InvitationOptions> AskInvitationPrintParams(Dataset& application, bool bulk, bool severalLanguages);

struct ProtocolPrint {
  QString Title = {};
  bool ToPdf = false;  // else to the printer
  bool English = false;
  bool Signed = true;           // else it is a control print, which nobody signs
  bool OffersOddPages = false;  // each one may begin on an odd page
};
struct ProtocolPrintOptions {
  LetterOptions Letter = {};
  TUdaje Signatory = {};
  QString Date = {};  // with its "dne" or "on"
  bool OddPages = false;
};
std::optional<ProtocolPrintOptions> AskPrintSignParams(const ProtocolPrint& print);  // none: cancelled
