// What the save of a new study brings with it: the person's numbers, the data and the photograph of a trainee.
#pragma once
class Dataset;

// The key is the SIDENT that the study was saved with.
void StoreNewStudy(Dataset& study, int key);         // inside the transaction; throws
QString StudiesRepeatedBy(Dataset& study, int key);  // at the level of its faculty; keys joined by ", ", "" = none
void TellNewStudy(Dataset& study, int key, QStringList& notes);  // behind the commit
