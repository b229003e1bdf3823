// Sizes a window to its grid and keeps it on the desktop.
#pragma once
#include "platform/ui/forms.h"

struct DataGrid;
struct TForm;

void FitFormToGridColumns(TForm& form, DataGrid& grid, int minWidth);

void FitFormToDesktop(TForm& form);  // one that was placed by code
