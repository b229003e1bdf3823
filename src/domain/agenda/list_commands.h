// Commands that several main windows have, and handlers for those that need a record in the list.
#pragma once
#include "platform/ui/forms.h"

// Gives the handler to the menu item or button of that name; a window need not have it.
void ConnectCommand(TForm& window, const QString& name, const Event& handler);

using ListCommand = std::function<void()>;
// With an empty list it says `refusal`, or beeps when that is empty.
Event WithListed(const ListCommand& command, const QString& refusal = "Není komu");
// The same for one that may write or walk the list: however it ends, the list is read again and stands where it stood.
Event RefreshingList(const ListCommand& command, const QString& refusal = "Není komu");
