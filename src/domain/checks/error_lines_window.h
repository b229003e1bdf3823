// Lists of errors and remarks that checks and batches leave for the user to read and save.
#pragma once

struct ErrorLines {
  QStringList Lines = {};
  QString Caption = {};
};
void ShowErrorLines(const ErrorLines& list);  // nothing for an empty one
