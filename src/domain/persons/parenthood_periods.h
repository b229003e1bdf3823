// The window of a person's recognised periods of parenthood.
#pragma once

struct ParenthoodOfPerson {
  QString RecordId = {};  // the study or application; empty in the appeals program
  QString PersonId = {};
  bool Woman = false, MayEdit = false;
  QString FileLabel = {};  // in the names of downloaded files
};
void ShowParenthoodPeriods(const ParenthoodOfPerson& person);
