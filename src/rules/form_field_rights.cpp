/*
 * Turns a read mask and a write mask into the state of a form's controls. The Group of a field
 * picks its bit in both masks: the read bit decides whether the control shows, the write bit its
 * Tag and whether it can be edited. The walk over the form settles picker buttons and bound
 * controls, and then the code lists get the same masks.
 */
#include "rules/form_field_rights.h"

#include "codelists/code_list_bindings.h"

static bool ApplyToPicker(Dataset& dataset, TButton& picker, int readMask, int writeMask) {
  // The button's name without its first two characters is the name of the field.
  const Field* field = dataset.FindField(picker.Name.mid(2));
  if (!field) return false;
  // The & 31 keeps the shift within 32 bits, so group 33 shares the bit of group 1.
  picker.SetVisible(readMask >> (field->Group & 31) & 1);
  if (picker.Visible()) picker.Tag = writeMask >> (field->Group & 31) & 1 ? -1 : 0;
  return true;
}

static void ApplyToControl(TControl& control, bool readable, bool writable) {
  control.SetVisible(readable);
  // A TDBText only displays, so the write right does not matter to it.
  if (!readable || dynamic_cast<TDBText*>(&control)) return;
  control.Tag = writable ? -1 : 0;
  if (auto* edit = dynamic_cast<TDBEdit*>(&control)) {
    edit->SetGround(clWindow);
    edit->SetReadOnly(!writable);
  } else if (auto* memo = dynamic_cast<TDBMemo*>(&control)) {
    memo->SetGround(clWindow);
    memo->SetReadOnly(!writable);
  } else {  // check boxes and radio groups
    control.SetEnabled(writable);
  }
}

void ApplyFieldRightsToForm(Dataset& dataset, TForm& form, int readMask, int writeMask) {
  for (TComponent* component : form.Components) {
    if (component->Tag > 10000) continue;
    if (auto* picker = dynamic_cast<TButton*>(component); picker && picker->Tag == 50) {
      ApplyToPicker(dataset, *picker, readMask, writeMask);
      continue;
    }
    const auto* bound = dynamic_cast<BoundControl*>(component);
    if (!bound || !bound->Source() || bound->Source()->Data() != &dataset) continue;
    const Field* field = bound->BoundField();
    // Ends the walk with an error; controls handled before this one keep their new state.
    if (!field) throw Error("Field '" + component->Name + "' not found");
    ApplyToControl(static_cast<TControl&>(*component), readMask >> (field->Group & 31) & 1, writeMask >> (field->Group & 31) & 1);
  }
  ApplyCodeListRights(dataset, readMask, writeMask);
}
