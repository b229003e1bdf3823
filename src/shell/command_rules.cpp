/*
 * Carries out the table of rights: ApplyRightsRows takes the rows in order, and Apply gives each
 * component its state and, except for the rule Shown, a Tag. Where two rows set the same property
 * of a component, the later row holds.
 */
#include "shell/command_rules.h"

#include "platform/ui/forms.h"

void SetShown(TComponent& component, bool shown) {
  if (auto* item = dynamic_cast<TMenuItem*>(&component)) {
    item->SetVisible(shown);
  } else {
    // The cast is unchecked, so whatever is not a menu item must be a TControl.
    static_cast<TControl&>(component).SetVisible(shown);
  }
}

void SetUsable(TComponent& component, bool enabled) {
  if (auto* item = dynamic_cast<TMenuItem*>(&component)) {
    item->SetEnabled(enabled);
  } else {
    static_cast<TControl&>(component).SetEnabled(enabled);
  }
}

bool IsInside(const TComponent& component, const TComponent& box) {
  // The search starts at the parent, so a component is not inside itself.
  const TComponent* around = component.Parent;
  while (around && around != &box) around = around->Parent;
  return around;
}

static void Apply(const RightsRow& row) {
  for (TComponent* component : row.Who) {
    switch (row.How) {
      case Rule::Shown:
        SetShown(*component, row.When);
        break;
      case Rule::Usable:
        SetUsable(*component, row.When);
        // ApplyTagRights turns on every menu item and speed button of Tag 0.
        if (component->Tag == 0 || component->Tag == 99999) component->Tag = row.When ? 0 : 99999;
        break;
      case Rule::Command:
        SetUsable(*component, row.When);
        component->Tag = row.When ? 100 : 99999;
        break;
      case Rule::RecordCommand:
        SetUsable(*component, row.When);
        component->Tag = row.When ? 110 : 99999;
        break;
      case Rule::EditCommand:
        SetShown(*component, row.When);
        // Disabled even with the right; only visibility and Tag tell the two cases apart.
        SetUsable(*component, false);
        component->Tag = row.When ? -100 : 99999;
        break;
      case Rule::Panel:
      case Rule::Picker:
        SetUsable(*component, false);
        // Without the right the Tag is 0 here, not 99999.
        component->Tag = row.When ? -1 : 0;
        break;
      case Rule::TagOnly:
        // When is not read for this rule.
        component->Tag = 99999;
        break;
    }
  }
}

void ApplyRightsRows(const std::vector<RightsRow>& rows) {
  for (const RightsRow& row : rows) Apply(row);
}
