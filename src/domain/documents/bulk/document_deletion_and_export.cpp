#include "domain/documents/bulk/document_deletion_and_export.h"

#include "shell/not_built_yet.h"

bool DeleteDeliveryDocument(Dataset&, Dataset*) { NotBuiltYet("Písemnosti"); }
bool DeleteUndispatchedOfType(const QString&, const QString&, Dataset*, bool&) { NotBuiltYet("Písemnosti"); }
