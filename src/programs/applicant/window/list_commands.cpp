#include "programs/applicant/window/list_commands.h"

#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/role_reach.h"

// The list may be hours old, and a closed file switches off the commands that would change its application. True when
// the pressed one is among them now.
static bool IsOffSinceClosed(const TComponent* pressed) {
  TFUchazec& f = *FUchazec;
  if (f.Editing() || !f.HasRow()) return false;
  const int application = f.CurrentKey().toInt();
  const QString file = Value("select USPIS from PRIHLASKA where UIDENT = :ID", { { "ID", application } }).toString();
  if (IsApplicantFileElsewhere(file) == IsApplicantFileElsewhere(f.Listed("USPIS"))) return false;
  RefreshApplicantSelection({ .Application = application });
  const bool listed = f.CurrentKey().toInt() == application;  // else the list stands on somebody else now
  if (listed && !IsOff(pressed)) return false;
  return ShowMsg("Příkaz nelze provést, spis přihlášky mezitím někdo uzavřel nebo předal.");
}

static Event WhileOpen(const Event& command) {
  return [command](TComponent* pressed) {
    bool allowed = false;
    Attempt([&] { allowed = !IsOffSinceClosed(pressed); });
    if (allowed) command(pressed);
  };
}

Event WithApplication(const ApplicantCommand& command, const QString& refusal) {
  return WhileOpen(WithListed([command] { command(*FUchazec); }, refusal));
}

Event Refreshing(const ApplicantCommand& command, const QString& refusal) {
  return WhileOpen(RefreshingList([command] { command(*FUchazec); }, refusal));
}
