// Registers a generated document in the records service, which gives it a reference number and puts it into the
// person's file; uploads its PDF; and says who keeps a file at all. None of this belongs inside a transaction.
#pragma once

struct DocumentRegistration {
  QString DocumentType = {};           // TPISEMNOSTI.KOD
  QString Name = {};                   // what the records service shows
  QString SourcePrefix = "PISEMNOST";  // PISEMNOST, STUD2VYZVA or ZADOST
  QString Ident = {}, WebId = {};      // of the study or application
  int DeliveryId = 0;                  // the row whose document it is
  bool Incoming = false, Settle = false, ReturnAfter = false, ShowErrors = false;
  int DocTypeKind = -1;  // -1: as the document type is set up
  // Set: a document that is there already. Its identifier, its source word, -, its order and year in the registry.
  QStringList Given = {};
};
struct RegisteredDocument {
  QString ReferenceNumber = {};  // empty = it failed
  QString Pid = {}, Created = {}, ErrorText = {};
  bool LineFailed = false;  // the service did not answer: whoever comes next will fare no better
};
RegisteredDocument RegisterDocumentInSpsl(const DocumentRegistration& document);

inline std::function<RegisteredDocument(const DocumentRegistration&)> AtRecordsService;  // tests: answers in its place

struct DocumentFile {
  QString Ident = {}, Surname = {}, FirstName = {};
  int DeliveryId = 0;
  QString DocumentType = {};
  QString Description = {};  // the name of the type
  QString Extension = "PDF";
  QString ReferenceNumber = {};  // of an applicant: that of the application
  QString SourceId = {};         // of a receipt: "DORUCENKA-…"
  QString FileName = {};         // is sent in place of the stored document
  QString Actor = {};
};
// Uploads the PDF and attaches it to its document, as a new version when it is there already. Shows nothing.
bool SendDocumentFileToSpsl(const DocumentFile& file, QString& error);

struct FileQuestion {
  QString StudyType = {};
  int StartYear = 0;
  QString Ident = {};  // of the study or application; may be empty
  bool CheckState = true;
};
// 0 no file, 1 the study or application keeps a file, 2 the study has ended and keeps one because of that.
int IsSpisRequired(const FileQuestion& question, int* fromYear = nullptr);
bool HasRectorateReference(const QString& ident);

QString TypedSpisTemplateCode(const QString& studyType);
bool GetStudentTypedSpis(const QString& sident);  // true also when the study needs none

struct StudentFileCheck {
  bool Ok = false;
  QString ErrorText = {};  // the reason alone
  explicit operator bool() const { return Ok; }
};
// Makes sure that the study has its file in the service, before a document is handed over. An ended study passes,
// unless the check is direct. Shows nothing, and does not ask whether the service is in use.
StudentFileCheck OverZalozSpisStudenta(const QString& sident, bool directCheck = false);
