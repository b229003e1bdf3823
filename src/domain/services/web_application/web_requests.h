// Leads the user to a control before a message about it.
#pragma once
#include "platform/ui/forms.h"

bool ShowAndFocus(TControl* control);  // shows it; false = it cannot take the focus
