// Cancels a call or takes its cancellation back: the one that is selected, or those of its kind in the main window's
// list. A call that has been dispatched is cancelled by a notice. The window of calls and the documents window use it.
#pragma once

class Dataset;

struct CallCancellation {
  Dataset& Call;               // its row: SVID, SIDENT, TYPSOUBORU, SVSTAV, DATUMODESLANI
  QString& LastReason;         // of a notice; is offered, and takes the one that is entered
  bool FromDocuments = false;  // one call then stays in force without its notice, and the records service is not told
};
// Asks and reports itself. Returns false when the user has drawn back.
bool CancelOrRestoreCalls(const CallCancellation& cancellation);
