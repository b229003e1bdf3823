#include "domain/applicants/filing_documents.h"

#include "shell/not_built_yet.h"

FiledAttachments FileDocumentToApplicantFile(const AttachmentFiling&) { NotBuiltYet("Zařazení příloh do spisu"); }
