// The points of an application that are not won at the examination: for results at school and for practice, and those
// that one faculty takes from its written tests.
#pragma once
class Dataset;

void FillDerivedPoints(Dataset& application);   // of an edited row, whose AdmissionParams are loaded
QList<int> DerivedParts(Dataset& application);  // whose points it fills, so that nobody can type them
QString SourceOfPoints(Dataset& application, const QString& column);  // of a part: where to enter what is to stay in it
int GradeAverageToPoints(int average, int coefficient);               // the average times 100
