#include "domain/applicants/file_verification.h"

#include "shell/not_built_yet.h"

bool VerifyApplicantFileExists(const QString&) { NotBuiltYet("Ověření spisu uchazeče"); }
