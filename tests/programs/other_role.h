// The command of a main window that changes the role, and the user's choice in its dialog.
#pragma once
#include "platform/ui/screen.h"
#include "programs/start/login_window.h"

template <class Command>
void TakeOtherRole(Command& command, int role) {
  AtModal = [role](TForm&) {
    TFLogin& login = TFLogin::The();
    login.LBRole.SetItemIndex(role);
    login.LBRoleClick(&login.LBRole);
    login.BOKRole.Click();
  };
  command.Click();
  AtModal = nullptr;
  ProcessMessages();
}
