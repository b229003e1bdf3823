// What a save cannot do without, told once by each window: a star stands at these fields while a record is edited, and
// a refused save names all that are still empty.
#pragma once
#include "domain/validation/checked_item.h"

void MarkRequired(const TForm& form, const std::vector<CheckedItem>& items);  // and no other field
bool CheckAllFilled(const std::vector<CheckedItem>& items);                   // leads to the first that is empty
