// Tells a test installation from the live one, also by its colours.
#pragma once
#include "platform/ui/forms.h"

bool IsTestMode();
bool IsDocumentDebugMode();

// Colours the window in a test installation only. Controls with the tag 1612 keep their colour.
void ColorFormForTest(TForm& form, Color color);
void ColorComponentTree(TComponent& component, Color color);
