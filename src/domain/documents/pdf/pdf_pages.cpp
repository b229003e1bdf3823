/*
 * Copies the pages of PDF files into new documents and changes them there. The stamps and the
 * transcript share one path: load a copy, let a callback draw on it, save it under a private name,
 * and turn an error into a message. Joining and padding use the same page copy but save or append
 * by themselves. Since copied pages lose the signature, whether there was one is asked of the
 * source and passed along.
 */
#include "domain/documents/pdf/pdf_pages.h"

#include <QFileInfo>

#include "common/private_folder.h"
#include "common/sql/statements.h"
#include "common/text/code128_text.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/letters/print_page_state.h"
#include "domain/services/records_service/document_actions.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

static const QString kImportNotRead = "Chyba načtení importovaného PDF dokumentu: ";
static const QString kAttachmentNotRead = "Chyba načtení PDF přílohy: ";

void FinishPdfPage(PdfKit* document) {
  if (document && document->IsPageOpen()) document->FinishPage();
}

bool CopyPdfPages(const QString& fileName, PdfKit& target) {
  PdfKit source;
  // The source is loaded before the target is touched, so an unreadable file leaves a closed
  // target closed.
  source.LoadFromFile(fileName);
  if (!target.IsOpen()) target.CreateMemDocument();
  target.AddPagesFrom(source);
  return source.IsSigned();
}

// Saves a copy of the file's pages on which `draw` has worked.
static ChangedPdf DrawOnCopy(const QString& fileName, const QString& newName, const QString& notRead,
                             const std::function<void(PdfKit& copy, bool wasSigned)>& draw) {
  // An Error from loading, drawing or saving ends as a result with an empty OutFile, which callers
  // take as failure.
  try {
    PdfKit copy;
    const bool wasSigned = CopyPdfPages(fileName, copy);
    draw(copy, wasSigned);
    const QString target = PrivateFileName(newName);
    copy.SaveToFile(target);
    return { target };
  } catch (const Error& error) {
    return { .Message = notRead + error.Text };
  }
}

static QString StampedName(const QString& fileName) {
  // The old extension stays in the name: "a.pdf" becomes "APDF_TMP.PDF". A second stamp on that
  // file gives "APDF_TMPPDF_TMP.PDF", so it does not write over its own source.
  return QFileInfo(fileName).fileName().toUpper().replace(".PDF", "PDF") + "_TMP.PDF";
}

ChangedPdf StampImportDate(const QString& fileName, QString& dateText) {
  if (GetFacultyParams().pmTiskDatumGenerovani == "N" || !QFile::exists(fileName)) return { fileName };
  return DrawOnCopy(fileName, StampedName(fileName), kImportNotRead, [&](PdfKit& copy, bool) {
    // The text goes back to the caller, who can pass it on so that several documents bear the same
    // time.
    if (dateText.isEmpty()) dateText = Clock().toString("dd.MM.yyyy HH:mm:ss");
    const auto [page, factor] = copy.UpdatePage(copy.GetPageCount() - 1);
    page.SetFont({ .Family = "Arial", .Size = int(12 * factor) });
    const QString text = "Importováno: " + dateText;
    // Placed from the measured text, three widths of an X from the right edge and three heights
    // from the bottom, so the font has to be set before.
    page.DrawText(QPoint(page.Size().width() - page.TextWidth(text) - 3 * page.TextWidth("X"),
                         page.Size().height() - 3 * page.TextHeight("X")),
                  text);
  });
}

static QString AskForBarcode(int deliveryId) {
  QueryRows row = Rows("select UIDENT, SIDENT from DORUCOVANI where ID = :ID", { { "ID", deliveryId } });
  // UIDENT goes first, and SIDENT counts only when it is null. Without either the service is not
  // asked.
  const bool applicant = !row["UIDENT"].IsNull();
  const QString ident = row[applicant ? "UIDENT" : "SIDENT"].Text();
  if (ident.isEmpty()) return {};
  const QString barcode = ReadSpslDocumentProfile({ .Name = "OVRBC", .Ident = ident }, SpslDocumentOf(deliveryId),
                                                  { .Names = { "BarCode" } })
                              .section('~', 0, 0);
  // Kept in the row only when there is an answer, so an empty one does not wipe out the PID
  // already stored.
  if (!barcode.isEmpty())
    Change("update DORUCOVANI set PID = :PID where ID = :ID", { { "PID", barcode }, { "ID", deliveryId } });
  return barcode;
}

static void DrawBarcode(const PageSurface& surface, const QString& barcode, const QString& text) {
  Canvas& page = surface.Page;
  // Read before the bar code font replaces it, because the reference number is written in the
  // page's own family.
  const QString family = page.Font().Family;
  QChar check;
  const QString bars = EncodeCode128(barcode, 'B', &check);
  page.SetFont({ .Family = "Code 128", .Size = int(-52 * surface.Text) });
  // Measured while the bar code font is set: the number has to start 15 pixels below the height of
  // the bars.
  const int right = page.Size().width() - page.TextWidth("W"), below = page.TextHeight(bars) + 15;
  page.DrawText(QPoint(right - page.TextWidth(bars), 10), bars);
  page.SetFont({ .Family = family, .Size = int(16 * surface.Text) });
  // Ends left of the right edge of the bars by the width of the check character and the "Î", both
  // measured in the font of the number.
  page.DrawText(QPoint(right - page.TextWidth(text) - page.TextWidth(check + QString("Î")), below), text);
}

ChangedPdf StampBarcodeOnPdf(const BarcodeStamp& stamp, QString& dateText) {
  const bool printsBarcodes = GetFacultyParams().pmTiskSpSlJID, refusesSigned = printsBarcodes && !stamp.AllowSigned;
  // The test may show a message or call the seal service, so it is made only when its answer
  // changes something: before a date stamp, or where signed files are refused.
  const bool isSigned = (stamp.StampDate || refusesSigned) && IsPdfSigned(stamp.FileName);
  if (isSigned && refusesSigned) return { .Message = "Nelze přidat čárový kód, písemnost je el. podepsana/opečetěná" };
  const ChangedPdf dated =
      stamp.StampDate && !isSigned ? StampImportDate(stamp.FileName, dateText) : ChangedPdf{ stamp.FileName };
  // Hands on a failed date stamp with its message, or the dated file when there is no bar code to
  // print.
  if (dated.OutFile.isEmpty() || !printsBarcodes || stamp.BarcodeText.isEmpty()) return dated;
  const QString barcode = stamp.Barcode.isEmpty() && stamp.DeliveryId ? AskForBarcode(stamp.DeliveryId) : stamp.Barcode;
  if (barcode.isEmpty()) return dated;
  // The dated file is only a step on the way and goes once the bar code copy is made or has
  // failed. The comparison keeps the caller's own file from being removed.
  const auto tidy = qScopeGuard([&] {
    if (dated.OutFile != stamp.FileName) QFile::remove(dated.OutFile);
  });
  return DrawOnCopy(dated.OutFile, StampedName(dated.OutFile), kImportNotRead,
                    [&](PdfKit& copy, bool) { DrawBarcode(copy.UpdatePage(0), barcode, stamp.BarcodeText); });
}

ChangedPdf MakeDocumentTranscript(const QString& fileName) {
  // A missing file gives an empty result without a message.
  if (!QFile::exists(fileName)) return {};
  return DrawOnCopy(fileName, fileName + ".PDF", "Chyba načtení PDF dokumentu: ", [](PdfKit& copy, bool wasSigned) {
    const auto cover = [&](int number, bool stamp, bool header) {
      Canvas& page = copy.UpdatePage(number).Page;
      const int width = page.Size().width();
      page.SetFont({ .Family = "Arial", .Size = 14 });
      // On a page 2100 wide this covers the left half from 10 to 1050, five text lines deep. The
      // header patch below covers the middle third, from 700 to 1400.
      if (stamp) page.Fill(QRect(QPoint(10, 10), QPoint(width / 2, 5 * (page.TextHeight("XX") + 2) + 14)), clWhite);
      if (header) page.Fill(QRect(QPoint(width / 2 - width / 6, 10), QPoint(width / 2 + width / 6, 60)), clWhite);
    };
    // The stamp stands on the first page, and a copy without a signature must not say that it has one.
    cover(0, wasSigned, false);
    cover(copy.GetPageCount() - 1, false, true);
  });
}

QString MergePdfPages(const QString& fileName, bool padToEven, const QString& secondFile) {
  if (!QFile::exists(fileName)) return {};
  // With nothing to add the given file itself is returned, so the result is not always a new file
  // that the caller may delete.
  if (!padToEven && secondFile.isEmpty()) return fileName;
  PdfKit joined;
  // Outside the try: an unreadable first file throws to the caller, and only the second one ends
  // in a message here.
  CopyPdfPages(fileName, joined);
  // Taken before the second file is added, so a padding page has the size of the first file's last
  // page.
  const QSizeF size = joined.GetPageSize(joined.GetPageCount() - 1);
  try {
    if (!secondFile.isEmpty()) CopyPdfPages(secondFile, joined);
  } catch (const Error& error) {
    ShowMsg(kAttachmentNotRead + error.Text);
    return {};
  }
  // Ten pixels for a millimetre: 210 by 297 gives 2100 by 2970.
  if (padToEven && joined.GetPageCount() % 2 == 1) joined.AddPage(size, (size * 10).toSize());
  const QString target = PrivateFileName(QFileInfo(fileName).completeBaseName() + "TMP_" + RandomString(15) + ".PDF");
  joined.SaveToFile(target);
  return target;
}

int AppendPdfFile(MyInfoPDF& letter, bool padToEven, const QString& fileName) {
  if (!letter.lpdf || !letter.lpdf->IsOpen()) return 0;
  PdfKit& document = *letter.lpdf;
  // The result counts the padding page too: 3 pages before and 2 added make 5, one more is added
  // to reach 6, and 3 is returned.
  const int before = document.GetPageCount();
  try {
    if (!fileName.isEmpty()) CopyPdfPages(fileName, document);
  } catch (const Error& error) {
    ShowMsg(kAttachmentNotRead + error.Text);
    return 0;
  }
  if (padToEven) document.FinishPage();
  if (padToEven && document.GetPageCount() % 2 == 1) {
    // The blank page takes its preview, signature file and watermark from the current page when
    // that belongs to the same document, else from the letter. They are copied because
    // NewPrintPage is given the letter itself.
    const MyInfoPDF last = CurrentPdfInfo.lpdf == letter.lpdf ? CurrentPdfInfo : letter;
    NewPrintPage(letter,
                 { .ToPdf = true, .Preview = last.Img, .SignatureFile = last.FileSign, .Watermark = last.Vodoznak });
  }
  return document.GetPageCount() - before;
}
