// The applicant program's window "Zpracování odvolání": one appeal with its documents. There is one, kept from its
// first use on.
#pragma once

class Dataset;

struct AppealToShow {
  QString Application = {};
  Dataset* List = nullptr;  // rows with UPUIDENT: the window moves through them
  bool Edit = false;        // the edit begins at once, where the user may edit
};
void ShowAppealWindow(const AppealToShow& appeal);
