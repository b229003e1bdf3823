// The controls in which the dialogs of decisions and invitations show and choose the officer who signs.
#pragma once
#include "domain/letters/options/signatory.h"
#include "platform/ui/forms.h"

struct SignatoryPanel {  // a member of the window
  UI(TLabel, LPodpisJmeno, LFunkce, LFunkceA)
  UI(TEdit, ePodpisJmeno, eFunkce, eFunkceA)
  UI(TSpeedButton, bPodpis)
  std::function<QString()> Faculty, PrintDate;

  SignatoryPanel();
  std::vector<Items> Rows();  // for Lines
  void Show(const TUdaje& officer);
  TUdaje Officer() const;  // as typed
  bool Confirmed();        // he holds the office on the day of the print, or the user wants him all the same

 private:
  TUdaje shown_;
};
