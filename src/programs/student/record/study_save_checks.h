// Every rule that a study must pass before it is saved. The first one that fails leads to its field and ends the save.
#pragma once

bool ValidateStudyBeforeSave(bool isNew);  // also writes the columns that follow from the others
