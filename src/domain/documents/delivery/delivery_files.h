// The documents of delivery rows as files, wherever they are kept, and the list of a person's documents. The documents
// window, dispatch and imports use them.
#pragma once
#include "domain/documents/delivery/stored_documents.h"

class Query;

enum class DeliveryPart { Document, Receipt, Cancellation };
struct DeliveryPdf {
  int DeliveryId = 0;  // of a cancellation it is the notice's own row, SVIDDORUCSTORNO
  DeliveryPart Which = DeliveryPart::Document;
  DocumentSlot Slot = DocumentSlot::Main;
};
// Reads it from the database or fetches it from the web application. The bytes are empty when the row has no such
// document; a fetch that fails or brings something else than a PDF throws Error, or Abort when a message was shown.
QByteArray ReadDeliveryPdf(const DeliveryPdf& pdf);

enum class DeliveryFileMode {
  SaveAs,     // asks for the name and reports
  View,       // opens it in the desktop's viewer
  Quiet,      // writes a work file and shows no message of its own
  Temporary,  // writes a work file and says why a fetch failed
};
// Returns the name of the written file, or an empty text. Work files lie in the private folder.
QString SaveDeliveryFile(DeliveryFileMode mode, const DeliveryPdf& pdf);
void ViewPdfFile(const QString& fileName);  // offers to save it when no program shows it

// Opens the list and stands on the row with this ID, else on the first. The list holds no contents: its columns
// DOCUMENT and DOCUMENT2 are "A" where one is stored and NULL where not.
void OpenDeliveryList(QChar kind, const QString& ident, const QString& currentId, Query& list);

struct ExportedDocument {
  QChar Kind = 'S';
  QString FilePath = {}, DocType = {};
  QString NameOverride = {};  // is examined in place of the file's name
  bool CheckOnly = false;
  bool Another = false;  // the file is not the exported document: what was known of that one goes
  bool ByNote = false;   // the name of a cancellation notice carries the key of the cancelled row
  QString SpslSend = {}, ImportFileName = {};
};
// Puts an edited export in the place of the undispatched document. Returns why not, or an empty text.
QString ReplaceExportedDocument(const ExportedDocument& exported);
