// What the tests of stored documents share: small PDFs, their texts, and rows that hold them.
#pragma once
#include <doctest/doctest.h>

#include <QFile>

#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/stored_documents.h"
#include "platform/desktop/processes.h"
#include "platform/files/file_bytes.h"
#include "platform/pdf/pdf_document.h"
#include "platform/security/certificates.h"
#include "shown_messages.h"
#include "test_files.h"
#include "test_house.h"

// Ends with a semicolon, so that a test can append further statements directly.
inline const QString kNoDeliveries = "delete from DORUCOVANI; delete from DOCY;";

inline QString TestKeyFile() { return TestFile("platform/security/key.pfx"); }  // its password is "heslo"

// One page for each word.
inline QByteArray PdfSaying(const QString& words, bool withSignature = false) {
  PdfDocument document;
  // Words are split at single spaces, so two spaces in a row would add an empty page. The page is
  // A4 in millimetres, drawn on in tenths of them.
  for (const QString& word : words.split(' '))
    document.AddPage({ 210, 297 }, { 2100, 2970 }).DrawText(QPoint(240, 900), word);
  return withSignature ? document.SignedBytes(SignedWith(Certificate::FromKeyFile(TestKeyFile(), "heslo"), {}))
                       : document.Bytes();
}

// Without a name, several files can exist side by side, as the stamping test needs.
inline QString FileWith(const QByteArray& bytes, const QString& name = {}) {
  const QString path = PrivateFileName(name);
  SaveFile(path, bytes);
  return path;
}

inline QString TextOfPdf(const QByteArray& pdf) {
  // The two dashes make pdftotext read the PDF from its input and write to its output. Page and
  // line breaks become single spaces, so three pages read as "a b c".
  return QString::fromUtf8(RunProgram({ "pdftotext", { "-", "-" }, pdf }).Output).simplified();
}

inline bool IsValidlySigned(const QByteArray& pdf) {
  const QByteArray said = RunProgram({ "pdfsig", { FileWith(pdf) } }).Output;
  // Exactly one valid signature is accepted, and it must cover the whole file: anything added
  // after signing fails.
  return said.count("Signature is Valid.") == 1 && said.contains("Total document signed");
}

// A delivery row of study 1 with this document, and with the columns that `changes` sets: "CJ = 'A/1'".
inline void StoreDelivery(int id, const QString& type, const QByteArray& pdf, const QString& changes = {}) {
  Change(R"(
    insert into DORUCOVANI (ID, SIDENT, OIDENT, TYPSOUBORU, DOCYID, KDY, REKTORATNI)
    values (:ID, 1, 1000001, :KIND, :DOCY, sysdate, 'N'))",
         { { "ID", id }, { "KIND", type }, { "DOCY", InsertStoredDocument(type, pdf) } });
  // Runs after the insert, so `changes` can also override the values set there, such as SIDENT or
  // REKTORATNI. It is pasted in as SQL, so texts need their own quotes.
  if (!changes.isEmpty()) Change("update DORUCOVANI set " + changes + " where ID = :ID", { { "ID", id } });
}

// The column holds the number of a stored document. An empty one is read as number 0.
inline QByteArray StoredPdf(int deliveryId, const QString& column = "DOCYID") {
  return ReadStoredDocument(
      Value("select " + column + " from DORUCOVANI where ID = :ID", { { "ID", deliveryId } }).toInt());
}
