// Blocks of subjects that belong to no study plan, in the window "Bloky z předmětů": the office keeps them there, and
// the commands for new examinations take the subjects of one.
#pragma once

void BrowsePlanBlocks();
bool ChoosePlanBlocks(QStringList& codes);  // replaces them by those of the chosen block; false = cancelled
