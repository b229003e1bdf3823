// Every rule that a study must pass before it is saved. The first one that fails leads to its field and ends the save.
#pragma once
#include "domain/validation/required_items.h"

std::vector<CheckedItem> RequiredInStudy();  // of the study in edit
bool ValidateStudyBeforeSave(bool isNew);    // also writes the columns that follow from the others
