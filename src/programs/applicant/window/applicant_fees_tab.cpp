#include "programs/applicant/window/applicant_fees_tab.h"

#include "shell/not_built_yet.h"

Item ApplicantFeesTab::FeesPage() { return In(TSPoplatky("Poplatky"), { Label(NotBuiltYetText("Poplatky")), Spring }); }
