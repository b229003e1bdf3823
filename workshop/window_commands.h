// The commands of a window as its user sees them: menu items, buttons and tools that can be used now. The walks through
// all commands share it.
#pragma once
#include "platform/ui/forms.h"

bool IsInView(const TControl& control);        // visible and enabled, with all around it
bool IsCommand(const TComponent& component);   // what ends the program or an edit is left out
void PressCommand(TComponent& command);        // as a click does
QString CaptionOf(const TComponent& command);  // as the user reads it, with the menus above it; without "&"
TButton* MainButton(const TForm& form);        // the one that Enter presses; null = none can be pressed now
TButton* CancelButton(const TForm& form);      // the one that Esc presses
