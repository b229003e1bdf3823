#include "domain/applicants/application_and_request_pdfs.h"

#include "shell/not_built_yet.h"

void FileApplicationPdf(Dataset&, const QString&, const FilingOfficeRecord&) {
  NotBuiltYet("Zařazení přihlášky do spisu");
}
