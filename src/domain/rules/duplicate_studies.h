// Whether a person may study or apply for the same thing twice. The saves of studies and applications ask here.
#pragma once

struct TControl;

struct DuplicityLevel {
  int Level = 4;       // refused beside another: 0 anywhere, 1 of the faculty, 2 programme, 3 field, 4 and form
  bool Fixed = false;  // by the kind of study, not by the faculty
};
DuplicityLevel GetDuplicityLevel(const QString& faculty, const QString& kind);

struct DuplicateQuestion {
  int Level = 0, Study = 0, Person = 0;
  QString Faculty = {}, Programme = {}, Kind = {}, Field = {}, Form = {};
};
QString ListDuplicateStudies(const DuplicateQuestion& study);  // keys joined by ", "; "" = none

struct DuplicateStudy {
  bool OfApplicant = false;
  int Person = 0, Year = 0;  // year of admission
  QString Faculty = {}, Programme = {}, Kind = {}, Form = {}, Field = {}, Course = {};
  TControl* Focus = nullptr;
};
bool HasSameStudy(const DuplicateStudy& study);      // for batches, which ask nothing
bool IsDuplicateStudy(const DuplicateStudy& study);  // true: it must not be saved
