// The columns of the study that an admitted application becomes. Only the transfer of applicants uses it.
#pragma once
#include "programs/student/changes/applicant_transfer.h"

struct StudyOfApplicant {
  QVariantMap Columns = {};  // of STUDIUM, without its key
  QString Kind = {};         // that the rules go by; a study enrolled by law is stored with another
  QStringList Notes = {};    // what was changed on the way
};
StudyOfApplicant DeriveStudyOfApplicant(Dataset& selected, Dataset& application, const TransferRun& run);  // throws
