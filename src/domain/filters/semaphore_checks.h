// The numbered checks of the main window, the "semafor": ready conditions that are counted over its agenda. A check
// that finds something can be applied as a quick selection, by its button there or on the page "Semafor" of the quick
// selection.
#pragma once
#include "domain/filters/quick_selection_list.h"

inline constexpr int SemaphoreChecks = 20;  // at most
int SemaphoreChecksOfAgenda();
inline std::vector<TPolozka_Row> Semafor;  // the check n at place n - 1
void LoadSemaforItems();                   // at every login; shows its own errors

struct SemaphoreBar {
  TToolBar* Buttons = nullptr;      // of the main window: the button n for the check n
  TControl* Recount = nullptr;      // the button that counts them again
  TMemo* Progress = nullptr;        // while the program starts
  TMemo* ProgressHidden = nullptr;  // holds what Progress shows again afterwards
};
void KontrolySemafor(const SemaphoreBar& bar);  // counts all checks and lights their buttons

// The click on a button of the main window, whose name ends in the number, as in b07. False = nothing was applied.
bool ApplySemaforFromMainWindow(const QuickList& list, const TComponent& button);

struct SemaphorePage {
  UI(TTabSheet, tsSemafor)
  Numbered<TRadioButton, SemaphoreChecks, 2> rb{ "rb" };
  Numbered<TShape, SemaphoreChecks, 2> b{ "b" };  // lit like the buttons of the main window
  Item ChecksPage();
  void ShowSemaphore();                                  // as it was counted last
  std::optional<QuickChoice> PrepareSemaforSelection();  // none = nothing is chosen, and the user was told
};
