// Keeps the computer from falling asleep by itself while the program runs. Each program holds a request of its own,
// which ends with it at the latest.
#pragma once

void KeepAwake();  // where the system knows no such request nothing happens
void LetSleep();
