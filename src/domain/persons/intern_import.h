// Takes trainees over from the web: for each one the main window begins a new study.
#pragma once

struct InternTransfer {
  QString Key = {};         // of the application
  QString MailMarker = {};  // its UCHMAIL
  QStringList Lines = {};   // "S" and the item in 30 characters, then its value
};
inline std::optional<InternTransfer> CurrentIntern;  // while the import waits for the study to be saved

void ReturnToInternImport(int study);  // it was saved
