// The dialog that asks how decisions on admission are made: which one, its date and place, who signs, its copies and
// its PDF. It offers the values of its last use again while the user's faculty stays the same.
#pragma once
#include "domain/letters/admission/decision_page.h"
#include "domain/letters/options/letter_options.h"
#include "domain/letters/options/signatory.h"

class Dataset;

inline const QString kHandledByReferent = "REFERENT";  // stands for the name of each application's referent

struct DecisionOptions {
  // The action, language, fitting, copies, place, date, PDF and contract; AdministeredBy handles the matter.
  LetterOptions Letter = {};
  DecisionKind Kind = DecisionKind::FirstInstance;
  std::optional<TUdaje> Signatory = {};  // none: the dean of each application's faculty
  bool InviteToEnrol = true;             // those who are admitted but lack documents
  bool DateOfApplication = true;         // wins over the dialog's, where it is filled
  bool ConformedOnPaper = false, ConformedElectronically = false;
  bool CheckDataBoxes = true, Letterhead = false, Contract = false;
  QString Attachments = {};
};
// For a row of NUCHA, or without one for the whole list. None: cancelled.
std::optional<DecisionOptions> ShowDecisionDataDialog(Dataset* application);

// The document that an application gets: "ROZH" or "POZVZAP", with "D" or "2" behind it for the later kinds.
QString DecisionDocumentCode(Dataset& application, DecisionKind kind, bool inviteToEnrol);
void ForgetDecisionDialogValues();
