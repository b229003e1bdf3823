// Whether documents go to the records service now.
#pragma once
#include "shell/session_state.h"

// With checkOutage, an announced outage ends the action with its message.
bool IsSpslActive(const QString& faculty = CurrentFaculty, bool checkOutage = false);
