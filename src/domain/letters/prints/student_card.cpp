/*
 * Draws a student's card and prints it on the card printer. PrintStudentCard switches the shared
 * letter printer to CardPrinterIndex, opens a landscape output, has DrawStudentCard fill it and
 * returns to the usual printer. The drawing takes its main positions from the page size, which
 * lets the sample reuse it in a corner of a sheet.
 */
#include "domain/letters/prints/student_card.h"

#include "common/workstation_settings.h"
#include "domain/letters/engine/letter_lines.h"
#include "domain/letters/engine/letter_sample.h"
#include "platform/printing/printer.h"

void DrawStudentCard(const StudentCard& card) {
  const int width = PrintPageWidth();
  const int height = PrintPageHeight();
  BeginLetter({ .LetterFontName = "Arial" });
  SetPrintLeftMargin(100);
  // The photo keeps its proportions inside a box. On a page of 2000 by 1275 the box is 611 by 720,
  // so a photo of 210 by 270 becomes 560 by 720.
  const QRect photo(QPoint(width * 329 / 500, height * 21 / 216),
                    card.Photo.size().scaled(26 * width / 85, 61 * height / 108, Qt::KeepAspectRatio));
  OutputCanvas().DrawPicture(photo, card.Photo);

  SetLetterFont({ .Size = 6, .Bold = true });
  // The spacing is measured in the bold font of size 6 set just above and kept while the sizes
  // change.
  const int gap = LineHeight();
  const int left = GetAlignedX({}, 7);
  int y = gap;
  const auto besidePhoto = [&](int size, const QString& text) {
    SetLetterFont({ .Size = size, .Bold = true });
    // The text may reach to half a gap before the photo.
    PrintTextFitted(text, y, { left, photo.left() - left - gap / 2 });
  };
  SetLetterFont({ .Size = 7, .Bold = true });
  PrintLetterLine(card.CardCode, y, { .Code = kNoBreak + kAtRight });
  y += gap;
  besidePhoto(10, "Průkaz studenta");
  y = (height / 3 - gap) * 2;
  besidePhoto(12, card.FirstName);
  besidePhoto(12, card.Surname);
  y += gap;
  besidePhoto(10, card.ThirdLine);

  // Code 39 needs an asterisk as its start and stop character.
  const QString code = "*" + card.IssueSign + card.BirthNumber + "*";
  y = height * 83 / 108;
  SetPrintFont({ .Size = 21, .Name = "Code39 Notext" });
  PrintLetterLine(code, y, { .Code = kNoBreak + kAtRight });
  SetLetterFont({ .Size = 7, .Bold = true });
  PrintLineBeside(card.BirthNumber, y, { .Code = kNoBreak + 7 });
  SetLetterFont({ .Size = 6 });
  PrintLetterLine(code, y, { .Code = kNoBreak + 8 });
}

void PrintStudentCard(const StudentCard& card) {
  if (card.Photo.isNull()) throw Error("Průkaz nelze vytisknout bez fotografie.");
  Printer& printer = LetterPrinter();
  const int usual = printer.Index();
  // A negative index means that no card printer has been chosen yet; the current one is then kept
  // for later cards too.
  if (CardPrinterIndex < 0) CardPrinterIndex = usual;
  const auto choose = [&](int index) {
    if (printer.Index() != index) printer.SetIndex(index);
  };
  // Set up before the switch, so a failure also closes the output first and then selects the usual
  // printer.
  const auto restore = qScopeGuard([&] {
    CloseLetterOutput();
    choose(usual);
  });
  choose(CardPrinterIndex);
  CreateLetterPdf({ .Target = LetterTarget::Printer, .Landscape = true });
  DrawStudentCard(card);
  FinishLetterOutput();
}

// In the corner of a sheet, as large as a card.
static const LetterSample sample("PRUKAZ", { .On = LetterSample::Surface::FinePdf }, [](const LetterInputs& letter) {
  PrintMetrics.PageWidth = 2000;
  PrintMetrics.PageHeight = 1275;
  OutputCanvas().SetResolution(Printer::kDpi);
  DrawFrameRect({ 0, 0, PrintPageWidth(), PrintPageHeight() });
  QImage photo(210, 270, QImage::Format_RGB32);
  photo.fill(Qt::lightGray);
  DrawStudentCard(
      { photo, "26A001", letter.Person["RODC"], "AS", letter.Person["JMENO"], letter.Person["PRIJMENI"], "LOGIN" });
});
