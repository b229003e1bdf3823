/*
 * Turns the open PDF of a letter into a file: the attachment is appended, the last page is
 * finished, and then the document is either signed into the file or written plainly and, in seal
 * mode, sealed.
 */
#include "domain/letters/options/letter_file.h"

#include "common/text/text_functions.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/signing/pdf_signer.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/options/letter_options.h"
#include "domain/services/seal_service.h"

bool IsLetterSigned(const LetterOptions& options) {
  return options.Action == LetterAction::Pdf && (!options.KeyFile.isEmpty() || TokenSlot != kNoToken);
}

static void Sign(const LetterOptions& options, const QString& file) {
  PdfKit& document = *CurrentPdfInfo.lpdf;
  try {
    MPdfSigner().SignToFileEx(document, file,
                              { .SignatureFile = options.KeyFile,
                                .Password = options.KeyPassword,
                                .Appearance = CreateSignatureAppearance(document, options.English, SignerName) });
  } catch (const Error& error) {
    throw RunBroken(error.Text);
  }
}

void WriteLetterFile(const LetterOptions& options, const QString& file, bool sign) {
  RequireWholeLetter();
  MyInfoPDF pdf = CurrentPdfInfo;
  // A result of 0 is a failure only if a file was to be attached; the call is made in either case,
  // as it also receives Duplex.
  if (AppendPdfFile(pdf, options.Duplex, options.AttachPdf) == 0 && !options.AttachPdf.isEmpty())
    throw RunBroken("Soubor " + Quoted(options.AttachPdf) + " se nepodařilo připojit");
  FinishPdfPage(pdf.lpdf.get());
  if (sign) return Sign(options, file);
  FinishLetterOutput(file);
  // Sealing needs the written file, which is both its input and its output. A signed letter has
  // returned before and gets no seal.
  if (SigningMode != kSeal) return;
  if (const SealAnswer sealed = SealPdf(file, file); !sealed)
    throw Error("Soubor " + Quoted(file.section('/', -1)) + " se nepodařilo vytvořit: " + sealed.Message);
}
