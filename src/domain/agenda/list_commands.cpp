/*
 * Connects handlers to menu items and buttons and guards them by the state of the list.
 * RefreshingList is built on WithListed, so with no current record neither the command nor the
 * refresh runs.
 */
#include "domain/agenda/list_commands.h"

#include "shell/main_window.h"
#include "shell/message_window.h"

void ConnectCommand(TForm& window, const QString& name, const Event& handler) {
  TComponent* command = window.FindComponent(name);
  if (auto* item = dynamic_cast<TMenuItem*>(command)) item->OnClick = handler;
  if (auto* button = dynamic_cast<TControl*>(command)) button->OnClick = handler;
}

Event WithListed(const ListCommand& command, const QString& refusal) {
  return [=](TComponent*) {
    if (!HostMainWindow->CurrentKey().isEmpty()) return command();
    refusal.isEmpty() ? Beep() : void(ShowMsg(refusal));
  };
}

Event RefreshingList(const ListCommand& command, const QString& refusal) {
  const auto refreshed = [command] {
    // Taken before the command, which may move the list; the refresh gets this key after success,
    // Error and Abort alike.
    const QString current = HostMainWindow->CurrentKey();
    try {
      command();
    } catch (const Error& error) {
      ShowMsg(error.Text);
    } catch (const Abort&) {
    }
    HostMainWindow->RefreshList(current);
  };
  return WithListed(refreshed, refusal);
}
