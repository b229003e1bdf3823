// The way of one applicant's decision or invitation into the store: its reference number, its PDF with its delivery
// row, and the records service.
#pragma once
#include "domain/documents/delivery/delivery_record_creation.h"
#include "domain/documents/output/letter_finishing.h"
#include "domain/letters/options/letter_options.h"
#include "domain/letters/options/signatory.h"

class QueryRows;

struct NoReferenceNumber : Error {
  using Error::Error;
};

struct ApplicantLetter {
  Dataset& Application;  // a row of NUCHA
  const LetterOptions& Options;
  QString Code = {};
  TUdaje Signatory = {};
  QString Word = "PISEMNOST";  // with which the records service lists it
  int ServiceKind = -1;        // its type there; -1 = as the code is set up
  bool ByMail = true, Positive = false;
  bool Unsigned = false;
};

// A delivery row that it made for the number, and that got no document, is withdrawn at its end.
class LetterStorage {
 public:
  LetterStorage(const ApplicantLetter& letter, LetterRunAnswers& answers) : letter_(letter), answers_(answers) {}
  ~LetterStorage();
  LetterStorage(const LetterStorage&) = delete;

  // Then it cannot be made again, and must not take a number either. Abort: the user ends the run.
  bool WasSent() const;
  // The records service's where the application has a file there, else the application's. Throws NoReferenceNumber.
  QString TakeReferenceNumber();

  void Open(DocumentSlot slot, bool english) const;  // the fine PDF to draw on
  struct Document {
    DocumentSlot Slot = DocumentSlot::Main;
    int Pages = 0;  // that count for the delivery; those of the appended file are added. 0 = it does not count
    bool PadToEven = false;
    QString ImportedFile = {};  // takes the place of what was drawn
  };
  // Ends the open PDF, and stores it or shows its preview. A failure has been shown.
  LetterEnd Store(const Document& document);
  void HandOver() const;  // in a bulk run it stays marked for later. Throws what the service answers

 private:
  QString Column(const char* name) const { return letter_.Application[name].Text().trimmed(); }
  void Withdraw() const;

  const ApplicantLetter letter_;
  LetterRunAnswers& answers_;
  DeliveryRecord delivery_;
  bool made_ = false;
  int stored_ = 0;
};

bool HasApplicationToPrint(Dataset& list);     // else a message says so
QueryRows ApplicationRow(const QString& key);  // of NUCHA
// Runs the step for the list's current row, or in the progress window for all its rows. False: it did not reach the
// end. `leftOut` gets whom a colleague has deleted, or moved to another faculty, since the list was read.
bool ForListedApplications(Dataset& list, bool bulk, QStringList& leftOut,
                           const std::function<bool(Dataset& application)>& goesOn);
