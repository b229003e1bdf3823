// Checks of a scholarship before it is saved: its type, its source of money, and the most that a year allows.
#pragma once
#include "common/sql/row_helpers.h"

struct FundingSource {
  QString Code = {}, ScholarshipType = {};
  QString Faculty = {};  // empty = the current one
  QString Suffix = {};   // ends the message
  bool ShowErrors = true;
};
bool CheckFundingSource(const FundingSource& source);

struct ScholarshipAmount {
  int Study = 0, Year = 0, Id = 0;  // Id: of the payment being edited
  QString Type = {};
  qint64 Amount = 0;  // hundredths
};
// Within the year's maximum of the group of types, which holds for a person over all his studies.
bool CheckMaxScholarship(const ScholarshipAmount& payment);
bool CheckScholarshipType(const QString& type, const QString& kindOfStudy, const QString& faculty,
                          const Where& condition = {});
