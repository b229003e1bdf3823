// Asks which document the web application is to print about the marked subjects.
#pragma once

struct SubjectDocument {
  QString Kind = {};        // as the web application calls it
  QString FileSuffix = {};  // "_char"
  bool English = false;
  bool OfEnrolmentYear = false;  // else as the subject is in the current academic year
};
std::optional<SubjectDocument> AskSubjectDocumentPrint(int currentYear);  // none = cancelled
