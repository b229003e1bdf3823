// Connects the commands that make letters: the menu "Písemnosti", the decisions and the invitations.
#include "domain/letters/dispatcher/letters_menu.h"
#include "programs/applicant/admission/closing_letters.h"
#include "programs/applicant/admission/exam_invitations.h"
#include "programs/applicant/window/applicant_window.h"

// Builds the click handler for one letter command. In bulk the list tab is shown before the
// letters are made, and a result of 0 ends the handler without refreshing anything.
static auto Making(TFUchazec& window, int (*make)(Dataset& list, bool bulk), bool bulk) {
  return [&window, make, bulk](TComponent*) {
    if (bulk) window.ShowListTab();
    if (make(window.QUchaVyber, bulk) == 0) return;
    RefreshApplicantSelection();
    window.RefreshTabs();
  };
}

// The handlers keep a reference to the window, so it must outlive them.
static const ApplicantCommands commands([](TFUchazec& f) {
  BuildLettersMenu(f.MPisemnosti, f.QUchaVyber, { .DeanStatement = [&f] { f.bTiskStanDekOd.OnClick(nullptr); } });
  f.MTisk1Rozh.OnClick = Making(f, MakeDecisionLetters, false);
  f.MTiskRozh.OnClick = Making(f, MakeDecisionLetters, true);
  f.MTisk1Pozv.OnClick = Making(f, MakeExamInvitations, false);
  f.MTiskPozv.OnClick = Making(f, MakeExamInvitations, true);
});
