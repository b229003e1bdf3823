// The history of a study and its person, row by row ("Průběh studia"). Its query also stands behind the main window's
// tab "Průběh", so the window is made with that.
#pragma once
#include "shell/base_window.h"

struct THistEdit : TVanteroForm {
  UI(TOraQuery, QHist)
  bool AllowHistoryInsert = false;  // set around an insert or delete: the grid itself never does either
  THistEdit();
};
THistEdit& HistoryEditor();  // made on first use

void ShowStudyHistoryAt(int hid = 0);  // reads the history again; the cursor stands on the row, 0 = on the first one
