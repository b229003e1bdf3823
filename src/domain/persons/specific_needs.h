// The window of the specific needs of a person, a study or an application.
#pragma once
class Dataset;

struct NeedsOfPerson {
  Dataset* Record = nullptr;  // the caller's study or application
  QChar Kind = 'O';           // O all of the person, S of the study, U of the application
  QString RecordId = {}, PersonId = {};
  QDate Earliest = {};  // of a diagnosis
  bool MayEdit = false;
};
void ShowSpecificNeeds(const NeedsOfPerson& needs);
