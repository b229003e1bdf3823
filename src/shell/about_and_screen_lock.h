// Two small windows of the menu "Systém": which program and version runs, and the lock that hides the screen while the
// user is away.
#pragma once

void ShowAboutBox();
void ShowScreenLock(const std::function<bool()>& reauthenticate);  // returns once that has answered true
