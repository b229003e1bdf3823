// What a save of an applicant's request writes beside its own row, and what follows the commit: its number in the
// records service, its scan among the attachments, and the marks of its defects.
#pragma once
#include "domain/requests/request_rules.h"
#include "domain/services/records_service/service_gate.h"

struct RequestInHand {
  Dataset& Row;          // of UZADOSTI
  Dataset& Application;  // of NUCHA or AUCHA
  RequestFacts Facts = {};
  SubstituteDetail Detail = {};
  QStringList
      FilingOffice = {};  // the record that it came from, see DocumentRegistration::Given; the sixth is its barcode
  QString Scan = {};      // file to be attached
};

// In the caller's transaction: completes the row, posts it, and writes the application and the copied requests.
void StoreRequest(const RequestInHand& request);

// Other applications may hold copies of a request for a substitute date. They follow their original, and only that is
// decided. In the caller's transaction, with the row of UZADOSTI as it is now.
bool IsCopiedRequest(Dataset& request);
void WriteCopies(Dataset& request);
void DetachCopies(int request);  // whose type was put right, or that goes: they are requests of their own from now on

// For a new one, outside any transaction. Without a reference number the request must not stay: false, and the text
// says why when it is known.
bool RegisterRequest(const RequestInHand& request, QString& whyNot);

// In the caller's transaction, before a request gets the record of the filing office that it came as. Throws when
// another request has it: two users may take the same document over.
void ClaimFilingOfficeRecord(const SpslId& record);

void MarkDefectiveRequest(int request);  // its first attachment shows whether the request has a defect
