#include "shell/icon_message_windows.h"

#include "shell/message_window.h"

bool AskIcon(const QString&) { return false; }
void ShowWarning(const QString& text) { ShowMsg(text); }
void ShowInformation(const QString& text) { ShowMsg(text); }
void ShowInformationLeft(const QString& text) { ShowMsg(text); }
void ShowError(const QString& text) { ShowMsg(text); }
void ShowOkInfo(const QString& text) { ShowMsg(text); }
void ShowWaitWindow(const QString&) {}
void CloseWaitWindow() {}
void ShowWaitAndRun(const QString&, const std::function<void()>& work) { work(); }
