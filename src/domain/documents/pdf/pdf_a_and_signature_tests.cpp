/*
 * Answers whether a PDF bears a signature or a seal, and which archive level it declares. A file
 * on disk may also be put to the seal service, while the document of a delivery row is only
 * searched for a signature. Whether a missing signature matters depends on the document type and
 * on the database instance.
 */
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"

#include <QFile>

#include "common/sql/statements.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/services/seal_service.h"
#include "platform/files/file_bytes.h"
#include "platform/pdf/pdf_document.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

PdfSignatureTest IsPdfSigned(const QString& fileName) {
  if (fileName.isEmpty()) return {};
  try {
    if (PdfDocument::Load(fileName).Signed()) return { 1 };
  } catch (const Error& error) {
    ShowMsg("Chyba načtení PDF dokumentu: " + error.Text);
  }
  // An unreadable file gets here too, after its message, so the seal service may still find it
  // sealed.
  if (!AtUniversity() || !IsSealValidationSetUp()) return {};
  const SealAnswer seal = VerifyPdfSeal(fileName);
  return { seal ? kSeal : 0, seal.Message };
}

bool IsStoredSigned(int deliveryId) {
  const QByteArray file = ReadDeliveryPdf({ deliveryId });
  try {
    return !file.isEmpty() && PdfDocument::Read(file).Signed();
  } catch (const Error&) {  // it is no PDF
    return false;
  }
}

static bool OnTestInstance() {
  const QString& marker = Settings().TestInstanceMarker;
  // An empty marker has to be ruled out first, because contains() finds an empty text in any name.
  return !marker.isEmpty() && Value("select sys_context('USERENV', 'INSTANCE_NAME') from DUAL")
                                  .toString()
                                  .contains(marker, Qt::CaseInsensitive);
}

bool FindUnsignedDocuments(const QString& documentType, int deliveryId, QString& note) {
  note.clear();
  const QString type = documentType.toUpper();
  // Other types, and all documents of a test instance, pass without being read.
  if ((!type.contains("ROZH") && !type.contains("VYZVOP")) || OnTestInstance()) return true;
  try {
    const QByteArray file = ReadDeliveryPdf({ deliveryId });
    // The note stays empty here: false without words means that there is no stored document.
    if (file.isEmpty()) return false;
    if (PdfDocument::Read(file).Signed()) return true;
    note = " - elektronicky nepodepsaný dokument";
  } catch (const DbError&) {
    // A database failure goes on to the caller instead of ending as a note about the document.
    throw;
  } catch (const Error& error) {
    note = " - chyba načtení PDF dokumentu: " + error.Text;
  } catch (const Abort&) {
    note = " - dokument se nepodařilo stáhnout";
  }
  return false;
}

bool DetectPdfAConformance(const QString& fileName, QString* level) {
  // A missing file is tested as empty bytes. The level is handed out even when the answer is
  // false.
  const QString declared = PdfALevel(QFile::exists(fileName) ? LoadFile(fileName) : QByteArray());
  if (level) *level = declared;
  return declared == "PDF/A-3B";
}
