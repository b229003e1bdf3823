// What a save of an applicant's request writes beside its own row, and what follows the commit: its number in the
// records service, its scan among the attachments, and the marks of its defects.
#pragma once
#include "domain/requests/request_rules.h"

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

// For a new one, outside any transaction. Without a reference number the request must not stay: false, and the text
// says why when it is known.
bool RegisterRequest(const RequestInHand& request, QString& whyNot);

void MarkDefectiveRequest(int request);  // its first attachment shows whether the request has a defect
