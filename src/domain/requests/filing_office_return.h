// "Vrátit do nezp. podat.": a document or a request that came through the filing office goes back there.
#pragma once
#include "domain/documents/attachments/attachment_approval.h"

class Dataset;

// The row is one of OpenAttachmentList. The records service acts first; only then is anything changed here, all or
// nothing. What was approved is rejected before it goes, as when it is cancelled, and comes back by its type for the
// new count of the documents. Nothing after a message, or when the user does not want it.
using RejectedAttachments = std::map<QString, ApprovalChange>;
std::optional<RejectedAttachments> ReturnToFilingOffice(Dataset& row, Dataset& application);
