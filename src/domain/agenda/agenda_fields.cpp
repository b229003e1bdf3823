#include "domain/agenda/agenda_fields.h"

#include "platform/data/query.h"
#include "platform/ui/bound_controls.h"
#include "shell/command_rules.h"
#include "shell/session_registration.h"

// A dark colour is laid on lightly: the texts on it stay readable.
Color RoleGround() {
  const Color chosen = RoleColor;
  const auto part = [&](int shift) { return chosen.Stored >> shift & 255; };
  if (chosen.Stored < 0 || part(0) * 3 + part(8) * 6 + part(16) > 2000) return chosen;
  const auto light = [&](int shift) { return 255 - (255 - part(shift)) / 6; };
  return Color::Rgb(light(0), light(8), light(16));
}

void SizeBoundFields(TForm& form, Query& record) {
  record.Describe();
  for (TComponent* component : form.Components) {
    auto* edit = dynamic_cast<TDBEdit*>(component);
    if (!edit || !edit->Source() || edit->Source()->Data() != &record || edit->FixedWidth()) continue;
    const Field* field = record.FindField(edit->DataField.isEmpty() ? edit->Name.mid(4) : edit->DataField);
    if (!field) throw std::logic_error(qPrintable(record.UpdatedTable + " has no column for " + edit->Name));
    const int length = field->Type == DataType::Date ? 10 : field->Type == DataType::Text ? field->Size : 6;
    if (length <= 60) edit->SetWidth(length <= 4 ? 44 : 86);  // the two widths of codes
  }
}

void ArrangeSmallButtons(TForm& form, const TPageControl& tabs) {
  // Pickers stand beside their fields and take no focus: Alt+Down opens the choice.
  for (TComponent* component : form.Components) {
    auto* picker = dynamic_cast<TBitBtn*>(component);
    if (!picker) continue;
    picker->SetSymbol(Symbol::Pick);
    picker->SetTabStop(false);
  }
  // The other small buttons of the tabs are commands found nowhere else.
  for (TComponent* component : form.Components) {
    auto* command = dynamic_cast<TSpeedButton*>(component);
    if (command && IsInside(*command, tabs)) command->SetTabStop(true);
  }
}

void LockDisplay(TEdit& edit) {
  edit.SetReadOnly(true);
  edit.SetGround(clWindow);
  edit.SetTabStop(false);
  edit.Tag = 99999;
}
