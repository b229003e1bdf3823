// Registers a generated document in the records service, which gives it a reference number and puts it into the
// person's file.
#pragma once

struct DocumentRegistration {
  QString DocumentType = {};           // TPISEMNOSTI.KOD
  QString Name = {};                   // what the records service shows
  QString SourcePrefix = "PISEMNOST";  // PISEMNOST, STUD2VYZVA or ZADOST
  QString Ident = {}, WebId = {};      // of the study or application
  int DeliveryId = 0;                  // the row whose document it is
  bool Incoming = false, Settle = false, ReturnAfter = false, ShowErrors = false;
  int DocTypeKind = -1;    // -1: as the document type is set up
  QStringList Given = {};  // set: a document that is there already
};
struct RegisteredDocument {
  QString ReferenceNumber = {};  // empty = it failed
  QString Pid = {}, Created = {}, ErrorText = {};
};
RegisteredDocument RegisterDocumentInSpsl(const DocumentRegistration& document);

inline std::function<RegisteredDocument(const DocumentRegistration&)> AtRecordsService;  // tests: answers in its place
