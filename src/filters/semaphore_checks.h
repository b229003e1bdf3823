// The numbered checks of the control panel, counted over the main window's records.
#pragma once

inline void LoadSemaforItems() {}  // once the session is there; shows its own errors
