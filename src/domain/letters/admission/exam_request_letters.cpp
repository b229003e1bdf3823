/*
 * Prints the two answers to requests about the entrance examination, each as an original or a
 * counterpart. Both letters begin with BeginRequestLetter, which returns the height where the body
 * starts, and end with CloseRequestLetter, which adds the last words and the signature. In between
 * they print their own titles and paragraphs, passing the height on from call to call. The values
 * for the wording are added before the first text is taken from it.
 */
#include "domain/letters/admission/exam_request_letters.h"

#include "common/text/separated_text.h"
#include "domain/codelists/places.h"
#include "domain/letters/admission/decision_page.h"
#include "domain/letters/engine/letter_sample.h"
#include "shell/organisation_settings.h"

static const ParagraphStyle kIndented = { .Indent = true };

static int BeginRequestLetter(const LetterInputs& letter, const RequestLetter& copy, const LetterWording& text) {
  int y = BeginLetterWithHead(letter);
  // The mark has a height of its own, so the letter starts at the same place with or without it.
  if (letter.English || copy.MarkCopy) {
    int top = LineHeight();
    PrintLetterLine(text(copy.Original ? "original" : "counterpart"), top, { .Code = kCentred });
  }
  PrintLineRepeated(2, y);
  PrintLineBeside(text("reference", { { "number", letter.ReferenceNumber } }), y);
  PrintLineBeside(PlaceAndToday(letter.Person["FAK"], letter.English), y, { .Code = kAtRight });
  // The two lines are printed from a copy of y and fit into the three blank lines that follow, so
  // the body does not move. An original whose signer has an AdministeredBy leaves them out.
  int below = y;
  if (!copy.HandledBy.isEmpty() && (letter.Signer.AdministeredBy.isEmpty() || !copy.Original)) {
    PrintLetterLine(text("handledBy"), below, { .Code = kCentred });
    PrintLetterLine(copy.HandledBy, below, { .Code = kCentred });
  }
  PrintLineRepeated(3, y);
  return y;
}

// The letter is taken by value: clearing the name for the original must not take it from the
// caller's inputs, from which the counterpart is printed too.
static void CloseRequestLetter(LetterInputs letter, const RequestLetter& copy, const QString& lastWords, int& y) {
  if (copy.Original) letter.Signer.AdministeredBy.clear();
  PrintClosing(letter, y,
               { .Paragraphs = { lastWords },
                 .Style = kIndented,
                 .LinesBelow = 0,
                 .Signature = { .WithRepresentative = true } });
}

void PrintExamDateRequestSettlement(const LetterInputs& letter, const RequestLetter& copy,
                                    const ExamDateRequest& request) {
  // Results 1 to 3 also pick the paragraph, so 2 takes dateRefused2.
  const bool refused = request.Result >= 1 && request.Result <= 3;
  LetterWording text = WordingFor(letter, "exam_request_letters");
  text.Add({ { "delivered", request.Delivered },
             { "date", request.Date },
             { "reasons", request.Reasons.simplified() },
             { "reviewer", request.ReviewHandledBy },
             { "refused", refused },
             { "invites", !SameCode(Settings().FacultyCodeC, letter.Person["FAK"]) } });
  int y = BeginRequestLetter(letter, copy, text);
  PrintTitle(text("dateTitle"), y, { .Code = kCentred });
  for (const QString& paragraph : text.Paragraphs("dateRequest")) PrintFormattedParagraph(paragraph, y, kIndented);
  PrintParagraph(text(refused ? "dateRefused" + QString::number(request.Result) : "dateGranted"), y, kIndented);
  PrintTitle(text("dateVerdict"), y, { .Code = kCentred });
  CloseRequestLetter(letter, copy, text(request.Result == 0 ? "dateAllowed" : "dateReview"), y);
}

static QString AddressInSentence(const PostalAddress& address) {
  // The inner call joins postal code, town and country by blanks, so that they form one item of
  // the outer list.
  return JoinFilled({ address.Street, address.Flat,
                      JoinFilled({ FormatPostalCode(address.PostalCode, address.Country), address.Town,
                                   GetForeignCountryNameEn(address.Country) },
                                 " ") });
}

void PrintExamWaiverDecision(const LetterInputs& letter, const RequestLetter& copy) {
  const PostalAddress mailing = AddressOf(letter.Person, "P2");
  LetterWording text = DecisionWording(letter, "exam_request_letters");
  text.Add({ { "permanent", AddressInSentence(AddressOf(letter.Person)) },
             { "mailing", mailing.Town.isEmpty() || mailing.Town == "T" ? QString() : AddressInSentence(mailing) },
             { "study", StudyDescriptionOf(letter) } });
  int y = BeginRequestLetter(letter, copy, text);
  const auto section = [&](const QString& heading, const QString& paragraph) {
    PrintTitle(text(heading), y, { .Code = kCentred });
    PrintParagraph(text(paragraph), y, kIndented);
  };
  PrintTitle(text("waiverTitle"), y, { .Code = kCentred });
  section("admission_decision.title", "waiverDecision");
  section("waiverVerdict", "waiverRequest");
  section("waiverReasoning", "waiverReasons");
  // Everything in this block must move top, not y, which is why the heading is printed here
  // without section().
  KeepOnOnePage(y, [&](int& top) {
    PrintTitle(text("common.advice"), top, { .Code = kCentred });
    CloseRequestLetter(letter, copy, text("waiverAdvice"), top);
  });
}

static LetterSample::Draw Settlement(int result) {
  // The result is captured by value, because the sample is drawn after this function has returned.
  // Result 2 is drawn as the counterpart.
  return [result](const LetterInputs& letter) {
    PrintExamDateRequestSettlement(letter, { result != 2, true, "Jana Nováková" },
                                   { "14.06.2027", result, "08.06.2027", "účasti na rodinné oslavě", "rektor" });
  };
}
static const LetterSample granted("ROZHNT", { .Program = 'U' }, Settlement(0));
static const LetterSample late("ROZHNT-late", { .Program = 'U' }, Settlement(1));
static const LetterSample slight("ROZHNT-reasons", { .Program = 'U' }, Settlement(2));
static const LetterSample again("ROZHNT-again", { .Program = 'U' }, Settlement(3));
static const LetterSample waiver("ROZHUP", { .Program = 'U' }, [](const LetterInputs& letter) {
  PrintExamWaiverDecision(letter, { .MarkCopy = true });
});
