#include "domain/documents/bulk/signature_options.h"

#include "shell/not_built_yet.h"

std::optional<KeyFileChoice> ShowBulkSignatureDialog(const QString&) { NotBuiltYet("Písemnosti"); }
