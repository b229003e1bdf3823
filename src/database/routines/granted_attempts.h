// How many attempts a student has at a course credit or an examination. What marks one that was granted besides the
// ordinary ones (ZREPAZ, ZREPAK) is "0" until he takes it; after it he may be granted another. The grid of results, the
// import of results and the routine that writes them ask it.
#pragma once
#include <QString>

inline int AttemptsWithGranted(int ordinary, const QString& granted, int taken) {
  return granted.isEmpty() ? ordinary : std::max(ordinary + 1, taken + (granted == "0"));
}
