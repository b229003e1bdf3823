#include "domain/documents/dispatch/personal_handover.h"

#include "shell/not_built_yet.h"

bool DispatchByPersonalHandover(const Handover&) { NotBuiltYet("Písemnosti"); }
bool StoreDeliveryReceipt(const QString&, int) { NotBuiltYet("Písemnosti"); }
void StoreDeliveryViaWeb(int) { NotBuiltYet("Písemnosti"); }
RepeatedRow CopyDeliveryRowForRepeat(const QString&, int) { NotBuiltYet("Písemnosti"); }
