// By which way a document goes: the default of its type, the proposal for an automatic choice, and the rule that an
// applicant who owes documents gets his decision only in person. Types are numbered 1 to 17; -1 is the automatic one.
#pragma once
#include "domain/documents/dispatch/contact_data.h"

class Dataset;

struct DispatchChoice {
  int Current = -1;
  Dataset& Row;  // of the person in the main list
  QString DocType = {};
  bool Quiet = false;  // an automatic choice takes the default without testing for a data box
  bool ShowErrors = true;
  bool Repeated = false;  // a repeated dispatch keeps the chosen type without a question
};
struct ResolvedDispatch {
  int Type = 0;          // 0 = nothing is to be dispatched
  bool Changed = false;  // the user was asked about the default
  QString Message = {};
};
ResolvedDispatch ResolveDispatchType(const DispatchChoice& choice);

struct ProposedDispatch {
  int Type = -1;
  bool ByRecordsService = false;  // texts then say "vypravení", not "doručení"
  QString DataBox = {};           // the verified one
  QString Unverified = {};        // why nobody knows whether he has one: by post the letter would not be delivered then
};
ProposedDispatch ProposeDispatchType(int deliveryId, const ContactData& contact, bool useRoute = true);

bool IsAdmissionDecision(const QString& documentType);
// A doctoral document, such as the appointment of a supervisor, goes to the employee whom it concerns.
bool IsForEmployee(const QString& documentType);
bool DecisionNeedsDocuments(Dataset& deliveryRow);

struct AdmissionResult;
bool DocumentsMissingAfterDeadline(const AdmissionResult& result);
bool PodkladyDodany(const AdmissionResult& result, bool flagA = true, bool flagB = true);  // it counts as an admission
