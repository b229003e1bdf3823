// Brings back the filters and sorts that the user worked with last in the chosen role.
#pragma once

inline void LoadCurrentFilters() {}  // shows its own errors; nothing is kept yet
