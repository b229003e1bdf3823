// The points of an application that are not won at the examination: for results at school and for practice, and those
// that one faculty takes from its written tests.
#pragma once
class Dataset;

void FillDerivedPoints(Dataset& application);            // of an edited row, whose AdmissionParams are loaded
QList<int> DerivedParts(Dataset& application);           // whose points it fills, so that nobody can type them
int GradeAverageToPoints(int average, int coefficient);  // the average times 100

// For the user, where the edited row corrects an average of the school that the person's other applications keep. Each
// states it by itself, but one approved certificate proves them all, so that nobody looks at the others again.
QString AverageKeptElsewhere(Dataset& application);
