// "Vrátit do nezp. podat.": a document or a request that came through the filing office goes back there.
#pragma once
class Dataset;

// The row is one of OpenAttachmentList. The records service acts first; only then is anything changed here, all or
// nothing. False after a message, or when the user does not want it.
bool ReturnToFilingOffice(Dataset& row, Dataset& application);
