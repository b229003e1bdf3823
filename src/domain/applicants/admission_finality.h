// Whether the result of an admission is final. Decisions and their dispatch ask here.
#pragma once

struct AdmissionResult {
  // UFAK, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM, UPRIJAT.
  QString Faculty = {}, Result = {}, Supplementary = {}, Review = {}, Admitted = {};
  QString Application = {};
};
// The faculty may have entered that of its next admission since.
bool IsBeforeDeadlineForDocuments(const AdmissionResult& result);
bool IsAdmissionFinal(const AdmissionResult& result, const QString& documentCode);  // for a decision of that document
bool IsAdmissionFinal(const QString& applicant, const QString& documentCode);
