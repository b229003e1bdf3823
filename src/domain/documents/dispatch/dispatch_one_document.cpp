#include "domain/documents/dispatch/dispatch_one_document.h"

#include "shell/not_built_yet.h"

DispatchEnd DispatchDocument(const DocumentDispatch&) { NotBuiltYet("Písemnosti"); }
