// The window of a person's visas, and the label that says how long they hold.
#pragma once
struct TLabel;

void ShowVisas(const QString& person, const QString& name, bool mayEdit);
void ShowVisaValidity(const QString& person, TLabel& label);  // nothing while visas are not tracked
