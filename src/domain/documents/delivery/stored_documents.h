// The files of documents as the table DOCY keeps them: Base64 text in one line. Read, write and remove them through
// here: several delivery rows may share one.
#pragma once

QString FileToBase64(const QString& fileName);   // in lines of 76 characters, as messages to services carry it
QString Base64Lines(const QByteArray& bytes);    // likewise
QByteArray Base64ToStream(const QString& text);  // with or without line breaks

// A delivery row has a main document and may have a second one. The second is the original, the first then its copy.
enum class DocumentSlot { Main, Second };
inline QString SlotSuffix(DocumentSlot slot) { return slot == DocumentSlot::Second ? "2" : ""; }  // of column names

// Runs an INSERT into DOCY, DORUCOVANI or UPPRILOHA and returns the key. A failure throws and shows nothing.
int InsertDocumentRow(const QString& insert, const QVariantMap& values, const QString& key);

QByteArray ReadStoredDocument(int docyId);  // empty when there is no such row or it has no content yet
int InsertStoredDocument(const QString& documentType, const QByteArray& file);  // the new DOCID
// Gives the delivery row this file. A DOCY row is overwritten only while no other delivery row points to it, so a
// dispatched document never changes through the row of its repeated dispatch. Returns the DOCID now linked. It is an
// Error when the row is dispatched and has such a document.
int WriteDeliveryDocument(int deliveryId, DocumentSlot slot, const QByteArray& file);
void LinkDeliveryDocument(int deliveryId, DocumentSlot slot, int docyId);  // likewise; 0 leaves the row without one
void WriteStoredDocument(int docyId, const QByteArray& file);              // Error when it is missing or was dispatched
void DeleteUnusedDocument(int docyId);   // does nothing while a delivery row points to it
void DeleteDeliveryRow(int deliveryId);  // with the documents that only this row has
