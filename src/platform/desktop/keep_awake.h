// Keeps the computer from falling asleep while the program runs. Each program holds a request of its own, which ends
// with it at the latest.
#pragma once

void KeepAwake(const QString& reason);  // false promises: without a session service nothing happens
void LetSleep();
