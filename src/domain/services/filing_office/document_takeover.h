// Takes documents of the filing office over into the agenda: finds the person, runs the program's step for the type,
// and has the records service hand the document over to who deals with it. One report tells the end of all.
#pragma once
#include "common/sql/row_helpers.h"
#include "domain/services/filing_office/inbox_agenda.h"

void TakeOverDocuments(const std::vector<InboxDocument>& documents);
// Another user was faster, or the service failed when the document was to be handed over.
bool IsTakenOver(const SpslId& document);
// For StoreMissingFiles: gives the request that meets the condition on its table to `finish`. Two clerks may come to
// the same document; one of them does it. False = nothing is left to finish.
bool FinishInterrupted(const QString& table, const Where& left, const std::function<void(Dataset& request)>& finish);

// The step for a document that is no request: its files become attachments of the application.
struct OtherDocument {
  QString Type = {};       // of the attachments; empty = the user is asked
  int Request = 0;         // that they belong to
  QString Reference = {};  // empty: the document is registered in the file of the application first
  bool MailReceipt = false;
};
void TakeOverOtherDocument(const InboxMatter& matter, const OtherDocument& document = {});
// The attachments remember the record of the filing office that they came as.
void LinkAttachments(const InboxDocument& document, const QStringList& attachments, int request = 0);
