// The profile of a new document as the records services take it: alone in a request, or inside an applicant's new file.
#pragma once
#include "domain/services/records_service/soap_text.h"

struct NewDocumentProfile {
  SpslId Id = {};
  QString DocumentType = {};  // the programs' own code
  QString ServiceType = {};   // counts unless a type of attachments with that code has one
  QString Title = {}, CreatedAt = {};
  std::optional<QString> FileMark = {};
  bool Incoming = false;
  QString Ident = {};  // the study or application of the addressee; empty = there is none
  QString IdOrg = {};
  bool SpecialInstitute = false;
  QString PersonNumber = {}, SubjectType = {};
  QString Owner = {};
  // At a faculty's service:
  QString ResponsiblePerson = {}, StudyType = {};
  bool LifelongLearning = false;
};
soap::Text CentralProfile(const NewDocumentProfile& profile);
soap::Text FacultyProfile(const NewDocumentProfile& profile);
soap::Text RetentionLines(const QString& studyType = {}, bool lifelongLearning = false);  // of a faculty's service
// The body that creates the document, in the form of the service that is in use.
soap::Text DocumentCreationBody(const NewDocumentProfile& profile);

QString DocumentActor(const QString& documentType, const QString& ident, bool full);  // calls for fees have their own
bool IsCallForFee(const QString& documentType);
SpslId FacultyIdentifier(const QString& kind, const QString& value);  // with the prefix of the faculty's registry
SpslId FacultyUnit(const QString& studyType);                         // the office that owns such records
