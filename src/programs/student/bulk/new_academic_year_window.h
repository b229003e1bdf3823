// The two windows that prepare the listed studies for the next academic year: the settings, and the batch.
#pragma once

void EditNewYearSettings();
void StartNewYearPreparation();  // a window that is open already comes to the front
