// Prints one e-mail of the tab "E-maily" into a PDF, and opens it.
#pragma once

class Dataset;

struct EmailTranscript {
  QString Ident = {};       // of the study or application
  Dataset& Emails;          // stands on it: OD, DTPOSLANO, KOMU, SUBJECT, TEXT
  Dataset& Files;           // its attachments: FNAME
  Dataset* Body = nullptr;  // set: its TEXT is printed
};
void PrintEmailTranscript(const EmailTranscript& transcript);
