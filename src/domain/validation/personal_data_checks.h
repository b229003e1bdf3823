// Checks of birth numbers, postcodes, bank accounts and schools, before persons, teachers and applicants are saved.
#pragma once
#include "domain/validation/checked_item.h"

struct BirthNumberRules {
  QString Sex = {};          // "1" man, "2" woman
  bool DigitsOnly = false;   // of Czech citizens; others may have a substitute code with a letter
  bool ForeignId = false;    // the identifier in the country of citizenship, which follows the same rules
  bool* Accepted = nullptr;  // one for each edited record: what the user has confirmed is not asked again
};
bool CheckBirthNumber(const CheckedItem& item, const BirthNumberRules& rules);

struct ForeignIdentity {
  QString Citizenship = {}, BirthNumber = {}, Sex = {};
  int Person = 0;
};
bool CheckForeignPersonId(const CheckedItem& item, const ForeignIdentity& person);

bool CheckPostcode(const CheckedItem& item, const QString& country);
bool CheckBankAccount(TControl& control, const QString& label);      // "19-2000145399"
bool CheckSchoolCountry(const CheckedItem& country, TEdit& school);  // a Czech school brings its country
bool IsForeignSchool(const QString& code);

bool CheckIdCardStateChange(QChar oldState, TComboBox& combo, const QString& label, bool focus = true);
