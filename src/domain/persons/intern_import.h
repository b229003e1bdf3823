// "Import stážistů": the requests that trainees filed on the web. For a new one the main window begins a study, and
// once that is saved the stay is recorded and the request closed.
#pragma once

struct InternTransfer {
  int Request = 0;          // STID
  QString Key = {};         // the birth number in ten characters, then the request
  QString MailMarker = {};  // of a faulty address
  QStringList Lines = {};   // the column of the study in 30 characters, then its value
};
inline std::optional<InternTransfer> CurrentIntern;  // while the import waits for the study to be saved
inline std::function<void()> BeginInternStudy;       // of CurrentIntern; the main window sets it

void ShowInternImport();
void ReturnToInternImport(int study);  // it was saved
