// The window "Podmínky položky filtru": the user says what one field of a filter must be. The filter dialog opens it.
#pragma once
#include "filters/filter_model.h"

// Conditions and flags of a field; the item becomes active. False = cancelled, and the item is as it was.
bool EditConditions(tCo table, TPolozka_Row& item);
