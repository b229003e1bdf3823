// The letters of calls, and the notices by which dispatched documents are cancelled.
#pragma once

class Dataset;
struct LetterOptions;

struct CallsRun {
  QString Code = {};        // of a new call
  Dataset* Call = nullptr;  // else the row with the call: its SVID, TYPSOUBORU and DATUMODESLANI
  int Year = 0;             // the current academic one
};
// Asks in the print dialog, then makes the letter for the main window's student or for its whole list. At the
// university the dialog also enters or corrects the call. Returns whether it has changed a study.
bool GenerateEnrolmentCalls(const CallsRun& run);

// Make, sign and store the notice: a delivery row of the type STORNO for the same person, whose note is the key of the
// cancelled row or call. A call also gets the link to it. A failure is thrown and leaves no row; after a failed
// signature it is an Abort, so that no run tries the key again. The caller ends the signing.
void MakeCancellationNotice(int deliveryId, const LetterOptions& options);
void MakeCallCancellationNotice(const QString& callId, const LetterOptions& options);
