// The base of nearly every window: it opens at the user's zoom, stays on the desktop and keeps the column layouts of
// its grids.
#pragma once
#include "shell/control_classes.h"
#include "shell/grid_classes.h"

struct TVanteroForm : TForm {
  int MyMenuZoomCount = 0;    // zoom that its menus show
  int MyFormZoomCount = 0;    // steps by which it is scaled
  bool FirstActivate = true;  // until the end of the first activation
  using TForm::TForm;
  void MyZoomForm();                                // to the user's zoom
  void SaveGridLayouts(bool resetApplied = false);  // resetApplied: the grids take their layouts anew when they open next

 protected:
  void Built() override;
  void DoClose() override;
  void Activated() override;
  bool Minimizing() override;
};

inline bool StayOnTopSwitch = false;         // windows that open stand above a window that stays on top
inline bool BatchWindowShown = false;        // likewise, while a batch window is shown
double GridZoomRatio(const TControl& grid);  // saved widths are those without zoom
