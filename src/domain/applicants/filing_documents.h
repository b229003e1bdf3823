// Puts the attachments and the outgoing documents of an application into its file in the records service, and takes a
// document out of it. None of this belongs inside a transaction.
#pragma once

#include "domain/services/records_service/document_actions.h"

class Dataset;

struct AttachmentFiling {
  QString Application = {}, WebId = {}, Year = {};
  QStringList Attachments = {};  // empty = all of that year that belong to no request
  QString RequestId = {};        // set: they become files of the request's document
  QString Name = {};             // of the applicant, for the report
  bool AskOnFailure = false;     // else nothing is shown
};
struct FiledAttachments {
  bool Ok = true;           // also when the application has no file
  bool Unanswered = false;  // by the service or the database: whoever comes next will fare no better
  QStringList Report = {};
  explicit operator bool() const { return Ok; }
};
FiledAttachments FileDocumentToApplicantFile(const AttachmentFiling& filing);

// Registers the undispatched documents that have no reference number yet. Asks before all rows, and reports.
void FileUnfiledDocuments(Dataset& list, bool allRows);

// With ShowError in the case, a failure is shown.
SpslAnswer RemoveDocumentFromSpis(const SpslCase& matter, const SpslId& file, const SpslId& document);

// Whether a filed request can be handed back to the filing office.
struct RequestAttachment {
  QString AttachmentType = {}, RequestType = {};
  QString RequestId = {}, ParentFilingRecord = {};
};
bool IsSeparateRequestAttachment(const RequestAttachment& attachment);
bool IsRequestAttachmentType(const QString& attachmentType, const QString& requestType);

// Sends a stored attachment to the service as the file `fileId` of a document.
struct AttachmentUpload {
  SpslAnswer Answer = {};
  bool Stored = false;  // the service has the file; it may not be with the document yet
};
AttachmentUpload UploadAttachment(const SpslCase& matter, int attachment, const SpslId& document,
                                  const QString& fileId);
