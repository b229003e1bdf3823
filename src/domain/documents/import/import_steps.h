// What the three imports of documents share: the user's choices, the report, and the steps on one file. Every step
// works on a copy in the private folder; the user's own files are only read.
#pragma once
#include "domain/documents/bulk/signature_options.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/letters/student_calls.h"

struct ImportChoices {
  QString Type = {};
  bool Multi = false;    // a person may have several documents of the type
  bool Replace = false;  // an undispatched one gets the file
  bool EvenPages = false;
  QString Attachment = {};  // a PDF to append
  KeyFileChoice Key = {};   // SigningMode says the rest
  bool Positive = true;     // of a ROZH from one file
  QDate DecisionDate = {};  // for applications; null = none is written
  bool OverwriteDate = false;
  std::function<void(int done, int all)> Progress = {};
};

struct NumberedRow {  // a delivery row that the records service knows
  int Id = 0;
  QString Cj = {}, Pid = {};
};

bool HasLiveDocument(DocumentPerson& person, const QString& type, bool onlyDispatched = false);  // not cancelled

struct ImportBreak {  // thrown: the whole run ends, and the report gets this line
  QString Line = {};
};

class ImportRun {
 public:
  explicit ImportRun(const ImportChoices& choices) : Choices(choices) {}
  ~ImportRun();  // ends the signing
  ImportRun(const ImportRun&) = delete;

  const ImportChoices Choices;
  QStringList Report;
  static QString Label(DocumentPerson& person) { return person.Ident + "_" + person.Name(); }
  void Note(DocumentPerson& person, const QString& text) { Report << Label(person) + " - " + text; }
  void Close(qsizetype openingLines = 0);  // with the last line of a run that has reached its end

  // Files. Each step answers with the name of its result, and throws an Error with the line for the report.
  QString Prepare(const QString& source);  // with the attachment, padded, and fit for the archive
  bool Signs() const;
  bool StaysAsSigned(const QString& file) const;       // a replacement that no choice would change
  bool EndangersSignature(const QString& file) const;  // a bar code would take its signature away
  QString WithImportDate(const QString& file);
  QString WithBarcode(const QString& file, const NumberedRow& row, bool overSignature);
  QString Signed(const QString& file, DocumentPerson& person);  // throws ImportBreak when the user breaks off
  void Discard(qsizetype kept = 0);                             // the work files, but the first ones
  qsizetype WorkFiles() const { return files_.size(); }
  static bool TooLarge(const QString& file);  // for the records service

  // True: the bar code is printed, and the signature lost. Throws ImportBreak.
  static bool AskAboutSignature();

  // An import is repeated for those who were missing, or after it was broken off. Asks once whether the files that were
  // stored lately are stored again. By the key of the person.
  void AskAboutStored(const QMultiMap<QString, QString>& names, const QString& more = {});
  bool IsLeftOut(const DocumentPerson& person, const QString& file) const;

  // What has not left for months was posted by hand, or is a scan, and nobody can make it again. Asks once whether it
  // gives way to the new files, too.
  void AskAboutOld(const QMultiMap<QString, QString>& names, bool deletes);
  QDate KeepsBefore = {};  // of what else would be deleted
  // One file for all would take the place of letters that the program has written to each. Asks once.
  void AskAboutPersonal(const QMultiMap<QString, QString>& names);

  // What was made elsewhere may bear a number that was reserved for it. Asks once whether the new documents take these.
  void AskAboutReserved(const QMultiMap<QString, QString>& names);
  bool HasReserved(const DocumentPerson& person) const { return reserved_.contains(person.Ident); }

  // Rows.
  std::optional<NumberedRow> UndispatchedRow(DocumentPerson& person, const QString& more = {}) const;  // a numbered one
  // Perhaps the reserved one; the Error begins with this text.
  NumberedRow NewRow(DocumentPerson& person, const QString& failure);
  static void DropIfEmpty(int deliveryId);  // with its number: a row that was made for a file which never came
  int Store(DocumentPerson& person, const QString& source, DeliveryToSave delivery);
  // A new call with its document. The user is asked what all calls of the run have in common.
  int StoreCall(DocumentPerson& person, const QString& source, DeliveryToSave delivery);
  // What a decision is about: its request, fee or scholarship, perhaps that whose number the file's name holds. Call it
  // when the documents have gone whose place the new one takes.
  void LinkMatter(const QString& source, int deliveryId) const;
  void WriteDecisionDate(DocumentPerson& person) const;

 private:
  QString Keep(const QString& file);
  bool KnowsCall() const;
  QStringList files_;
  QMultiMap<QString, QString> leftOut_;  // by the key of the person
  QMap<QString, NumberedRow> reserved_;  // the same
  QString stamped_;                      // the time of the run, once a file has got it
  StudentCall call_{ .Kind = Choices.Type };
  bool callRefused_ = false;
};

// The three imports. Each returns its report.
struct FolderImport {
  QString Folder = {};
  QStringList Idents = {};
  bool Cancellation = false;
  bool DeleteUnsent = false;
};
QStringList ImportDleDir(const FolderImport& import, const ImportChoices& choices);
QSet<QString> PersonsOfFiles(const QString& folder, const QString& type);  // whose files of the type lie there
QStringList ImportDleFile(const QString& file, const QStringList& idents, const ImportChoices& choices);

struct FiledDocument {  // one that is in the person's file in the records service already
  SpslId Id = {};
  QString Name = {}, Cj = {}, Pid = {};
};
struct PersonImport {
  QString File = {}, Ident = {};
  std::optional<FiledDocument> Filed = {};
  int ReplacedRow = 0;
  int DeliveryId = 0;  // out: the row that took the file
};
QStringList ImportDleFileIS(PersonImport& import, const ImportChoices& choices);
std::vector<FiledDocument> LoadFileDocuments(DocumentPerson& person);  // those that the system does not know yet
