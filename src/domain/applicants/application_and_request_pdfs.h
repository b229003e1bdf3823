// The printed application and the PDF of a request become attachments, and go into the applicant's file in the records
// service. Both functions show what goes wrong; neither belongs inside a transaction.
#pragma once

#include "domain/applicants/file_registration.h"

// Right after the file was made. The row is one of PRIHLASKA or NUCHA. An application that has its PDF is left alone.
void FileApplicationPdf(Dataset& application, const QString& referenceNumber,
                        const FilingOfficeRecord& filingOffice = {});

QString AttachmentTypeOfRequest(const QString& requestType);

struct RequestPdf {
  QString FileName = {};  // empty: the attachment has no file
  QString RequestId = {}, RequestType = {}, RequestTypeName = {};
  QString ReferenceNumber = {}, Barcode = {};  // of the request in the records service
  FilingOfficeRecord FilingOffice = {};        // set: the request came from there
};
bool StoreRequestPdfAsAttachment(Dataset& application, const RequestPdf& request);
