#include "programs/applicant/window/list_commands.h"

#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"

Event WithApplication(const ListCommand& command, const QString& refusal) {
  return [=](TComponent*) {
    if (FUchazec->HasRow()) return command(*FUchazec);
    refusal.isEmpty() ? Beep() : void(ShowMsg(refusal));
  };
}

Event Refreshing(const ListCommand& command, const QString& refusal) {
  const auto refreshed = [command](TFUchazec& f) {
    const int current = f.CurrentKey().toInt();
    try {
      command(f);
    } catch (const Error& error) {
      ShowMsg(error.Text);
    } catch (const Abort&) {
    }
    RefreshApplicantSelection({ .Application = current });
  };
  return WithApplication(refreshed, refusal);
}
