// What an edit has changed of a person: the items that need a document, the columns of their change dates, and the
// text of old and new values that the other referents get by e-mail.
#pragma once
#include "shell/saved_field_values.h"

struct PersonChanges {
  QStringList Summary = {};       // "- PŘÍJMENÍ": what a document is asked for
  QStringList DateColumns = {};   // of the changed items
  QDate PreviousChangeDate = {};  // the latest of those before the edit
  QString Report = {};
};
struct ReportedItems {
  bool TownCode = true;  // false: the save has filled it by itself
  bool Education = false, ApplicantMail = false;
};
PersonChanges CompilePersonChanges(Dataset& person, const SavedFieldValues& before, const ReportedItems& reported);
