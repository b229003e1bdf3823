// The checks of an application before it is saved, in the order in which the user meets them. The first one that fails
// says why and leads to its field. They fill the columns that follow from the field of study, and write nothing.
#pragma once
#include "domain/validation/required_items.h"

std::vector<CheckedItem> RequiredInApplication();  // of the application in edit, like the checks
bool KontrolaPrihlasky();                          // of the application in edit
