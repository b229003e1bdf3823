// The quick selection: the checks of the control panel and of the control agent as ready conditions.
#pragma once

inline void LoadControlAgentItems() {}  // once the session is there; shows its own errors
