// What completes a dispatch: the hand-over in person with its receipt, the storing of a dispatched document by the web
// application, and the row of a repeated dispatch.
#pragma once

class Dataset;

struct Handover {
  int RowId = 0;
  Dataset* ListRow = nullptr;  // the person in the main list; null = the record of the delivery row
  bool Ask = true;
  bool Nonstandard = false;
  QString Faculty = {};   // empty = the current one
  int PreviousRowId = 0;  // the dispatch whose identifier is used again
};
bool DispatchByPersonalHandover(const Handover& handover);  // true = it was recorded

bool StoreDeliveryReceipt(const QString& fileName, int deliveryId);
void StoreDeliveryViaWeb(int deliveryId);  // only asks for it: a failure is not reported

struct RepeatedRow {
  int Id = 0;
  int Repetition = 0;  // 2 for the first repeat
  QString Ident = {};  // of the dispatch in the records service
};
RepeatedRow CopyDeliveryRowForRepeat(int deliveryId);  // shares the documents of the original
int BegunRepetition(int deliveryId);                   // the row of one that has not left; 0 = there is none
