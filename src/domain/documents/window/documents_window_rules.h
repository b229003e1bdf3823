// What the user may do with the current row of the documents window, in each of the three programs.
#pragma once

class Dataset;

struct DocumentFacts {            // about the person and the row, beyond its columns
  bool ServiceForPerson = false;  // the records service is in use at his faculty
  bool KeepsFile = false;
  bool Admitted = false;  // an applicant
  bool Redispatchable = false;
};

struct DocumentActions {
  bool View = false, ChooseCopy = false, ViewReceipt = false, ViewNotice = false;
  bool Upload = false, Reserve = false, Delete = false, Transcribe = false;
  bool Dispatch = false, ChooseDispatch = false;
  bool OnlyHandover = false;  // the choice offers nothing else
  QString DispatchCaption = "Doručení";
  bool Cancel = false, Restores = false;  // the latter: the command takes the cancellation of a call back
  bool LegalForce = false, Email = false, PrintCall = false;
};
DocumentActions AllowedDocumentActions(Dataset& deliveries, const DocumentFacts& facts);  // of OpenDeliveryList

bool MayActOnAppeals();  // false for a role of the appeals program that only looks
// Elsewhere than at the university the office has posted it, and records its delivery when the receipt comes back. A
// day that was mistyped is put right in the same way.
bool MayRecordReceipt(Dataset& deliveries);
// There one that was printed alone is not recorded as sent. The receipt of today's letter cannot have come back.
bool MayHaveBeenPosted(Dataset& deliveries);
