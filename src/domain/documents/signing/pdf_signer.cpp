/*
 * Signs a PDF that is in memory, or a stamped copy of a file, or passes the file on to be sealed.
 * SignPdfFile picks the way, and StampAndSign copies the pages, has the certificate chosen, draws
 * the stamp and only then signs, because the stamp names the certificate's owner. MPdfSigner
 * reports a failure by throwing, which StampAndSign turns into the texts of a SignedPdf. The
 * certificate, the signer's name and the login are shared by the documents of a run.
 */
#include "domain/documents/signing/pdf_signer.h"

#include <QFileInfo>

#include "common/private_folder.h"
#include "common/text/text_functions.h"
#include "domain/documents/pdf/pdf_kit.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/signing/certificate_choice.h"
#include "domain/documents/signing/signature_stamp.h"
#include "domain/services/seal_service.h"
#include "platform/files/file_bytes.h"

static Certificate KeyFileCertificate(const SignatureOptions& options) {
  try {
    return CertificateOfKeyFile(options.SignatureFile, options.Password);
  } catch (const Error& error) {
    throw Error("Nepodařilo se připravit certifikát, možnou příčinou je špatného heslo.\r" + error.Text);
  }
}

QByteArray MPdfSigner::SignToData(PdfKit& document, const SignatureOptions& options) {
  Fbreak = false;
  // Returns the Error instead of throwing it, so that each caller shows its own throw. The reset
  // forgets certificate, login and slot, so the next document cannot go on with a half-finished
  // choice.
  const auto endRun = [this](const QString& why) {
    Fbreak = true;
    ResetSigningSession();
    return Error(why);
  };
  const bool fromStore = options.SignatureFile.isEmpty() && options.Slot != kNoToken;
  if (fromStore && !ChooseSigningCertificate()) throw endRun(kNoCertificateText);
  // This must be a copy: endRun resets CachedCertificate while the signer is still in use.
  const StoredCertificate signer = fromStore ? *CachedCertificate : StoredCertificate{ KeyFileCertificate(options) };
  PdfSigning signing = SignedWith(signer.Signing, options.Reason);
  signing.Appearance = options.Appearance;
  signing.Page = options.Page;
  signing.AreaMm = options.AreaMm;
  // The former Finish is copied into the capture before it is replaced; otherwise the new one
  // would call itself. It logs in to the token first, which a certificate without a slot skips. A
  // refused PIN leaves the try block and reaches the last throw, so its message isn't wrapped in
  // the other one.
  signing.Finish = [&, finish = signing.Finish] {
    try {
      if (!signer.Slot || LogInToToken(*signer.Slot)) return finish();
    } catch (const Error& error) {
      throw endRun("Selhalo podepsání dokumentu: " + error.Text);
    }
    throw endRun("Informace pro podepisování nebyly načteny kompletně.");
  };
  return document.SaveToDataWithSign(signing);
}

void MPdfSigner::SignToFileEx(PdfKit& document, const QString& fileName, const SignatureOptions& options) {
  // The bytes are complete before SaveFile is called, so a failed signing writes no file.
  SaveFile(fileName, SignToData(document, options));
}

int CreateSignatureAppearance(PdfKit& document, bool english, const QString& signer) {
  // 2000 by 400 units stand for 100 by 20 mm, which is 20 units to a millimetre. The lines start
  // at 20, 90 and 160, thus 3.5 mm apart.
  Canvas& canvas = document.AddResource(QSizeF(100, 20) * document.MMToUnit(1), { 2000, 400 });
  canvas.SetFont({ .Family = "Arial", .Size = -50 });
  int y = 20;
  for (const QString& line : SignatureStampLines(english, signer))
    canvas.DrawText(QPoint(20, std::exchange(y, y + 70)), line);
  return document.FinishResource();
}

static SignedPdf StampAndSign(const PdfToSign& pdf, const QString& target) {
  PdfKit copy;
  try {
    // Has its own try block, because a file that cannot be read concerns this document alone:
    // Break stays false and the run may go on.
    CopyPdfPages(pdf.FileName, copy);
  } catch (const Error& error) {
    return { .Error = "Chyba načtení importovaného PDF dokumentu: " + error.Text };
  }
  // A key file goes before a token that happens to be plugged in.
  if (!pdf.SignatureFile.isEmpty()) SignerName.clear();
  MPdfSigner signer;
  try {
    // Choosing here, before anything is drawn, makes SignerName known to the stamp. The signer
    // hasn't run yet, so Fbreak is set by hand.
    if (pdf.SignatureFile.isEmpty() && !CachedCertificate && !ChooseSigningCertificate()) {
      signer.Fbreak = true;
      throw Error(kNoCertificateText);
    }
    const PageSurface first = copy.UpdatePage(0);
    SignatureOverlayText(first.Page, { .English = pdf.English, .Scale = first.Text });
    // kCertificateStore is not kNoToken, so without a key file SignToData takes the certificate of
    // the run, whatever TokenSlot holds.
    signer.SignToFileEx(copy, target,
                        { .Slot = kCertificateStore,
                          .SignatureFile = pdf.SignatureFile,
                          .Password = pdf.Password,
                          .Appearance = CreateSignatureAppearance(copy, false, SignerName) });
    return { target };
  } catch (const Error& error) {
    return { .Error = "Chyba vytváření podpisu: " + error.Text, .Break = signer.Fbreak };
  }
}

SignedPdf SignPdfFile(const PdfToSign& pdf) {
  // With no way to sign, the given path comes back unchanged. Callers recognise this by comparing
  // the two paths, and must not delete such a result as if it were a new file.
  if (pdf.SignatureFile.isEmpty() && !pdf.Token && pdf.Mode != kSeal) return { pdf.FileName };
  // With KeepName, "letter.pdf" becomes "letter_", 15 random characters and ".PDF", so results
  // from files of the same name stay apart.
  const QString target = PrivateFileName(
      pdf.KeepName ? QFileInfo(pdf.FileName).completeBaseName() + "_" + RandomString(15) + ".PDF" : QString());
  if (pdf.Mode != kSeal) return StampAndSign(pdf, target);
  const SealAnswer sealed = SealPdf(pdf.FileName, target);
  return { sealed.OutFile, sealed.Message };
}

QString CheckPdfHeader(const QString& fileName) {
  const QByteArray file = LoadFile(fileName);
  if (file.startsWith("%PDF-")) return {};
  // What arrives in place of a PDF may be a text that explains why, so the message quotes its
  // first 4000 bytes without blank lines.
  const QStringList lines = QString::fromUtf8(file.left(4000)).remove('\r').split('\n', Qt::SkipEmptyParts);
  return "Chybí hlavička PDF. " + lines.join("\r\n");
}
