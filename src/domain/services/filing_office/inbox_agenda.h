// What a program does with the documents of the filing office. It says so once, in the file that takes them over; the
// inbox window and the run of the take-over (document_takeover) are the same for all.
#pragma once
#include "domain/services/filing_office/inbox_documents.h"

struct InboxMatter {  // one document on its way into the agenda
  const InboxDocument& Document;
  int Record = 0;          // the application or study that the user chose for it
  QString Done = {};       // what the report says of it beside its number
  bool Forwarded = false;  // the service has handed it over already
};

struct InboxType {
  QString Code = {}, Name = {};
  bool OfRecord = true;  // it belongs to an application or study that is there
  // Throws why it was not taken over. Unset: the document is only handed over.
  std::function<void(InboxMatter& matter)> TakeOver = {};
  // For a document that was taken over without its files, because the service failed: stores them, and returns true.
  std::function<bool(const InboxDocument& document)> StoreMissingFiles = {};
};

struct InboxAgenda {
  std::vector<InboxType> Types = {};                // in the order in which several documents are taken over
  bool SeveralAtOnce = false;                       // the faculty's parameter is asked as well
  std::function<void(int record)> ShowRecord = {};  // the main window narrows its list to it
  std::function<void()> ShowDocuments = {};         // its tab with the incoming documents, read again
};
inline InboxAgenda FilingOfficeAgenda;

const InboxType* InboxTypeOf(const QString& code);  // null = the program knows no such documents
