/*
 * Checks how letters are broken into lines and sheets and how they reach a canvas, a PDF, a
 * preview or a word processor. TypedPage records text in columns, so wrapping and justification
 * can be compared as plain strings, while LetterProof serves the cases about whole sheets. The
 * printing state is global: a canvas is installed first, then BeginLetter resets what the last
 * letter left, and CloseLetterOutput ends the output.
 */
#include <doctest/doctest.h>

#include <QTemporaryDir>

#include "domain/documents/output/word_processor_output.h"
#include "domain/letters/engine/letter_text_layout.h"
#include "letter_proof.h"
#include "platform/files/zip_archive.h"
#include "platform/printing/page_preview.h"
#include "recording_canvas.h"
#include "test_house.h"

namespace {
// Installs itself as the global canvas, so only one can be in use at a time. Canvas and metrics
// are set before BeginLetter, and the margin and font after it.
struct TypedPage : RecordingCanvas {  // twenty letters to a line, between margins of ten
  TypedPage() : RecordingCanvas({ 400, 1000 }) {
    PrintToPdf = true;
    PrintCanvas = this;
    PrintMetrics = { .PageWidth = 400, .PageHeight = 1000 };
    BeginLetter();
    SetPrintLeftMargin(100);
    SetLetterFont({ .Size = 10 });
  }
  // Runs before the base class is destroyed, so the output is closed while PrintCanvas still
  // points to a living canvas.
  ~TypedPage() override { CloseLetterOutput(); }
  QString Typed() const {
    QStringList lines = Lines();
    // Cuts the ten columns of the left margin and one blank at the end. The added '$' marks the
    // line end for the replacement and is chopped off again. Trimming would also lose the indent
    // that the case with "dál" looks for.
    for (QString& line : lines) line = line.mid(10).append('$').replace(" $", "$").chopped(1);
    return lines.join('|');
  }
};
}  // namespace

TEST_CASE("letters: running text is wrapped and justified, and odd texts end") {
  // Twenty columns would hold "Student se zapsal v" with its 19 letters, but a one-letter word
  // must not end a line, so "v" moves down and the rest is spread out. The last line isn't
  // stretched. A word longer than the line gets a line to itself, and a row of one-letter words
  // must still come to an end. An unclosed "<B" is printed as text, while the unknown <X>
  // disappears.
  const struct {
    bool Marked;
    const char *Text, *Lines;
  } cases[] = {
    { false, "Student se zapsal v řádném termínu.", "Student   se   zapsal|v řádném termínu." },
    { false, "<b>Ano</b>     ne\r\ndál\nještě", "Ano ne|           dál|           ještě" },
    { false, "nejneobhospodařovávatelnější pole", "nejneobhospodařovávatelnější|pole" },
    { true, "Student se zapsal v řádném termínu.", "Student   se  zapsal|v řádném termínu." },
    { true, "Krátký nepřehlédnutelný řádek textu", "Krátký|nepřehlédnutelný|řádek textu" },
    { true, "první<NL>druhý\r\ntřetí<X>", "první|druhý|třetí" },
    { true, "Rozhodl tak <B>studenta</B>, který žádá", "Rozhodl tak|studenta, který žádá" },
    { true, "1 < 2 a <B tři", "1 < 2 a <B tři" },
    { true, "nejneobhospodařovávatelnější pole", "nejneobhospodařovávatelnější|pole" },
    { true, "a v k o u s z a v k o u s", "a|v|k o u s z a v k o u|s" },
  };
  for (const auto& one : cases) {
    TypedPage page;
    int y = 0;
    if (one.Marked)
      PrintWrappedText(one.Text, y);
    else
      PrintFormattedParagraph(one.Text, y);
    // Marked text may spread its gaps a little differently, so runs of blanks count as one here.
    // Unmarked text must also match column by column.
    CHECK(page.Typed().simplified() == QString(one.Lines).simplified());
    if (!one.Marked) CHECK(page.Typed() == one.Lines);
    // A line advances y by 20, so two lines end at 40.
    CHECK(y == 20 * (QString(one.Lines).count('|') + 1));
  }

  TypedPage page;
  int y = 0;
  PrintMarkedText("Podle <B>§ 5</B> správního řádu platí", y);
  // The entries read x,y, size with B for bold, and the word. The four words take 160 of the 200
  // units, and the three gaps share the other 40 as 14, 13 and 13: 150 + 14 = 164, 174 + 13 = 187,
  // 197 + 13 = 210.
  CHECK(page.Texts().mid(0, 4) == QStringList{ "100,0 10 Podle", "164,0 10B §", "187,0 10B 5", "210,0 10 správního" });
  // No size makes this fit into a width of 3, so the shrinking has to stop at size 1 and print
  // anyway. The font in use before must then be back.
  PrintTextFitted("nevejde se nikdy", y, { .X = 0, .MaxWidth = 3 });
  CHECK(page.Texts().last() == "0,58 1 nevejde se nikdy");
  CHECK(page.Font().Size == 10);
}

TEST_CASE("letters: a full page gets its footer, and nothing of a failed letter reaches the next one") {
  LetterProof proof;
  BeginLetter({ .PrintCopyNumber = 2, .FooterInEnglish = true });
  int y = 2820;
  // kNoBreak holds the line on the full sheet, where the next line without it starts a new one.
  // <NP> then forces the third sheet.
  PrintLetterLine("stays", y, { .Code = kNoBreak });
  PrintLetterLine("moves", y);
  PrintFormattedParagraph("third<NP>page", y);
  CHECK(proof.Words(1) == "stays Print-out no. 2, Page No. 1");
  CHECK(proof.Place("moves").topLeft() == QPoint(240, 89));
  CHECK(proof.Words(3) == "page");

  // Leaves a footer text and, through FinalFlush, unprinted words behind, as a letter that failed
  // halfway would. Neither may show up after the next BeginLetter.
  LetterState.Layout.FooterText = "otočte ";
  PrintFormattedParagraph("cizí slova", y, { .FinalFlush = false });
  proof.Wipe();
  BeginLetter();
  y = 2820;
  PrintFormattedParagraph("nový dopis", y);
  CHECK(proof.Words() == "stránka č. 1 nový dopis");
}

TEST_CASE("letters: blocks are kept together and letters fitted without a trace of the trials") {
  LetterProof proof;
  int y = 2750;
  // From 2750 the three lines don't fit together, so the whole block goes to sheet 2. It must draw
  // from the position it is handed, not from a fixed one.
  KeepOnOnePage(y, [](int& top) {
    for (const char* line : { "jedna", "dvě", "tři" }) PrintLetterLine(line, top);
  });
  CHECK(proof.Words(2) == "jedna dvě tři");

  // Ten lines fit at the starting size 8, eighty need size 6, and 700 don't fit even at 1, so they
  // spill onto a second sheet. Sheets must count the final printing alone, not the trials.
  for (const auto& [lines, size, pages] : { std::tuple(10, 8, 1), { 80, 6, 1 }, { 700, 1, 2 } }) {
    proof.Wipe();
    int used = 0;
    FitOnOnePage(8, [&, lines = lines](int tried) {
      SetLetterFont({ .Size = used = tried });
      int top = 0;
      PrintLineRepeated(lines, top);
    });
    CHECK(used == size);
    CHECK(LetterState.Sheets == pages);
  }
}

TEST_CASE("letters: every output has its page, and page breaks keep it") {
  TestHouse house;
  QTemporaryDir folder;
  const auto close = qScopeGuard(CloseLetterOutput);
  const auto draw = [](const LetterOutput& output) {
    REQUIRE(CreateLetterPdf(output));
    int y = 0;
    const int line = LineHeight();
    // Ninety lines overflow the page, and the unchanged line height shows that the font survives
    // the break.
    PrintLineRepeated(90, y);
    CHECK(LineHeight() == line);
    CHECK(PrintMetrics.CurrentPage == 2);
    return std::array{ PrintLeftMargin(), PrintLineWidth(), LetterBaseSize() };
  };
  CHECK(draw({}) == std::array{ 240, 1620, 8 });
  CHECK(OutputCanvas().Size() == QSize(2100, 2970));
  FinishLetterOutput(folder.filePath("a.pdf"));
  CHECK(PdfDocument::Load(folder.filePath("a.pdf")).PageCount() == 2);
  // The margins are equal on both sides: 4961 - 2 * 300 = 4361 here, and 2100 - 2 * 240 = 1620
  // above.
  CHECK(draw({ .Fine = true }) == std::array{ 300, 4361, 10 });
  CHECK(draw({ .Target = LetterTarget::Preview })[0] == 300);
  CHECK(LetterState.Preview->PageCount() == 2);
}

TEST_CASE("letters: in a word processor text at the margin flows and other text stands in boxes") {
  QTemporaryDir folder;
  LetterProof proof({ 4961, 7016 });
  LetterState.WordProcessor = std::make_shared<WordProcessorOutput>(proof.Size(), 300, 210);
  int y = 210;
  PrintLetterLine("Odesílatel", y);
  PrintLetterLine("V rámečku", y, { .Code = kBesideMargin });
  // Far more than one page of text, yet the file must hold no hard page break, because the word
  // processor divides the pages itself.
  PrintFormattedParagraph(QString("slovo ").repeated(3000), y);
  PrintWrappedText("<B>Tučně</B> a dál", y);
  LetterState.WordProcessor->Save(folder.filePath("a.docx"));
  const ZipReader file = ZipReader::Open(folder.filePath("a.docx"));
  const QString text = file.Read("word/document.xml");
  CHECK(proof.Words().isEmpty());
  CHECK(text.count("<wps:txbx>") == 1);
  CHECK(text.count("slovo") == 3000);
  CHECK(text.count("w:val=\"both\"") == 4);  // three paragraphs, and the room of the box
  CHECK(!text.contains("w:type=\"page\""));
  CHECK(text.count("<w:b/>") == 1);
  CHECK(QString(file.Read("word/footer.xml")).count("stránka č. ") == 1);
}
