#include "domain/documents/bulk/bulk_download.h"

#include "shell/not_built_yet.h"

void BulkDownloadDocuments(Dataset&, const BulkDownload&) { NotBuiltYet("Písemnosti"); }
