// The life of an application's file in the records service: it is made, reopened, asked to be closed, or cancelled.
// FISPODAT remembers its numbers and PRIHLASKA.USPIS its state. None of this belongs inside a transaction.
#pragma once

#include "domain/services/records_service/answer_status_and_log.h"
#include "domain/services/records_service/document_actions.h"

class Dataset;

struct FilingOfficeRecord {  // the incoming document from which an application or a request was taken over
  SpslId Document = {};      // a number in place of its source is a kind of source
  QString Barcode = {};
};

struct ApplicationToRegister {
  QString Application = {};  // UIDENT
  QString WebId = {};        // set: the file is kept under the web application
  QString Person = {}, StudyType = {}, Year = {};
  FilingOfficeRecord FilingOffice = {};
  bool KnownMissing = false;  // the service has just denied it: a reference number on record does not count
};
ApplicationToRegister ApplicationToRegisterOf(Dataset& application);  // a row of PRIHLASKA or NUCHA
// Returns the reference number of the application, which it may have had already. It is empty when the service is not
// in use, the application keeps no file, or making it failed; the reason of a failure has been shown.
QString CreateApplicantFile(const ApplicationToRegister& application);

// Before the application is deleted. It succeeds also when there is no file, and shows nothing. The actor is a personal
// number or "automat".
SpslAnswer CancelApplicantFile(const SpslCase& matter, const QString& actor);

void ReopenApplicantFiles(Dataset& list, bool allRows);  // asks first, and reports

struct ClosureRequests {
  int Requested = 0;
  QStringList OtherStates = {};  // "Uzavřený:  3" for the files that are not open
};
// Marks the open files of the applications that meet the condition, which is Oracle's SQL on NUCHA. Throws.
ClosureRequests PrepareFilesToClose(const QString& condition, const QStringList& leftOut = {});

// The academic year of a web application; none when there is none that meets the condition (on WUCHA). Throws.
std::optional<QString> ReadWebApplicationYear(const QString& webId, const QString& condition = {});

SpslCase ApplicantCase(Dataset& application);  // a row of PRIHLASKA, NUCHA or the list of appeals
