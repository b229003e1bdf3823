// The typed file that the records service keeps for each study. The service makes it when it is first asked for;
// STUDIUM remembers its name (SSPIS), its identifier (SSPISJID) and whether it was closed (SUZAVRENYSPIS).
// The checks before a document is handed over are declared in document_registration.h.
#pragma once
#include "domain/services/records_service/answer_status_and_log.h"

SpslAnswer CloseStudentFile(const QString& sident);
SpslAnswer ReopenStudentFile(const QString& sident);
// The owner is a referent's SPISOIDOS. Nothing is sent when the file is his already.
SpslAnswer ChangeStudentFileOwner(const QString& sident, const QString& owner);
