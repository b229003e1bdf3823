// How one document of a bulk dispatch leaves. bulk_dispatch_one_person chooses the documents.
#pragma once

struct BulkDispatchRun;

struct DispatchFailure {  // thrown for a document that is not dispatched
  QString Reason;
  bool Asks = true;  // whether to interrupt the run
  bool AtWeb = false;
};
struct DispatchSkipped {  // the same for one that is left out on purpose
  QString Reason;
};
// What it says is no longer true, which is nothing against the others of its type.
struct DispatchOutdated : DispatchSkipped {};

void DispatchInRun(int id, int originalId, BulkDispatchRun& run);  // originalId: of a repeated dispatch, else 0
