// Appeals that the faculties have handed over become records of the rectorate, and those that were taken back end. The
// applicant program does it, for users who work for the whole university.
#pragma once

struct AppealCounts {  // of the admission year in force
  int All = 0, Undecided = 0;
};
// As they were at the first transfer since the program started, before the last change, and now.
struct AppealStatistics {
  std::optional<AppealCounts> Start = {}, Previous = {}, Current = {};
};
inline AppealStatistics TransferredAppeals;

int AppealsToTransfer();  // handed over, and without a record yet

// Tells what has changed, and then reads the main window's list again. countOnly: nothing is transferred.
void TransferAppeals(bool countOnly);
