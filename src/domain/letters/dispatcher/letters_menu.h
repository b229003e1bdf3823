// The menu "Písemnosti" of the student and applicant main windows.
#pragma once
#include "platform/ui/forms.h"

class Dataset;

struct LettersMenuHandlers {
  // Students: "Výzva - nová" and "Výzva - oprava". At the university each kind of call has its item for a new one.
  std::function<void(const QString& code)> NewCall = {};
  std::function<void()> CorrectCall = {};
  std::function<void()> DeanStatement = {};  // applicants: STANDEKOD
};
// A menu that has items is left as it is. The list becomes DocumentActionList.
void BuildLettersMenu(TMenuItem& menu, Dataset& list, const LettersMenuHandlers& handlers = {});
