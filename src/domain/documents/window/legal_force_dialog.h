// Confirms that a delivered decision has come into legal force: on the computed day, or earlier because the person has
// waived the appeal.
#pragma once

class Dataset;

bool SetLegalForce(Dataset& delivery);    // the current row of OpenDeliveryList; true = it is stored
void SetLegalForceOfList(Dataset& list);  // of all documents of its persons whose day has come
