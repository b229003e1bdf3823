#include "domain/documents/dispatch/repeated_dispatch.h"

#include "shell/not_built_yet.h"

int RedispatchDocument(const Redispatch&) { NotBuiltYet("Písemnosti"); }
