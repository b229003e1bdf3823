// Decides whether a student graduates with distinction, and says why not. The student window and the graduation dialog
// ask when the overall result of the state examination is entered.
#pragma once

class Dataset;

struct DistinctionQuery {
  int AcademicYear = 0;                   // the current one of the study's faculty
  QString OldState = {}, OldReason = {};  // while the row is being edited: as they are stored
};
struct Distinction {
  bool Earned = false;
  QString Reasons = {};  // why not, joined by ", "
};
Distinction CheckDistinctionConditions(Dataset& study, const DistinctionQuery& query);  // throws DbError
