// The base of nearly every window: it opens at the user's zoom, and keeps how he arranged the columns of its grids.
//
// Sizes that a constructor gives are those without zoom: the window takes the zoom when it is first shown. Code that
// sizes something later uses ZoomSize.
#pragma once
#include "shell/control_classes.h"
#include "shell/grid_classes.h"

struct TVanteroForm : TForm {
  int MyFormZoomCount = 0;  // the zoom level that it has
  using TForm::TForm;
  // resetApplied: the next opening takes the layouts anew, as another role has them.
  void SaveGridLayouts(bool resetApplied = false);

 protected:
  void Built() override;
  void Showing() override;
  void DoClose() override;
  bool Minimizing() override;
  void Restored() override;
};

double GridZoomRatio(const TControl& grid);  // of its window; saved widths are those without zoom
