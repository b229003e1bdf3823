// "Nové studium - převod": asks for the new field and the date, and transfers the current study of the main window, or
// all listed ones.
#pragma once

struct TransferRequest {
  bool Bulk = false;
  QString FollowUpId = {};  // the parameters of the field that a student's request asks for; no other can be chosen
};
bool TransferToNewStudy(const TransferRequest& request = {});  // true: the caller has a list to read again
