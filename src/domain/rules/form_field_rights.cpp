/*
 * Walks through the components of a form, finds the field behind each, and turns the bit of its
 * group in both masks into visibility and locking. Pickers are found by name, the other controls
 * by their binding to this dataset. The code lists get the same masks at the end.
 */
#include "domain/rules/form_field_rights.h"

#include "domain/codelists/code_list_bindings.h"

static void ApplyToControl(TControl& control, bool readable, bool writable) {
  if (dynamic_cast<TDBText*>(&control)) {
    control.SetVisible(readable);
    return;
  }
  auto* edit = dynamic_cast<TDBEdit*>(&control);
  auto* memo = dynamic_cast<TDBMemo*>(&control);
  const bool ticked = dynamic_cast<TDBCheckBox*>(&control) || dynamic_cast<TDBRadioGroup*>(&control);
  if (!edit && !memo && !ticked) return;
  control.SetVisible(readable);
  // A hidden control keeps its Tag and its lock as they were.
  if (!readable) return;
  control.Tag = writable ? -1 : 0;
  if (ticked) {
    control.SetEnabled(writable);
    return;
  }
  control.SetGround(clWindow);
  if (edit) edit->SetReadOnly(!writable);
  if (memo) memo->SetReadOnly(!writable);
}

void ApplyFieldRightsToForm(Dataset& dataset, TForm& form, int readMask, int writeMask) {
  // Mask 6 allows groups 1 and 2 but not 0; the "& 31" keeps the shift within the 32 bits.
  const auto allows = [](int mask, const Field& field) { return (mask >> (field.Group & 31) & 1) != 0; };
  for (TComponent* component : form.Components) {
    if (component->Tag > 10000) continue;
    if (auto* picker = dynamic_cast<TButton*>(component); picker && picker->Tag == 50) {
      const Field* field = dataset.FindField(picker->Name.mid(2));
      if (!field) continue;
      picker->SetVisible(allows(readMask, *field));
      if (allows(readMask, *field)) picker->Tag = allows(writeMask, *field) ? -1 : 0;
      continue;
    }
    const auto* bound = dynamic_cast<BoundControl*>(component);
    if (!bound || !bound->Source() || bound->Source()->Data() != &dataset) continue;
    const Field* field = bound->BoundField();
    if (!field) throw Error("Field '" + component->Name + "' not found");
    // The cast needs each bound component to be a TControl.
    ApplyToControl(static_cast<TControl&>(*component), allows(readMask, *field), allows(writeMask, *field));
  }
  ApplyCodeListRights(dataset, readMask, writeMask);
}
