// Combo boxes that list a code table by name; the table must be one of those held in memory. The bindings use them, and
// windows that need no binding.
#pragma once
#include "platform/ui/forms.h"

struct CodeListCombo {
  QString Table = {}, Code = {};  // the code to select
  bool Required = false;          // else there is an empty item
  bool Acceptable = true;         // else the code shows as "??? " and the code, also when the table has it
  std::function<bool(const QString& code)> Offers = {};  // unset: every code
};
void FillCodeListCombo(TComboBox& combo, const CodeListCombo& list);
// These two work on a combo that FillCodeListCombo has filled.
QString GetComboCode(const QString& table, const TComboBox& combo);
bool SelectComboCode(const QString& table, const QString& code, TComboBox& combo);  // false = it is not among the items
void FitComboDropDownWidth(TComboBox& combo);
