// Makes the file of an application in the records service, with the application as its first document: in the central
// service, or in a faculty's own one. The save of an application calls it after its commit.
#pragma once
#include "domain/services/records_service/service_gate.h"

struct NewApplicantFile {
  QString Source = "N";  // N: Ident is a row of NUCHA; W: of WUCHA
  QString Ident = {};
  QString Application = {}, Person = {};  // UIDENT and UOIDENT
  SpslId FirstDocument = {};  // set: a document of the filing office; a number in place of its source is a kind
};
struct ApplicantFile {
  QString Pid = "-1", ReferenceNumber = "-1";  // "-1" = none was obtained
};
ApplicantFile CreateApplicantSpis(const NewApplicantFile& file);  // shows its failures

// The applicant signed in with a state identity, so the web module has made the file; askService makes sure of it.
bool WebApplicationFileExists(const QString& webId, bool askService);
