/*
 * Both functions work on the same list of items and skip controls for which TakesEntry is false,
 * so a field the user cannot fill is neither marked nor demanded.
 */
#include "domain/validation/required_items.h"

#include "platform/ui/required_fields.h"
#include "shell/message_window.h"

void MarkRequired(const TForm& form, const std::vector<CheckedItem>& items) {
  for (const TComponent* component : form.Components) {
    if (const auto* control = dynamic_cast<const TControl*>(component)) SetRequired(*control, false);
  }
  // The marks are cleared on the whole form first, so none survives from an earlier list.
  for (const CheckedItem& item : items) SetRequired(item.Control, TakesEntry(item.Control));
}

bool CheckAllFilled(const std::vector<CheckedItem>& items) {
  QStringList names;
  TControl* first = nullptr;
  for (const CheckedItem& item : items) {
    if (!TakesEntry(item.Control) || !EnteredText(item.Control).isEmpty()) continue;
    if (!first) first = &item.Control;
    names << item.Label;
  }
  if (!first) return true;
  return Refuse({ *first }, names.size() == 1 ? StdMessage(10) + ": " + names[0] : "Vyplňte:\r\n" + names.join("\r\n"));
}
