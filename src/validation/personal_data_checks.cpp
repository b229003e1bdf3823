/*
 * Answers false for every birth number, foreign identity, postcode, bank account and school
 * country, without reading the value or telling the user why.
 */
#include "validation/personal_data_checks.h"

bool CheckBirthNumber(const CheckedItem&, const BirthNumberRules&) { return false; }
bool CheckForeignPersonId(const CheckedItem&, const ForeignIdentity&) { return false; }
bool CheckPostcode(const CheckedItem&, const QString&) { return false; }
bool CheckBankAccount(const CheckedItem&) { return false; }
bool IsBankAccountNumber(const QString&) { return false; }
bool CheckSchoolCountry(const CheckedItem&, TEdit&) { return false; }
