// "Dnešní datum" and F12 in the fee details and the review request: today's date goes into the field with the focus.
#pragma once
#include "platform/ui/forms.h"

// `set` runs with the focus back in the field that had it before the button.
void OfferToday(TForm& form, TButton& button, const std::function<void()>& set);
void SetTodayInField(TControl* control);  // only into a date that can be typed in now
