// For a coded field whose picker a window runs itself: Alt+Down in the field presses it, as with a bound code list.
#pragma once
#include "platform/ui/controls.h"

inline void OpenPickerByKey(TControl& field, TControl& picker) {
  field.OnKeyDown = [&picker](TComponent*, KeyStroke& key) {
    if (key.Code != keyDown || !key.Alt || !picker.Enabled() || !picker.Visible()) return;
    key.Code = 0;
    picker.Click();
  };
}
