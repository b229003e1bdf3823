// What all checks of entered values have in common. A check trims the value, says whether it may be saved, and else
// tells the user once and leads him to the control; what he typed stays. Windows join checks by && before they save.
#pragma once
#include "platform/ui/forms.h"

// CheckDigits({ EditSROC, "Ročník" }) && CheckDateEdit({ .Control = EditSDZAPIS, .Label = "Datum zápisu", .Required =
// true })
struct CheckedItem {
  TControl& Control;
  QString Label = {};  // as the user knows the item
  bool Required = false;
  bool ShowErrors = true;
  QStringList* Errors = nullptr;  // takes the message, and nothing waits for the user: for bulk work
};

// For those who write checks. Controls bound to a field are read and written through it.
QString EnteredText(TControl& control);                   // trimmed
QString TrimEntry(TControl& control);                     // writes the trimmed text back and gives it
void WriteEntry(TControl& control, const QString& text);  // what was Modified stays so, and nothing else becomes it
void ClearEntry(TControl& control);
bool IsModified(const TControl& control);     // the user has typed since the row was shown
bool TakesEntry(const TControl& control);     // else another office keeps the value, and nobody here can put it right
bool Settle(TControl& control, bool passed);  // a value that passed is not looked at again when the edit is left

void LeadTo(TControl& control);  // opens its tab and gives it the focus; a hidden control stays hidden
// Or that it is empty, when it is.
QString FaultText(int stdMessage, const CheckedItem& item, const QString& suffix = {});
void Tell(const CheckedItem& item, const QString& fault);
bool Refuse(const CheckedItem& item, const QString& fault);  // leads to the control and tells; always false
bool RefuseEmpty(const CheckedItem& item);                   // likewise
// "?" is added; "Ne" leads to the control. In bulk work the answer is no.
bool Ask(const CheckedItem& item, const QString& question);
