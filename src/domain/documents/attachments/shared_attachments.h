// What follows when a compulsory attachment of an application is cancelled or changed: the applicant is asked for it
// again, and his other applications are marked for a new count of their documents.
#pragma once
#include "domain/documents/attachments/attachment_approval.h"

struct CancelledAttachment {
  int Application = 0;
  QString Type = {}, FileName = {}, ReferenceNumber = {};
};
void SendAttachmentCancelledMail(const CancelledAttachment& attachment);  // tells the user whether it is queued

// Returns how many other applications were marked; nothing after a failure, which has been shown.
std::optional<int> MarkSharedAttachmentRecompute(const SharingApplications& sharing, const QString& attachmentType,
                                                 int application);

// The admission office counts an application's documents anew after the rectorate or the study office has decided on
// one that it asks for. False = it does not.
bool MarkDocumentsForFaculty(int application, const QString& attachmentType);

// Some attachments are compulsory for foreigners only: his open applications wait for a new count of their documents. A
// part of the transaction that changes the person's citizenship; throws.
void MarkDocumentsOfForeigner(int person);
