/*
 * Prints the decision on a review as one letter: head, reference row, verdict, reasons, advice
 * with signature, and a last line near the foot of the page. The kind of request and the result,
 * each a letter code, choose the texts; a code without a text prints question marks instead. The
 * wording is built before the printing starts, from a copy of the inputs that carries the state of
 * the review. Most vertical steps are halves of a line at the body size, so the font has to be set
 * before they are measured.
 */
#include "domain/letters/student/review_decision.h"

#include "common/text/dates_and_holidays.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/rules/letter_texts.h"
#include "platform/house.h"
#include "platform/one_of.h"

static constexpr int kSize = 12;
static const QString kUnknown = "?????";

static bool IsReviewedKind(const QString& kind) { return IsOneOf(kind, "ABCDEFGH"); }
static bool IsResult(const QString& result) { return IsOneOf(result, "MNV"); }

// The printing does not ask this itself. A caller who skips it gets kUnknown in place of the
// reason or the verdict.
bool HasWordsFor(const ReviewDecision& review) { return IsReviewedKind(review.Kind) && IsResult(review.Result); }

static LetterWording ReviewWording(const LetterInputs& letter, const ReviewDecision& review) {
  const LetterPerson& student = letter.Person;
  const ProgrammeFieldNames names = GetProgrammeFieldNames({ .Fid = student["FID"],
                                                             .Programme = student["STUPR"],
                                                             .Field = student["NOBOR1"],
                                                             .Case = 6,
                                                             .English = letter.English });
  LetterWording text = WordingFor(letter, "review_decision");
  // The reason is looked up while this list is still being built, so its own text cannot use the
  // values added here. Only the first letter of the kind is used: "F" takes "reasonF". The text
  // for a returned case needs both kind G and result V.
  text.Add({ { "deansFaculty", GetFacultyNameInCase(student["FAK"], { .Case = 2 }) },
             { "decidedOn", review.DecidedOn },
             { "deansDecision", review.DeansReference },
             { "reason", IsReviewedKind(review.Kind) ? text("reason" + review.Kind.left(1)) : kUnknown },
             { "programmeWord6", names.ProgrammeWord.toLower() },
             { "fieldWord6", names.FieldWord.toLower() },
             { "refused", review.Result == "N" },
             { "returned", review.Kind == "G" && review.Result == "V" } });
  return text;
}

// Takes three cells at most, as four edges bound three columns. On a page 2100 wide they start at
// the left margin, 900 and 1800, and the last ends at 2100.
static void PrintReferenceRow(const QStringList& cells, int& y) {
  const int starts[] = { PrintLeftMargin(), 3 * PrintPageWidth() / 7, 6 * PrintPageWidth() / 7, PrintPageWidth() };
  for (int i = 0; i < cells.size(); ++i) {
    // Each cell gets its own copy of the height, so that all start level; y moves once for the
    // whole row.
    int top = y;
    PrintTextFitted(cells[i], top, { starts[i], starts[i + 1] - starts[i] });
  }
  y += LineHeight();
}

void PrintReviewDecision(const LetterInputs& given, const ReviewDecision& review) {
  LetterInputs letter = given;
  // Set before the wording and the head are made, as both are given this copy.
  letter.Code = review.State;
  const LetterWording text = ReviewWording(letter, review);
  BeginLetter({ .LetterFontName = "Arial" });
  int y = 0;
  SetLetterFont({ .Size = 14, .Bold = true });
  PrintLetterLine(text("translation"), y, { .Code = kCentred });
  PrintLetterHead(letter, y, { .AddressFontSize = kSize - 2 });
  y += 500;
  PrintReferenceRow({ "Naše značka", "Vyřizuje", "Dne" }, y);
  PrintReferenceRow({ review.RectorsReference, "", DateToText(Clock().date()) }, y);
  y += 300;
  PrintLetterLine(text("subject"), y);
  SetLetterFont({ .Size = kSize });
  // Measured after the body font is set; under the bold 14 of the subject it would come out
  // larger.
  const int half = LineHeight() / 2;
  const ParagraphStyle spaced = { .LineGap = 20, .Indent = true };
  // The height is a parameter because the headings are printed both at y and at the top that
  // KeepOnOnePage hands over.
  const auto heading = [&](const QString& name, int& top) {
    top += 3 * half;
    PrintTitle(text(name), top, { .Code = kCentred, .LinesBelow = 0 });
    top += half;
  };
  y += 350;
  PrintLetterLine(text("common.dearStudent"), y);
  y += half;
  PrintFormattedParagraph(text("request"), y, spaced);
  y += 2 * half;
  PrintTitle(IsResult(review.Result) ? text("verdict" + review.Result.left(1)) : kUnknown, y,
             { .Code = kCentred, .Size = 14, .LinesBelow = 0 });
  y += 2 * half;
  PrintLetterLine(text("decision"), y, { .Code = kCentred });
  heading("reasons", y);
  if (!review.Justification.isEmpty()) PrintFormattedParagraph(review.Justification, y, spaced);
  if (review.Result == "N") PrintFormattedParagraph(text("confirmed"), y, spaced);
  // Advice, final paragraph and signature move to the next page together rather than part.
  // Everything inside has to go by top, not y.
  KeepOnOnePage(y, [&](int& top) {
    heading("common.advice", top);
    PrintFormattedParagraph(text("final"), top, { .Indent = true });
    top += 300;
    PrintLetterSignature(letter, top);
  });
  // At 95 % of the page height, or lower if the body already reaches further: with a height of
  // 2970 that is 2822, rounded up.
  y = std::max(y, int(std::ceil(0.95 * PrintPageHeight())));
  PrintLetterLine(text("copyTo"), y, { .Code = kNoBreak });
}

// The inputs are taken by value, so the signer can be replaced for this sample alone.
static const LetterSample sample("PREZKUM", { .On = LetterSample::Surface::FinePdf }, [](LetterInputs letter) {
  letter.Signer = { SignerKind::Named, "prof. RNDr. Marie Rektorová, CSc.", "rektorka", "rector" };
  PrintReviewDecision(letter,
                      { .State = "8",
                        .Kind = "F",
                        .Result = "V",
                        .Justification = "Ze spisu vyplývá, že fakulta nepřihlédla k doloženým zdravotním důvodům.",
                        .RectorsReference = "UZ/R/5120/2026",
                        .DeansReference = "UZ/PřF/88120/2026",
                        .DecidedOn = "02.11.2026" });
});
