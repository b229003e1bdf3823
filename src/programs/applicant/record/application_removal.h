// Takes one application out of the agenda, with all that hangs on it.
#pragma once
#include "domain/applicants/file_registration.h"

enum class Removal {
  Delete,        // its documents and attachments are cancelled
  DeleteUnpaid,  // they are left as they are
  Undo,          // it was just made of a web application, which can be taken over again
  Archive,       // only the row goes, once the archive has it
};

// A row of PRIHLASKA: it became a study, its decision has been dispatched, or an appeal is under way. Empty = it may
// go.
QString WhyNotDeleted(Dataset& application);

// A person's foreign education is recognised, and paid for, once at a faculty: when the application goes, the fee goes
// on with this other one of his, as from a stopped procedure. Null = there is none.
QVariant HeirOfRecognitionFee(int application);

struct RemovedFile {
  SpslCase Matter = {};
  QString Actor = {};
  QString ReferenceNumber = {};
};
// Whole or not at all, as a part of the caller's transaction when there is one; throws. Returns the file in the records
// service that is to be cancelled once all is committed, since the service cannot take that back.
std::optional<RemovedFile> VymazPrihlasku(int application, Removal removal);
bool CancelRemovedFile(const RemovedFile& removed, QStringList& errors);
