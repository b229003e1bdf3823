// The first window of the programs: progress of the start, the notice board, then it steps aside for the main window
// and ends the program after it. It also reads this computer's settings at the start and keeps them at the end.
#pragma once
#include "platform/ui/forms.h"

struct TFKorvel : TForm {
  UI(TMemo, mmoInfo)
  UI(TProgressBar, Gauge)
  UI(TPanel, pnlBottom)
  UI(TButton, btnOKBtn)
  UI(TMemo, mmoInfoHidden)
  TFKorvel();
  void StartSTUDENT();  // the first idle moment: waits until the notice is read, or shows the main window at once

  void FormShow();
  bool FormCloseQuery();
  void FormClose();
  void btnOKBtnClick(TComponent* sender);
};
inline TFKorvel* FKorvel = nullptr;
