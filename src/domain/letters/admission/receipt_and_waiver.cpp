/*
 * Prints a single page with two statements, each followed by its own pair of lines for a signature
 * and a date, and registers a sample of that page. One height, y, is handed from call to call by
 * reference and grows down the page, so the order of the calls is the order on the paper. The
 * letter font is shared in the same way.
 */
#include "domain/letters/admission/receipt_and_waiver.h"

#include "common/text/separated_text.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/persons/person_facts.h"

static void PrintDateAndSignatureLines(const LetterWording& text, int& y) {
  constexpr int kSignatureField = 2100, kDateField = 1500;
  const int left = PrintLeftMargin() + 50;
  const int right = PrintPageWidth() - left - 150;
  y += 250;
  DrawHorizontalLine(left, left + kSignatureField, y);
  DrawHorizontalLine(right - kDateField, right, y);
  // A copy of the height is used, so that y stays at the drawn lines and the captions below can be
  // placed from it.
  int above = y - LineHeight();
  PrintTextFitted(text("on"), above, { .X = left + 2400 });
  SetLetterFont({ .Size = 11 });
  // Centres the words on middle by stepping back half their width: words 400 wide around 1000
  // begin at 800.
  const auto caption = [&](const QString& words, int middle, int top) {
    PrintTextFitted(words, top, { .X = middle - OutputCanvas().TextWidth(words) / 2 });
  };
  caption(text("signatureField"), left + kSignatureField / 2, y + 10);
  caption(text("dateField"), right - kDateField / 2, y + 10);
  // Back to the size that PrintReceiptAndWaiver has set, because its next statement is printed
  // without setting the font again.
  SetLetterFont({ .Size = 12 });
  y += LineHeight();
}

void PrintReceiptAndWaiver(const LetterInputs& letter) {
  const LetterPerson& person = letter.Person;
  const LetterWording text("admission_decision", letter.English, { { "woman", person.IsWoman() } });
  BeginLetter({ .FooterInEnglish = letter.English });
  SetLetterFont({ .Size = 12 });
  int y = 800;
  PrintTitle(text("receiptTitle"), y, { .Code = kCentred, .LinesBelow = 2 });
  PrintTextFitted(JoinFilled({ GetPersonNameWithTitles(person.Row(), letter.Code).Name, person.Born() }), y,
                  { PrintLeftMargin(), PrintLineWidth() });
  PrintLetterLine(text("receiptPerson"), y);
  y += 300 + LineHeight();
  for (const char* statement : { "received", "waived" }) {
    PrintLetterLine(text(statement), y);
    PrintLineRepeated(2, y);
    PrintDateAndSignatureLines(text, y);
    PrintLineRepeated(6, y);
  }
}

static const LetterSample sample("ROZH-receipt", { .Program = 'U', .On = LetterSample::Surface::FinePdf },
                                 PrintReceiptAndWaiver);
