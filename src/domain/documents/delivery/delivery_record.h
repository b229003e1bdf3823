// The delivery rows of outgoing documents and their stored PDFs. Letters, calls, imports and prints of the web
// application all store through SaveDeliveryRecord.
#pragma once
#include "domain/documents/delivery/stored_documents.h"

class Dataset;

struct DeliveryToSave {
  QChar Prefix = 'S';            // S: the record is a study, U: an application
  Dataset* PersonRow = nullptr;  // stands on it: SIDENT and SOIDENT, or UIDENT, UOIDENT and USIDENT
  QString DocType = {};          // TPISEMNOSTI.KOD
  QString PdfFile = {};          // converted in place to PDF/A-3b unless it is signed; empty = only the row is written
  int StoredDocyId = 0;          // set: the PDF is in DOCY already, and only the delivery row is written
  DocumentSlot Slot = DocumentSlot::Main;

  // Which row is written. With none of these it is the person's undispatched row of the type, or a new one.
  int RowId = 0;
  int RowIdHint = 0;               // is taken when no other row is found
  bool ForceNew = false;           // always a new row
  bool ReuseUndispatched = false;  // the newest undispatched row; it is a failure when there is none
  QString SourceFileName = {};     // the name of an exported document selects its row

  // Columns that keep their value when nothing is given.
  QString Note = {}, Cj = {}, Pid = {}, SpslSend = {}, FeeId = {};
  QString RequestId = {};                            // UZADOSTI.ID of an application, SPREZKUMY.ID of a study
  QString PositiveDecision = {};                     // A, N
  QString FilingId = {}, FilingSource = {};          // the record of the filing office that the document answers
  QString SignRef = {}, SignDek = {}, SignZas = {};  // keys of the officer, the dean and the deputy who sign
  // Columns that are written in any case.
  QString SendMail = {}, Combined = {};  // A, N
  QString PageCount = {}, ImportFileName = {};

  bool ShowErrors = true;
};
struct SavedDelivery {
  int RowId = 0;           // 0 = nothing was stored
  QString ErrorText = {};  // why not
  explicit operator bool() const { return RowId != 0; }
};
SavedDelivery SaveDeliveryRecord(const DeliveryToSave& delivery);  // all or nothing

struct UndispatchedRow {
  QString Column = "ID";  // or DOCYID, DOCYID2
  QChar Prefix = 'S';
  QString Ident = {}, DocType = {};
  QString Note = {};      // set: only a row with this note
  QString FileName = {};  // the name of an exported document of this person and type selects its row
  int RowId = 0;          // else this does
  bool NewestFirst = false;
};
int VratIDzDorucovani(const UndispatchedRow& wanted);  // the column's value; 0 = there is no such row

// The name under which a document is exported, and by which an import finds its row again.
struct ExportName {
  QString DocType = {}, Id = {}, DocyId = {};  // Id: of the delivery row, for a call that of the call
  QString Ident = {}, Name = {};               // of the study or application; surname and first name
};
QString ExportFileName(const ExportName& name);
std::optional<ExportName> ReadExportName(const QString& fileName);  // none unless its three keys are numbers

// It may be made again after it was stored or sent.
bool IsMultiKodAllowed(QChar programKind, const QString& documentType);
bool IsCallDocument(const QString& documentType);  // its delivery row keeps the key of its call in POZNAMKA
// A condition on a delivery row under this alias: it is no call, or its call is not cancelled.
QString CallInForce(const QString& alias);
