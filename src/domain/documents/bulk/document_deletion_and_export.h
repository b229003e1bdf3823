// Removes documents that were never dispatched. A document with a reference number is cancelled in the records service
// afterwards. The documents window and the imports use it.
#pragma once

class Dataset;

bool DeleteDeliveryDocument(Dataset& deliveryRow, Dataset* personRow);  // asks first; true = it is gone

// Does nothing when done is set, and sets it: one import deletes only once. False after a message.
bool DeleteUndispatchedOfType(const QString& ident, const QString& documentType, Dataset* personRow, bool& done);

// The name under which a document is exported, and by which an import finds its row again.
struct ExportName {
  QString DocType = {}, Id = {}, DocyId = {};  // Id: of the delivery row, for a call that of the call
  QString Ident = {}, Name = {};               // of the study or application; surname and first name
};
QString ExportFileName(const ExportName& name);
