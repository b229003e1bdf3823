// Removes documents that were never dispatched. A document with a reference number is cancelled in the records service
// afterwards. The documents window and the imports use it.
#pragma once
#include "domain/documents/delivery/delivery_record.h"

class Dataset;

bool DeleteDeliveryDocument(Dataset& deliveryRow, Dataset* personRow);  // asks first; true = it is gone
void GiveBackDocument(int deliveryId);                                  // of which nothing was stored; shows nothing

// Does nothing when done is set, and sets it: one import deletes only once. Those of before `since` stay, and the heir,
// which takes their place. False after a message.
bool DeleteUndispatchedOfType(const QString& ident, const QString& documentType, Dataset* personRow, bool& done,
                              const QDate& since = {}, int heir = 0);
