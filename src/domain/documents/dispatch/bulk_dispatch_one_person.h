// What a bulk dispatch does for one person of the list: it picks his documents, settles the way of each, and marks it
// for the records service, sends it there at once or hands it to the web application.
#pragma once
#include "domain/documents/dispatch/outgoing_document.h"

struct BulkDispatchRun {
  // What the user chose at the start.
  QStringList Codes = {};
  bool Repeated = false;
  int Type = -1;
  bool WasAutomatic = false;  // before a decision after an appeal turned it into a letter with a receipt
  QDateTime Date = {};        // of that letter, or of a hand-over in person
  bool InformReferent = false;
  bool UploadsMissing = false;
  QString ActionWord = {};
  QSet<QString> Dead = {};  // persons

  // What he answered on the way.
  std::optional<bool> AllDocuments = {}, CommonEnvelopes = {};
  std::optional<bool> HandsOverWithoutPapers = {};  // for all applicants who owe documents; false = they are skipped
  std::optional<bool> RepeatsOpen = {};             // also what is still on its way, by another one
  std::optional<bool> RepeatsOld = {};              // also what left months ago
  std::optional<bool> SendsForgotten = {};          // also what was made months ago
  bool SkipsFailedUploads = false;

  struct Envelope {
    QString Application = {};
    int DeliveryId = 0;
    SpslId Document = {};
  };
  QMap<QString, Envelope> Envelopes = {};  // by person, address and referent

  QSet<QString> Dispatched = {};                          // studies or applications
  QStringList Errors = {}, Enveloped = {}, Invalid = {};  // lines of the report
  QStringList WithoutDocument = {};                       // they are many, and stand behind the real failures
  QMap<int, QStringList> Posted = {};                     // by the way
};

// The condition on a delivery row whose PDF the records service still waits for.
inline const QString kAwaitsUpload =
    "DATUMODESLANI is null and SPSLSEND = 'A' and STAV is null and STORNO = 'N' and CJ like 'VQ%/%/20%'";

void DispatchDocumentsOf(const Addressee& person, BulkDispatchRun& run);  // Abort: the user interrupted the run
