// Cancels dispatched documents with a notice to their persons: one, or all of a type that left on one day.
#pragma once

struct Cancellation {
  QString DocumentType = {};
  QStringList Idents = {};  // of the studies or applications
  int DeliveryId = 0;       // the one document; 0 = all that left on the day
  QDate Dispatched = {};
  std::function<void(int deliveryId)> MakeNotice = {};
};
void CancelDocuments(const Cancellation& cancellation);  // tells the user how it went
