/*
 * Replaces stored documents, either with a given file or with a signed version of what is stored.
 * Signing reads the document into a work file, has SignPdfFile sign a copy, checks that the stored
 * one is still the same, and writes the result back. Failures come back as a text or false, not as
 * an Error.
 */
#include "domain/documents/signing/stored_document_signing.h"

#include <QFile>

#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/signing/pdf_signer.h"
#include "platform/files/file_bytes.h"
#include "shell/message_window.h"

bool ReplaceStoredDocument(const ReplacedDocument& replaced) {
  try {
    const QByteArray file = LoadFile(replaced.FileName);
    // Stops an empty file from replacing a document that has content.
    if (file.isEmpty()) throw Error("Soubor je prázdný.");
    if (replaced.DeliveryId)
      WriteDeliveryDocument(replaced.DeliveryId, replaced.Slot, file);
    else
      WriteStoredDocument(replaced.DocyId, file);
    return true;
  } catch (const Error& error) {
    if (replaced.ShowError) ShowMsg("Nepodařilo se nahradit uložený soubor\r" + error.Text);
    return false;
  }
}

StoredSignature SignStoredDeliveryDocument(const StoredSigning& signing) {
  const WorkFile file;
  // Begins the message of an Error caught below, so it must change when the work moves on to the
  // next stage.
  QString step = "Chyba stažení dokumentu z uložiště: ";
  try {
    const QByteArray stored = ReadDeliveryPdf({ signing.DeliveryId });
    if (stored.isEmpty()) return { .Error = "Písemnost nemá uložený dokument." };
    SaveFile(file.Path, stored);
    if (IsPdfSigned(file.Path)) return { .AlreadySigned = true };
    const SignedPdf result = SignPdfFile({ .FileName = file.Path,
                                           .SignatureFile = signing.SignatureFile,
                                           .Password = signing.Password,
                                           .English = signing.English });
    // The same path means that no way to sign was chosen. That would hold for the next document
    // too, so the run stops.
    if (result.OutFile == file.Path) return { .Break = true, .Error = "Není zvolen způsob podpisu." };
    if (result.OutFile.isEmpty()) return { .Break = result.Break, .Error = result.Error };
    // Set only after the two checks, when the result is known to be a separate file. It is removed
    // after a failure as well.
    const auto tidy = qScopeGuard([&] { QFile::remove(result.OutFile); });
    step = "Nepodařilo se nahradit uložený soubor: ";
    // The token's PIN may have been waited for.
    if (ReadDeliveryPdf({ signing.DeliveryId }) != stored) throw Error("písemnost mezitím vyhotovil znovu někdo jiný");
    // The document and its SPSLSEND mark belong together: an Error in the update skips the Commit
    // for both.
    DbTransaction together;
    WriteDeliveryDocument(signing.DeliveryId, DocumentSlot::Main, LoadFile(result.OutFile));
    Change("update DORUCOVANI set SPSLSEND = 'A' where ID = :ID", { { "ID", signing.DeliveryId } });
    together.Commit();
    return { .Signed = true };
  } catch (const Error& error) {
    return { .Error = step + error.Text };
  } catch (const Abort&) {
    return { .Error = "Dokument se nepodařilo stáhnout z uložiště." };
  }
}
