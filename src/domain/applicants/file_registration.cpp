#include "domain/applicants/file_registration.h"

#include "shell/not_built_yet.h"

ApplicationToRegister ApplicationToRegisterOf(Dataset&) { return {}; }
QString CreateApplicantFile(const ApplicationToRegister&) { NotBuiltYet("Založení spisu uchazeče"); }
SpslAnswer CancelApplicantFile(const SpslCase&, const QString&) { NotBuiltYet("Zrušení spisu uchazeče"); }
