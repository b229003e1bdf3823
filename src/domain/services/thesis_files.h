// The client of the service that keeps the files of theses outside the database; the applicants' program stores the
// supporting file of an application there. Its address and account are columns of PARINST. Failures are shown.
#pragma once

struct ThesisFile {
  QString Path = {};
  QString WorkId = {}, WorkType = {};  // the first is a number
  QString DocumentType = {}, DocumentName = {};
  QString AuthorName = {}, AuthorNumber = {};
};
int CreateThesisFile(const ThesisFile& file);  // the service's id of the file; -1 = it failed
int UpdateThesisFile(const QString& centralFileId, const ThesisFile& file);
bool RetrieveThesisFile(const QString& centralFileId, const QString& path);  // a failure leaves an older file as it is
bool DeleteThesisFile(const QString& centralFileId);
