// The end of an edit of an application: "&OK" checks and saves it, "&Návrat" discards it.
#pragma once
struct TComponent;

void BUchaEndEdit(TComponent* sender);
