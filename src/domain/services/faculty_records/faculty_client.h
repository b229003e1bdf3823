// The client of the records service that two faculties host themselves. One object serves one task. It shows nothing:
// a step answers false, and StatusKod, StatusMessage and ErrorLog say why.
//
// faculty_client.cpp holds the operations, record_contents.cpp what they carry, file_workflows.cpp the tasks.
#pragma once
#include "domain/services/faculty_records/metadata_model.h"
#include "domain/services/faculty_records/titles_and_references.h"
#include "domain/services/records_service/endpoints.h"
#include "platform/data/query.h"

struct IfisApplication {
  QString WebId = {}, Year = {}, Faculty = {};
};
struct NewIfisFile {
  bool LifelongLearning = false;  // the file gets no application document
  QString Study = {};             // for the reference at the second faculty
};
struct IfisCall {
  QString Prefix = "S";  // of the columns of the record that InitZaloz_Student or InitZaloz_Uchazec has loaded
  QString Name = {}, FileReference = {};
};
struct IfisDocument {
  bool Ok = false;
  QString StatusKod = {}, StatusMessage = {}, Cj = {}, Pid = {};
};

class TiFISFunct {
 public:
  TiFISFunct();
  bool Test() const { return test_; }
  void SetTest(bool test);  // changes the prefix of identifiers and SpslTestFlag, but not this object's address

  QString StatusKod, StatusMessage;
  QStringList ErrorLog;  // of all that the object did
  IfisPerson Person;     // of the last load; a look-up by an identifier empties it
  // By which a file is found, changed or deleted: "NAZEV", "SSUIDNO", "OSB_ID", "PID", "SSEIDNO", "SSDIDNO", "DMID",
  // "DMZDROJ", "SSCSIDNO", "SPZNACKA", "OWNER". A look-up sets some, and sends along those that are there already.
  QMap<QString, QString> Identifiers;
  void Clear() { Identifiers.clear(); }
  Metadata ResultDejSpisH{ "TGetMetadataOutput" }, ResultSpslStatus{ "TSpslStatus" };

  // ---- loading; `referent` below is always a code of REFERENT
  bool init_student(const QString& sident, const QString& program);
  bool init_uchazec(const IfisApplication& application, const QString& program);
  bool InitZaloz_Student(const QString& sident, const QString& admissionYear, bool forCall = false);
  bool InitZaloz_Uchazec(const QString& webId);

  // ---- finding
  bool Nacti_Spis_Nazev(const QString& title, const QString& referent);
  bool Nacti_Spis_PID(const QString& pid, const QString& referent);
  bool Nacti_Spis_SPZNACKA(const QString& reference, const QString& referent, const QString& studyType = {});
  bool Nacti_Spis_SSCSIDNO(const QString& id, const QString& referent);
  bool Nacti_Spis(const QString& sident, const QString& referent) { return FindStudySpis(sident, referent, "S"); }
  bool Nacti_Spis(const IfisApplication& application, const QString& referent);

  // ---- creating; ErrorReport says why it failed
  bool ZalozSpis_Student(const QString& sident, const QString& admissionYear, const NewIfisFile& file = {});
  bool ZalozSpis_Uchazec(const IfisApplication& application, const NewIfisFile& file = {});
  IfisDocument Zaloz_CJ(const IfisCall& call);
  QString ErrorReport() const;  // "KOD: code - message"

  // ---- changing and deleting; true when the file was found and the service has done it
  // fixTitles applies the lines "reference;old title;new title" of "title-corrections.txt" in the settings folder.
  bool Update_student_to_uchazec(const QString& sident, const QString& referent, bool fixTitles = false);
  bool Update_student_to_uchazec(const IfisApplication& application, const QString& referent);
  bool Update_uchazec_to_student(const QString& sident, const QString& referent);
  bool Update_uchazec_to_student(const IfisApplication& application, const QString& referent);
  bool Update_spis_uchazec(const IfisApplication& application, const QString& referent);
  bool Update_spis_uchazec_SPZNACKA(const QString& reference, const QString& referent);
  // The row has the columns of the application and of its person, as NUCHA has.
  bool Update_spis_uchazec_to_student_SPZNACKA(const QString& reference, const QString& referent, Dataset& application);

  bool RenameSpis(const IfisPerson& before, const IfisPerson& now, const QString& referent);
  bool RenameSpis_SPZNACKA(const QString& reference, const IfisPerson& now, const QString& referent);
  bool RenameSpis_SSCSIDNO(const QString& id, const IfisPerson& now, const QString& referent);

  bool Delete_Spis_SIDENT(const QString& sident, const QString& referent);
  bool Delete_Spis_SPZNACKA(const QString& reference, const QString& referent);
  bool Delete_Spis_SSCSIDNO(const QString& id, const QString& referent);
  bool Delete_Spis_UWEBID(const IfisApplication& application, const QString& referent);

 private:
  struct Operation;
  bool Run(const Operation& operation, Metadata& result);
  Metadata AddIfisIdentifiers() const;
  void SetOwners(const QString& referent, const QString& studyType, const QString& reference = {});
  bool LookUp(const QString& kind, const QString& value, const QString& referent);
  bool IfisDejSpisH();
  bool IfisVlozSpis(const QString& prefix, const NewIfisFile& file);
  bool IfisUpravSpis(const Metadata& spis);
  bool IfisZrusSpis();
  bool Zaloz_dokument(const QString& prefix);

  bool CreateFile(const QString& prefix, const NewIfisFile& file);
  bool FindStudySpis(const QString& sident, const QString& referent, const QString& program);
  bool FindByTitles(const QString& referent);
  Metadata UpdateIfisSpis(const QString& program);
  Metadata Titled(const QString& title, const QString& description);
  bool Failed(const QString& code, const QString& message);

  bool test_ = false;
  SpslAddress address_;
  Query QSpis;             // the record from which documents and files are filled
  int namingVersion_ = 0;  // of the file that was found last
  QString description_;    // of the file that is to be made
};

// Puts the prefix on each plain opening and closing tag of this name, in any case.
QString AddXmlTagPrefix(QString xml, const QString& tag, const QString& prefix);
