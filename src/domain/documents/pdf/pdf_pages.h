// Changes to the pages of documents before they are stored or handed over: stamps, bar codes, transcripts, joined and
// padded files. The given file stays as it is; results lie in the private folder.
#pragma once

struct MyInfoPDF;
class PdfKit;

void FinishPdfPage(PdfKit* document);  // never fails
// Adds all pages of the file, without its signature, and returns whether it had one. A closed target is opened.
bool CopyPdfPages(const QString& fileName, PdfKit& target);

struct ChangedPdf {
  QString OutFile = {};  // the given file when there was nothing to do; empty = it failed
  QString Message = {};  // why
};
// Writes the time of the import at the foot of the last page. An empty text becomes the present time.
ChangedPdf StampImportDate(const QString& fileName, QString& dateText);

struct BarcodeStamp {
  QString FileName = {};
  QString Barcode = {};      // empty: the records service is asked for that of the delivery row
  QString BarcodeText = {};  // the reference number
  int DeliveryId = 0;
  bool StampDate = false;    // StampImportDate comes first, unless the file is signed
  bool AllowSigned = false;  // the copy is then without the signature
};
ChangedPdf StampBarcodeOnPdf(const BarcodeStamp& stamp, QString& dateText);

ChangedPdf MakeDocumentTranscript(const QString& fileName);  // a copy without signature and header

// Returns the joined file; it is empty when the first file is missing or, after a message, the second is unreadable.
QString MergePdfPages(const QString& fileName, bool padToEven, const QString& secondFile = {});
int AppendPdfFile(MyInfoPDF& letter, bool padToEven, const QString& fileName);  // the number of pages added
