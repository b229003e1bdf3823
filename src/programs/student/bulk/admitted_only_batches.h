// Two dialogs about the listed studies whose students were admitted but have not enrolled (state X): they begin to
// study, or their studies are deleted.
#pragma once

struct StateXChange {
  bool OfNextState = false;  // X is the state of the next academic year
  bool ToStudying = false;
  QDate Enrolled = {};  // null = the date of the enrolment stays
};
std::optional<StateXChange> AskBulkStateXChange();

// Deletes from the current row on, all around the list, until a study does not qualify. True: at least one is gone.
bool ShowDeleteAdmittedStudents();
