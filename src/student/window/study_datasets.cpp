#include "student/window/study_datasets.h"

void SynchronizeDetailDataset(Dataset&, const QString&) {}
