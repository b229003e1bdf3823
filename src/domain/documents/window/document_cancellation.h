// Cancels dispatched documents with a notice to their persons: one, or all of a type that left on one day.
#pragma once
#include "domain/services/records_service/document_actions.h"

class Dataset;
class DocumentPerson;
struct LetterOptions;

struct Cancellation {
  QString DocumentType = {};
  QStringList Idents = {};  // of the studies or applications
  int DeliveryId = 0;       // the one document; 0 = all that left on the day
  QDate Dispatched = {};
  bool SentAgain = false;  // with those whose repetition left on it
  std::function<void(int deliveryId)> MakeNotice = {};
};
void CancelDocuments(const Cancellation& cancellation);  // tells the user how it went

// Steps that the cancellation of calls shares. `document` is a row with ID and SVIDDORUCSTORNO. The first one asks for
// the reason and who signs it.
bool AskForCancellationNotice(const QString& ident, LetterOptions& options, bool ofRectorate = false);
bool ConfirmBulkCancellation(const QString& type, const QString& dispatched, bool sentAgain);
// On a row of DORUCOVANI; the day is bound as :DEN. A cancellation takes all dispatches of a document along, so one
// that was only sent again that day is left out, unless the user has chosen such a one.
QString LeftOnDay(const QString& alias, bool sentAgain);
bool IsNoticeWaiting(Dataset& document);  // there is one, and it has not left
void ExportCancellationNotice(DocumentPerson& person, Dataset& document);

// Of a document that went out more than once: what still waits in the records service must not follow the notice. It is
// read before the cancellation, and withdrawn after it.
class WaitingDispatches {
 public:
  explicit WaitingDispatches(int deliveryId);  // of a call its first letter; 0 = none
  void Withdraw(DocumentPerson& person) const;

  QStringList Letters;  // their rows

 private:
  SpslId document_;
  std::vector<CancelledDispatch> waiting_;
};
