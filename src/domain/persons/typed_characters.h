// Keeps unwanted characters out of the fields for numbers and dates in the windows of a person.
#pragma once
#include "platform/ui/controls.h"

// Returns a handler for OnKeyPress. The editing keys always pass.
inline CharEvent AcceptsDigitsAnd(const QString& characters) {
  return [characters](TComponent*, QChar& typed) {
    const bool digit = typed >= '0' && typed <= '9';
    if (typed >= ' ' && !digit && !characters.contains(typed)) typed = QChar();
  };
}
