// Keeps the datasets of the tabs in step with the row of the list.
#pragma once
class Dataset;

void SynchronizeDetailDataset(Dataset& dataset, const QString& keyField);  // opens it anew when it shows another study or its filter changed
