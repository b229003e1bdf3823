// The window "Žádosti", in which one request of an applicant is entered, corrected or looked at. The documents of an
// application open it, and the filing office for a request that it takes over.
#pragma once

struct RequestToRecord {
  int Application = 0;  // current or archived
  int Id = 0;           // 0 = a new one
  bool ReadOnly = false;
  bool Docked = true;  // from the documents of a main window
  // Of a new one:
  QString Reference = {};
  QDateTime Received = {};
  // The record of the filing office that it came from: its id and source word, -, order and year in the registry,
  // barcode.
  QStringList FilingOffice = {};
};
// Shows the window, and does what follows a save: marks of defects, the mail about a granted enrolment. Returns the
// request that was saved; 0 = none.
int RecordRequest(const RequestToRecord& request);
