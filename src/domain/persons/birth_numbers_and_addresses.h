// What Czech personal data tell and how they must look: dates in birth numbers, streets and house numbers, addresses
// of e-mail. Person windows and imports check with it before they save.
#pragma once
#include "platform/ui/forms.h"

QDate BirthNumberToDate(const QString& birthNumber);  // null when it tells none
QString FormatBirthNumberDate(const QString& birthNumber, const QString& format);
QString BirthNumberToDateText(const QString& birthNumber);  // dd.mm.yyyy
QString BirthNumberToYear(const QString& birthNumber);
QString SexOfBirthNumber(const QString& birthNumber);  // "1", "2", or empty when its month tells none

struct StreetAndNumber {
  QString Street = {}, Number = {};
};
StreetAndNumber SplitAddressNumber(const QString& text);  // "28. října 5/3"

enum class CharClass { Names = 1, Digits, AddressWords, AddressLines, NumberLists };
QString KeepCharsOfClass(const QString& text, CharClass kept);

struct CzechAddress {  // edits bound to fields
  TDBEdit *Street = nullptr, *Number = nullptr, *Country = nullptr, *Town = nullptr;
  QString Label = {};  // "trvalé adresy"
};
bool CheckCzechAddress(const CzechAddress& address);  // the user is told and led to the fault; other countries pass

struct EmailCheck {
  QString Text = {};
  bool ShowMessages = true, Required = false;
  TControl* Control = nullptr;  // gets the focus
};
bool CheckEmailField(const EmailCheck& check);

QChar GetSubstituteCodeLetter(const QString& installation);  // of substitute birth numbers
void OpenMailTo(TControl& edit);                             // a new mail to the address in it
