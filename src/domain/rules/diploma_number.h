// The number of a diploma, which a graduate gets once.
#pragma once
class Dataset;

// Of a graduate without a number: the new one; "0" nothing to do, "-2" none was given, "-1" failed, which was told.
QString FillDiplomaNumber(Dataset& study);
