// The number of a diploma, which a graduate gets once, and whether its data have been sent to be printed.
#pragma once
class Dataset;
class TControl;

// Of a graduate without a number: the new one; "0" nothing to do, "-2" none was given, "-1" failed, which was told.
QString FillDiplomaNumber(Dataset& study);

// False: the edited study was given the number of another one, and the user was told and led back to it.
bool CheckTypedDiplomaNumber(Dataset& study, TControl& edit);

// For who changes what stands on the diploma of a study: its data were sent already and are to be sent again. "" = not
// yet.
QString DiplomaDataSent(int study);
