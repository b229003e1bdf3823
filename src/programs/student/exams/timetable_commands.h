// Enters students into the timetable of the subjects that they have enrolled: the current one, or all listed ones.
#pragma once

void ZapisRozvStHrom(int year, int semester);  // asks, then enters the listed students who have no timetable yet
