// Handlers for the commands that need an application in the list.
#pragma once

#include "platform/ui/forms.h"

struct TFUchazec;

using ListCommand = std::function<void(TFUchazec& window)>;
// With an empty list it says `refusal`, or beeps when that is empty.
Event WithApplication(const ListCommand& command, const QString& refusal = "Není komu");
// The same for one that may write or walk the list: however it ends, the list is read again and stands where it stood.
Event Refreshing(const ListCommand& command, const QString& refusal = "Není komu");
