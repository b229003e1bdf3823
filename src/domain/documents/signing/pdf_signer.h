// Signs PDF documents with a key file or with the certificate of the run, or has them sealed. Letters, imports, prints
// and the bulk actions use it; a run ends with StopAutoPinThread.
#pragma once
#include "domain/documents/signing/signing_token.h"

class PdfKit;

struct PdfToSign {
  QString FileName = {};
  QString SignatureFile = {}, Password = {};  // of the key file
  bool Token = TokenSlot != kNoToken;
  int Mode = SigningMode;
  bool KeepName = false;  // the name of the result begins with that of the file
  bool English = false;   // the stamp
};
struct SignedPdf {
  QString OutFile = {};  // in the private folder; the given file when there is nothing to sign with; empty = it failed
  QString Error = {};
  bool Break = false;  // the whole run must stop
};
SignedPdf SignPdfFile(const PdfToSign& pdf);  // stamps the first page of a copy and signs the copy

struct SignatureOptions {
  int Slot = TokenSlot;  // without a key file the certificate of the run signs, unless this is kNoToken
  QString SignatureFile = {}, Password = {};
  QString Reason = "Oficiální dokument";
  int Appearance = -1;  // from CreateSignatureAppearance
  int Page = 0;
  QRectF AreaMm = {};  // an empty one shows nothing
};
class MPdfSigner {  // saves a document that is in memory with its signature; a failure throws Error and leaves no file
 public:
  bool Fbreak = false;  // after a failure: the user cancelled or the certificate cannot sign, so the run must stop
  void SignToFileEx(PdfKit& document, const QString& fileName, const SignatureOptions& options);
  QByteArray SignToData(PdfKit& document, const SignatureOptions& options);
};
int CreateSignatureAppearance(PdfKit& document, bool english, const QString& signer);

QString CheckPdfHeader(const QString& fileName);  // empty for a PDF, else a message with what the file says
