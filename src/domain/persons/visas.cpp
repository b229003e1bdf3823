#include "domain/persons/visas.h"

#include "platform/ui/controls.h"
#include "shell/not_built_yet.h"

void ShowVisas(const QString&, const QString&, bool) { NotBuiltYet("Víza"); }

void ShowVisaValidity(const QString&, TLabel& label) { label.SetText(NotBuiltYetText("Platnost víza")); }
