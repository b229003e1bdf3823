// The end of an edit of an application: "&OK" checks and saves it, "&Návrat" discards it.
#pragma once
struct TComponent;

void BUchaEndEdit(TComponent* sender);
QString NothingChangesInStudy(const QString& study);  // for who puts right what it has taken over from the application
