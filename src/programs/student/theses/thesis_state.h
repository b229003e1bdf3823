// Moves a thesis between its states (signed up, assigned, confirmed) or takes it from its student. The theses tab calls
// these for its current row. A refusal is thrown or has been shown, and then nothing is changed.
#pragma once
class Dataset;

void ChangeThesisState(Dataset& thesis, Dataset& study);  // asks for the new state
void CancelThesisAssignment(Dataset& thesis, Dataset& study);
