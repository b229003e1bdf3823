#include "programs/applicant/window/list_commands.h"

#include "programs/applicant/window/applicant_window.h"

Event WithApplication(const ApplicantCommand& command, const QString& refusal) {
  return WithListed([command] { command(*FUchazec); }, refusal);
}

Event Refreshing(const ApplicantCommand& command, const QString& refusal) {
  return RefreshingList([command] { command(*FUchazec); }, refusal);
}
