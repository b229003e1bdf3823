// How many specific needs a person, a study or an application has, and their end with the record. Users without the
// right on them do not even learn that there are any.
#pragma once

struct NeedsQuestion {
  QString Kind = {};  // S of a study, U of an application, PU of a web application, any other of the person
  int Id = 0;         // of the study or application
  int Person = 0, WebApplication = 0;
};
// "Specifické potřeby (2/1) ": approved and not; without numbers for who may not see them.
QString GetSpecificNeedsSummary(const NeedsQuestion& question);
int CountSpecificNeeds(const NeedsQuestion& question);

bool DeleteSpecificNeeds(QChar kind, int id);  // S of a study, U of an application
