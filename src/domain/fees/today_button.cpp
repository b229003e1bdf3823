/*
 * Remembers which edit of a form had the focus last, so that a button, which takes the focus
 * itself, and F12 can both work on that field through the caller's callback.
 */
#include "domain/fees/today_button.h"

#include "platform/house.h"

void OfferToday(TForm& form, TButton& button, const std::function<void()>& set) {
  button.SetHint("Kliknutím vložíte do zvoleného políčka dnešní datum (F12)");
  const auto last = std::make_shared<TControl*>(nullptr);
  for (TComponent* component : form.Components) {
    auto* edit = dynamic_cast<TEdit*>(component);
    if (!edit) continue;
    // A handler that the edit already has is kept and runs after the edit is noted. One assigned
    // later would replace this one, and the edit would no longer be noted.
    edit->OnEnter = [edit, last, own = edit->OnEnter](TComponent* sender) {
      *last = edit;
      if (own) own(sender);
    };
  }
  button.OnClick = [&form, &button, last, set](TComponent*) {
    if (form.ActiveControl == &button && *last && (*last)->CanFocus()) (*last)->SetFocus();
    set();
  };
  form.OnKeyDown = [set](TComponent*, KeyStroke& key) {
    if (key.Code != keyF12 || !key.Plain()) return;
    key.Code = 0;
    set();
  };
}

void SetTodayInField(TControl* control) {
  auto* edit = dynamic_cast<TDBEdit*>(control);
  Field* field = edit ? edit->BoundField() : nullptr;
  if (field && field->Type == DataType::Date && !edit->ReadOnly() && edit->FieldEditable()) field->Set(Clock().date());
}
