#include "domain/documents/signing/stored_document_signing.h"

#include "shell/not_built_yet.h"

bool ReplaceStoredDocument(const ReplacedDocument&) { NotBuiltYet("Písemnosti"); }
StoredSignature SignStoredDeliveryDocument(const StoredSigning&) { NotBuiltYet("Písemnosti"); }
