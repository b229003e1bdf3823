// Shows, hides, locks and unlocks the fields of a window as the role's rights on groups of fields say.
#pragma once
class Dataset;
struct TForm;

// Bit n of a mask stands for the fields of group n. Controls get the Tag -1 when they may be edited, else 0; those with
// a Tag above 10000 are left alone. A picker with the Tag 50 follows the field that its name tells after two letters.
void ApplyFieldRightsToForm(Dataset& dataset, TForm& form, int readMask, int writeMask);
