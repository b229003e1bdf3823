// Messages with a large icon, and the hourglass that stays on the screen while the program works.
#pragma once
#include "shell/message_window.h"

bool AskIcon(const QString& text);  // true = "&Ano"
void ShowWarning(const QString& text);
void ShowInformation(const QString& text);
void ShowInformationLeft(const QString& text);  // aligned left, for longer explanations
void ShowError(const QString& text);
void ShowOkInfo(const QString& text);  // something went well

void ShowWaitWindow(const QString& text);  // until CloseWaitWindow or the next one
void CloseWaitWindow();
void ShowWaitAndRun(const QString& text, const std::function<void()>& work);  // passes on what the work throws
