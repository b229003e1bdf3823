// The study or application whose documents are worked on, read by its key. The documents window and the imports take
// all that they know of a person from here, and never from the row on which some list happens to stand.
#pragma once
#include "domain/services/records_service/document_actions.h"
#include "platform/data/query.h"

class DocumentPerson {
 public:
  explicit DocumentPerson(const QString& ident);  // of the agenda; an application may be archived. Throws DbError
  const QChar Kind;
  const QString Ident;
  Query Row;  // of STUD, NUCHA or AUCHA; empty when there is none

  bool Exists() const { return !Row.Empty(); }
  QString Text(const QString& stem);  // "FAK" is SFAK or UFAK; empty for a column that the record lacks
  QString Name();                     // surname and first name
  SpslCase Case(bool showError = false) { return { Name(), Ident, Text("WEBID"), showError }; }

  bool ServiceActive(bool checkOutage = false);  // at the person's faculty
  bool FileRequired();                           // by the ordinary rule
  bool SelfPaying();                             // such a student keeps a file whatever that rule says
  bool KeepsFile() { return SelfPaying() || FileRequired(); }
  bool FileElsewhere();  // of an applicant
};

bool OpenPersonRow(int ident, const QString& table, Query& row);  // false after a message
QString PickTableHavingIdent(const QString& first, const QString& second, const QString& ident);
