#include "programs/applicant/window/applicant_emails_tab.h"

#include "shell/not_built_yet.h"

Item ApplicantEmailsTab::EmailsPage() { return In(tsEmaily("E-maily"), { Label(NotBuiltYetText("E-maily")), Spring }); }
