// Keeps filters and sorts in the database.
#pragma once

inline void SaveCurrentFilters() {}  // those in force, as the role's current ones; shows its own errors; nothing is kept yet
