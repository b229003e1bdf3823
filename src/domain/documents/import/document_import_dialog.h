// The window "Import písemnosti": takes PDFs that were made elsewhere into the documents of the main window's persons,
// or only asks for which documents reference numbers are to be reserved.
#pragma once

class Dataset;

enum class ImportMode {
  OneFileForAll,  // of the list
  Folder,         // files named after their persons
  Cancellation,   // the same for the current person's notice of a cancellation
  OneFile,        // for one person
  Reservation
};

struct DocumentImport {
  ImportMode Mode = ImportMode::OneFile;
  QString Ident = {};             // of the one person; empty = the current one
  Dataset* Deliveries = nullptr;  // of OpenDeliveryList: its current row may be replaced
  QString Code = {};              // of a reservation: the only type that is offered
};

struct ImportEnd {
  int DeliveryId = 0;  // OneFile: the row that took it
  QString Code = {};   // Reservation: the chosen type; empty = cancelled
  int Count = 0;
};
ImportEnd ShowDocumentImport(const DocumentImport& import);
