// Recomputes whether a study meets the conditions of the state examination, after its end or its history was edited and
// on request.
#pragma once

struct StateExamRecalculation {
  bool Fulfilled = false;  // and nothing failed
  QStringList Log = {};    // verdicts
  QString Message = {};    // what went wrong
};
StateExamRecalculation RecalcStateExamConditions(int study, bool showMessages = true);  // throws DbError
