// How an admission ended, in the two digits of the ministry's statistics.
#pragma once
class Dataset;

struct AdmissionOutcome {
  QString StopReason = {};                               // empty unless the procedure is stopped
  QString Result = {}, Supplementary = {}, Appeal = {};  // UVPR, UVPRDOPLNOVACI, UVPRPREZKUM
  bool Documented = false, LowScore = false, CannotBeAdmitted = false;
};
AdmissionOutcome AdmissionOutcomeOf(Dataset& application);      // a row with the columns of PRIHLASKA
QString AdmissionOutcomeCode(const AdmissionOutcome& outcome);  // "--" = it has none
