#include "domain/documents/import/document_import_dialog.h"

#include "shell/not_built_yet.h"

ImportEnd ShowDocumentImport(const DocumentImport&) { NotBuiltYet("Import písemnosti"); }
