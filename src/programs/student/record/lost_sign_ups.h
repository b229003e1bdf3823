// What a student had signed up for and lost with an end or an interruption that was entered by mistake, or too early.
// Others may have his places by now, so nobody signs him up again: the clerk is told by name what to look at.
#pragma once

struct LostWithState {
  int Study = 0, Change = 0;  // the change that entered the state
  // An end or an interruption begins on this day in its place, and what that one takes, too, is not named; null = none.
  QDate Until = {};
  QString Faculty = {};
  bool Ends = false;  // else it interrupts
};
QStringList NameLostSignUps(const LostWithState& lost);  // "rozvrh (2×)"
