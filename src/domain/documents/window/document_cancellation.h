// Cancels dispatched documents with a notice to their persons: one, or all of a type that left on one day.
#pragma once

class Dataset;
class DocumentPerson;
struct LetterOptions;

struct Cancellation {
  QString DocumentType = {};
  QStringList Idents = {};  // of the studies or applications
  int DeliveryId = 0;       // the one document; 0 = all that left on the day
  QDate Dispatched = {};
  std::function<void(int deliveryId)> MakeNotice = {};
};
void CancelDocuments(const Cancellation& cancellation);  // tells the user how it went

// Steps that the cancellation of calls shares. `document` is a row with ID and SVIDDORUCSTORNO.
bool AskForCancellationNotice(const QString& ident, LetterOptions& options);  // its reason and who signs it
bool ConfirmBulkCancellation(const QString& type, const QString& dispatched);
bool IsNoticeWaiting(Dataset& document);  // there is one, and it has not left
void ExportCancellationNotice(DocumentPerson& person, Dataset& document);
