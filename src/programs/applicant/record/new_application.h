// A new application: on paper, from the web, or from a document of the filing office. The person is found or entered,
// the row gets its first values, and the window is left in edit mode; record/application_save stores it.
#pragma once
#include "domain/persons/person_host.h"
#include "domain/services/records_service/filing_office_files.h"

struct FilingOfficeApplication {
  SpslId Document = {};
  QString Barcode = {}, ReferenceNumber = {};
  QDate Received = {};
  QString BirthNumber = {};  // of a sender who is known
  std::optional<InboxPerson> Sender = {};
  std::vector<FilingOfficeFile> Files = {};
};

struct ApplicationSource {  // empty = on paper
  QString WebNumber = {};
  bool BulkImport = false;  // it is saved at once, and stays in edit only when a check refuses it
  std::optional<FilingOfficeApplication> FilingOffice = {};
};
bool NovaPrihlaska(const ApplicationSource& source = {});  // false = no row was prepared
int WaitForNewApplication();                               // until it is saved or given up; its key, 0 = there is none

// Of the application that is being entered, or was entered last.
struct ApplicationEntry {
  ApplicationSource Source = {};
  int Saved = 0;            // its key; 0 also when the person window has undone it
  bool FileFailed = false;  // it is saved, but has not got its file in the records service
};
inline ApplicationEntry NewApplication;

struct ApplicationPresets {  // the next application on paper begins with those of the last one
  QString Fid = {}, Referent = {};
};
inline ApplicationPresets LastApplicationPresets;

void EndApplicationEntry();  // the person window follows the list again
// Throws an Error when the web application is an application already, or a colleague is just saving it as one. Inside
// a transaction it stays locked.
void ClaimWebApplication(const QString& webNumber);
bool IsWebApplicationFree(const QString& webNumber);  // the same as a question; else the user was told
// The one that it has got outside the records service of the programs. Empty = none yet, and the user was told.
QString ReferenceNumberOfWebApplication(const QString& year, const QString& webNumber);
