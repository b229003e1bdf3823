/*
 * Keeps the files of delivery rows as Base64 text in DOCY, to which a row points by DOCYID or
 * DOCYID2. Before a file is replaced or linked, SlotToChange locks the delivery row and refuses
 * one whose document has left; the write follows in the same transaction. Several rows may share
 * one DOCY record, so replacing the file of one row must not alter that of another, and a record
 * is deleted only when no row points to it.
 */
#include "domain/documents/delivery/stored_documents.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "platform/files/file_bytes.h"

static const QString kDocyCaption = "chyba update DOCY", kDeliveryCaption = "chyba update DORUCOVANI";

QString FileToBase64(const QString& fileName) { return Base64Lines(LoadFile(fileName)); }

QString Base64Lines(const QByteArray& bytes) {
  const QByteArray text = bytes.toBase64();
  QByteArray lines;
  // The break stands before each line but the first, so none trails: 100 bytes give 136
  // characters, in lines of 76 and 60.
  for (qsizetype at = 0; at < text.size(); at += 76) lines += (at > 0 ? "\r\n" : "") + text.mid(at, 76);
  return QString::fromLatin1(lines);
}

// Qt skips characters outside the Base64 alphabet by default, so text with line breaks decodes as
// well as text without.
QByteArray Base64ToStream(const QString& text) { return QByteArray::fromBase64(text.toLatin1()); }

static QString AsStored(const QByteArray& file) { return QString::fromLatin1(file.toBase64()); }

QByteArray ReadStoredDocument(int docyId) {
  return Base64ToStream(Value("select DOCUMENT from DOCY where DOCID = :ID", { { "ID", docyId } }).toString());
}

int InsertDocumentRow(const QString& insert, const QVariantMap& values, const QString& key) {
  Query query;
  // The statement and the key's name become SQL text as they stand; data belongs in the bound
  // values.
  query.SetSql(insert + " returning " + key + " into :NEW_KEY", values);
  query.Params["NEW_KEY"].Direction = ParamDirection::Out;
  query.Params["NEW_KEY"].Type = DataType::Number;
  RunQuery(query, key == "DOCID" ? kDocyCaption : kDeliveryCaption);
  return query.Params["NEW_KEY"].Value.toInt();
}

int InsertStoredDocument(const QString& documentType, const QByteArray& file) {
  return InsertDocumentRow("insert into DOCY (DOCTYP, DOCUMENT, KDY) values (:KIND, :SVPDF, sysdate)",
                           { { "KIND", documentType }, { "SVPDF", AsStored(file) } }, "DOCID");
}

// False when no record has this id; one caller then inserts a new record, the other throws.
static bool Overwrite(int docyId, const QByteArray& file) {
  return Change("update DOCY set DOCUMENT = :SVPDF, KDY = sysdate where DOCID = :ID",
                { { "SVPDF", AsStored(file) }, { "ID", docyId } }, kDocyCaption) > 0;
}

// A row with the same document in both slots is listed twice, because union all keeps duplicates.
// A size of 1 therefore means a single slot, not just a single row.
static QList<int> RowsOf(int docyId) {
  QList<int> rows;
  for (Dataset& row : Rows(R"(
         select ID from DORUCOVANI where DOCYID = :ID
         union all
         select ID from DORUCOVANI where DOCYID2 = :ID)",
                           { { "ID", docyId } }))
    rows << row["ID"].AsInt();
  return rows;
}

namespace {
struct ChangedSlot {
  int DocyId = 0;
  QString DocumentType = {};
};
}  // namespace

// Locks the row, so that a colleague cannot dispatch it between this test and the change.
static ChangedSlot SlotToChange(int deliveryId, DocumentSlot slot) {
  // The lock ends with the transaction, so the caller must have opened one that also covers its
  // change.
  QueryRows row = Rows("select * from DORUCOVANI where ID = :ID for update", { { "ID", deliveryId } });
  if (row.Empty()) throw Error(QString("Písemnost s ID %1 neexistuje.").arg(deliveryId));
  const int docyId = row["DOCYID" + SlotSuffix(slot)].AsInt();
  // A dispatched row is closed only if its slot has content, in the web storage or in DOCY; an
  // empty slot can still be filled.
  if (!row["DATUMODESLANI"].IsNull() &&
      (!row["ULOZISTEID" + SlotSuffix(slot)].IsNull() ||
       !Value("select 1 from DOCY where DOCID = :ID and DOCUMENT is not null", { { "ID", docyId } }).isNull()))
    throw Error("Písemnost je již odeslána, její dokument nelze nahradit.");
  if (row["DATUMODESLANI"].IsNull() && IsHandedOver(deliveryId))
    throw Error("Písemnost právě odesílá někdo jiný, její dokument nelze nahradit.");
  return { docyId, row["TYPSOUBORU"].Text() };
}

// Readers prefer the storage of the web application, so the row must no longer point there.
static void Link(int deliveryId, DocumentSlot slot, int docyId) {
  // An id of 0 is written as null and empties the slot.
  Change(QString("update DORUCOVANI set DOCYID%1 = :DOCY, ULOZISTEID%1 = null, ULOZISTETYP%1 = null where ID = :ID")
             .arg(SlotSuffix(slot)),
         { { "DOCY", docyId ? QVariant(docyId) : QVariant() }, { "ID", deliveryId } }, kDeliveryCaption);
}

int WriteDeliveryDocument(int deliveryId, DocumentSlot slot, const QByteArray& file) {
  DbTransaction together;
  const ChangedSlot old = SlotToChange(deliveryId, slot);
  // The order matters: Overwrite runs only when this slot is the sole user. A shared, absent or
  // vanished record leads to a new one instead, and the other rows keep theirs.
  const bool inPlace = old.DocyId && RowsOf(old.DocyId).size() == 1 && Overwrite(old.DocyId, file);
  const int docyId = inPlace ? old.DocyId : InsertStoredDocument(old.DocumentType, file);
  Link(deliveryId, slot, docyId);
  together.Commit();
  return docyId;
}

void LinkDeliveryDocument(int deliveryId, DocumentSlot slot, int docyId) {
  DbTransaction together;
  const int old = SlotToChange(deliveryId, slot).DocyId;
  Link(deliveryId, slot, docyId);
  // Only after the new link is written can the old record count as unused. If the same id was
  // linked again, it is still found and stays.
  DeleteUnusedDocument(old);
  together.Commit();
}

void WriteStoredDocument(int docyId, const QByteArray& file) {
  DbTransaction together;
  // Every row that shows this file is locked and tested before the write, so one dispatched row
  // stops the change for all.
  for (const int row : RowsOf(docyId)) {
    const bool second = Value("select DOCYID2 from DORUCOVANI where ID = :ID", { { "ID", row } }).toInt() == docyId;
    SlotToChange(row, second ? DocumentSlot::Second : DocumentSlot::Main);
  }
  if (!Overwrite(docyId, file)) throw Error(QString("Dokument s ID %1 neexistuje.").arg(docyId));
  together.Commit();
}

void DeleteUnusedDocument(int docyId) {
  if (docyId && RowsOf(docyId).isEmpty())
    Change("delete from DOCY where DOCID = :ID", { { "ID", docyId } }, "Nepodařilo se smazat záznam v tabulce DOCY");
}

void DeleteDeliveryRow(int deliveryId) {
  DbTransaction together;
  // The ids are read first because they vanish with the row, and the row goes first because it
  // would still count as a user of its documents.
  QueryRows row = Rows("select DOCYID, DOCYID2 from DORUCOVANI where ID = :ID", { { "ID", deliveryId } });
  Change("delete from DORUCOVANI where ID = :ID", { { "ID", deliveryId } },
         "Nepodařilo se smazat záznam v tabulce DORUCOVANI");
  DeleteUnusedDocument(row["DOCYID"].AsInt());
  DeleteUnusedDocument(row["DOCYID2"].AsInt());
  together.Commit();
}
