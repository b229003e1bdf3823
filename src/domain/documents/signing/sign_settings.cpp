#include "domain/documents/signing/sign_settings.h"

#include "shell/not_built_yet.h"

void LoadSignSettings(const QString&, const SignControls&) { NotBuiltYet("Písemnosti"); }
void SaveSignSettings(const SignControls&) { NotBuiltYet("Písemnosti"); }
void SetupSealCheckBox(const QString&, TCheckBox*) { NotBuiltYet("Písemnosti"); }
int ChosenSigningMode(const SignControls&) { NotBuiltYet("Písemnosti"); }
QString UnscrambleText(const QString&, const QString&) { NotBuiltYet("Písemnosti"); }
