// The tab "E-maily": the e-mails sent to the applicant.
#pragma once
#include "platform/ui/forms.h"

struct ApplicantEmailsTab {  // a base of TFUchazec
  UI(TTabSheet, tsEmaily)

  Item EmailsPage();
};
