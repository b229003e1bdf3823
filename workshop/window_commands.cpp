/*
 * Sorts components by their dynamic type: a menu item is judged through its chain of parents, a
 * button or tool through its widget. IsCommand should be asked first, since PressCommand and
 * CaptionOf cast whatever is no menu item to TControl without a check. The searches for a button
 * walk the form's Components and apply the same IsInView.
 */
#include "workshop/window_commands.h"

#include "platform/ui/widget_support.h"

// Climbs until the parent is null or no menu item, so a single disabled or hidden menu above rules
// the item out.
static bool InUse(const TComponent* component) {
  const auto* item = dynamic_cast<const TMenuItem*>(component);
  return !item || (item->Enabled() && item->Visible() && InUse(item->Parent));
}

bool IsInView(const TControl& control) { return control.Widget()->isVisible() && control.Widget()->isEnabled(); }

bool IsCommand(const TComponent& component) {
  if (const auto* item = dynamic_cast<const TMenuItem*>(&component))
    return item->OnClick && item->Items().empty() && InUse(item) && item->ShortCut() != "Alt+F4";
  if (const auto* button = dynamic_cast<const TButton*>(&component))
    return IsInView(*button) && !button->Default() && !button->Cancel();
  const auto* tool = dynamic_cast<const TSpeedButton*>(&component);
  return tool && IsInView(*tool);
}

void PressCommand(TComponent& command) {
  if (auto* item = dynamic_cast<TMenuItem*>(&command)) {
    item->Click();
  } else {
    static_cast<TControl&>(command).Click();
  }
}

QString CaptionOf(const TComponent& command) {
  QString caption;
  if (const auto* item = dynamic_cast<const TMenuItem*>(&command)) {
    const bool below = dynamic_cast<const TMenuItem*>(item->Parent);
    // An item "&Tisk" under a menu "&Soubor" becomes "Soubor / Tisk".
    caption = (below ? CaptionOf(*item->Parent) + " / " : QString()) + item->Caption();
  } else {
    const auto& control = static_cast<const TControl&>(command);
    caption = control.Caption().isEmpty() ? control.Hint : control.Caption();
  }
  return caption.remove('&').simplified();
}

// A match that is hidden or disabled is passed over; the first usable one in the order of
// Components wins.
static TButton* FindButton(const TForm& form, bool (*wanted)(const TButton& button)) {
  for (TComponent* component : form.Components) {
    auto* button = dynamic_cast<TButton*>(component);
    if (button && wanted(*button) && IsInView(*button)) return button;
  }
  return nullptr;
}

TButton* MainButton(const TForm& form) {
  return FindButton(form, [](const TButton& button) { return button.Default(); });
}

TButton* CancelButton(const TForm& form) {
  return FindButton(form, [](const TButton& button) { return button.Cancel(); });
}
