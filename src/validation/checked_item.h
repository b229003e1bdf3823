// What all checks of entered values have in common. A check trims the value, says whether it may be saved, and else
// tells the user once and leads him to the control; what he typed stays. Windows join checks by && before they save.
#pragma once
#include "platform/ui/forms.h"

// CheckDigits({ EditSROC, "Ročník" }) && CheckDateEdit({ .Control = EditSDZAP, .Label = "Datum zápisu", .Required = true })
struct CheckedItem {
  TControl& Control;
  QString Label = {};  // as the user knows the item
  bool Required = false;
  bool ShowErrors = true;
  QStringList* Errors = nullptr;  // takes the message, and nothing waits for the user: for bulk work
};

// For those who write checks. Controls are read and written through their field when they are bound to one.
QString EnteredText(TControl& control);                     // trimmed
QString TrimEntry(TControl& control);                       // writes the trimmed text back and gives it
void WriteEntry(TControl& control, const QString& text);    // without a change of the Modified mark
void SetModified(TControl& control, bool modified);         // of edits: true makes the next exit check them again
void LeadTo(TControl& control);                             // opens its tab and gives it the focus; a hidden one stays hidden
bool Refuse(const CheckedItem& item, const QString& text);  // tells the fault and leads to it; always false
bool RefuseEmpty(const CheckedItem& item);
QString FaultText(int stdMessage, const CheckedItem& item, const QString& suffix = {});  // that the item is empty, when it is
