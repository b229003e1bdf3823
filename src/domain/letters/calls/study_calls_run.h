// The letters of calls, and the notices by which dispatched documents are cancelled.
#pragma once

class Dataset;
struct LetterOptions;

struct CallsRun {
  QString Code = {};             // of a new call
  Dataset* Corrected = nullptr;  // else the row of OpenDeliveryList whose call is corrected
  int Year = 0;                  // the current academic one
};
bool GenerateEnrolmentCalls(const CallsRun& run);  // true: it has changed a study

// Makes, numbers, signs and stores the notice about this delivery row: a row of the type STORNO for the same record,
// with the cancelled row's ID as its note. A failure is shown or thrown; the caller looks whether the row is there.
void MakeCancellationNotice(int deliveryId, const LetterOptions& options);
