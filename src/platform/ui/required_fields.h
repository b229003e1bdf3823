// The star at the label of a field that a save cannot do without. Windows set it through MarkRequired
// (domain/validation/required_items.h), which also names all that is missing.
#pragma once
#include "platform/ui/controls.h"

void SetRequired(const TControl& field, bool required = true);
