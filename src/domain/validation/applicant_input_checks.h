// Checks of entries that only applications have: before the save of one, and in the windows of the admission.
#pragma once
#include "domain/validation/checked_item.h"

bool CheckTimeEdit(const CheckedItem& item);  // written back as "08:05:00"
bool CheckOdkudCode(TControl& combo, const CheckedItem& code);
bool CheckOnlyOneFilled(TControl& first, TControl& second, const QString& items);  // `items` names both
bool CheckAdmissionResultCode(TControl& code, TControl& combo, const QString& kindOfStudy);
inline bool ConfirmOrFocus(TControl& edit, const QString& question) { return Ask({ edit }, question); }
bool CheckTestNumberEdit(TControl& edit, QChar kind, QChar variant);  // see IsValidTestNumber

struct PreviousStudyYears {
  TControl &Start, &End;
  int BirthYear = 0, AdmissionYear = 0, Round = 1;
};
bool CheckPreviousStudyYears(const PreviousStudyYears& years);

struct StopEntry {  // the resolution that stops an admission procedure
  TControl &Box, &Date, &ReasonControl;
  bool Stop = false;
  QString Reason = {};
  QString DateLabel = {}, ReasonLabel = {};
  QString Result = "90", Payment = "N";  // UVPR and UPLATBA; a batch leaves them as they stand here
  bool AdmittedLater = false;            // in the supplementary round
};
bool CheckStopEntry(const StopEntry& entry);

// For an applicant who holds a term of matriculation. True = he loses it, and the user was warned.
bool WarnAdmissionRevokedWithMatriculation(bool wasAdmitted, bool isAdmitted, TControl& term);
