// The single steps by which a document and its files get into the records service. The registration of letters, the
// attachments and the files of applicants are made of them. Failures come back in the answer and stand in WLOG.
#pragma once
#include "domain/services/records_service/answer_status_and_log.h"
#include "domain/services/records_service/service_gate.h"

struct NewSpslDocument {
  QString DocumentType = {};  // of documents or of attachments
  QString Title = {};
  QString DocumentId = {};
  int SourceKind = kSourceDocument;
  int DocumentKind = -1;  // see GetDocSpslByKind
  bool Incoming = false;
  QString Ident = {};
  QString FileMark = {};  // of an applicant's file
  QDateTime CreatedAt = {};
  Dataset* Person = nullptr;  // the row of the study or application; may have SPISID and ZDROJTYP
};
struct CreatedSpslDocument : SpslAnswer {
  QString ReferenceNumber = {}, BarCode = {};
};
CreatedSpslDocument CreateSpslDocument(const NewSpslDocument& document);

struct SpslActing {
  QString Ident = {};
  QString PersonName = {};  // names the log files
  QString Actor = {};       // empty = the referent of Ident
  QString SpisId = {};      // REFERENT.SPISID: who acts at a faculty's own service
};
// In the identifiers below, a number in place of the source word is a kind of source.
struct SpslUpload {
  SpslId File = {};
  QString Name = {}, Extension = {};
  QString Content = {};  // Base64, unless Encode is set
  bool Encode = false, NewVersion = false;
  bool Accept1001 = false;  // the file is there already
  QString DeliveryId = {};  // its row takes the numbers under which the file is kept
};
// These two try again as "automat" when the actor is refused.
SpslAnswer UploadSpslFile(const SpslActing& acting, const SpslUpload& upload);
struct SpslFileLink {
  SpslId Document = {}, File = {};
  QString DocumentType = {};  // for attaching
  bool Accept1002 = false;    // for removing
};
SpslAnswer RemoveFileFromSpslDocument(const SpslActing& acting, const SpslFileLink& link);
SpslAnswer AttachFileToSpslDocument(const SpslActing& acting, const SpslFileLink& link);

struct DocumentForFile {
  QString PersonName = {}, Ident = {};
  QString DocumentId = {};
  int SourceKind = kSourceDocument;
  QString SpisId = {};
};
SpslAnswer InsertDocumentIntoSpis(const DocumentForFile& document);

const QStringList& SpslAllowedExtensions();                 // ".PDF"
bool IsSpslAllowedFile(const QString& fileName);            // by its extension
QString GetIdentPrefixCode(const QString& identifierKind);  // the usual value of "SSUIDNO" and "OSB_ID"
