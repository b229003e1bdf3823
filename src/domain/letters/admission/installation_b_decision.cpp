/*
 * Lays out the admission decision, or the answer to a request for its review, as one printed
 * letter. PrintInstitutionADecision settles the language, builds a SchoolDecision and passes its
 * Draw to LayOutDecision. The constructor fixes what does not depend on the font size, such as the
 * office, the pictures, the wording and the signatory. Draw then goes from the head through the
 * body to the signature and the foot. These steps share y_, the height reached on the page, and
 * line_, the line height of the body font, so their order matters.
 */
#include "domain/letters/admission/installation_b_decision.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/options/signatory.h"
#include "domain/letters/print_graphics.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/letter_texts.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// Keeps references to the letter, the print data and the facts, so all three must outlive the
// object. The members with initialisers are built in the order of their declaration: review_ feeds
// byRector_, byRector_ feeds office_, and Picture reads office_. Moving one of them up would read
// a value not yet set.
class SchoolDecision {
 public:
  SchoolDecision(const LetterInputs& letter, const DecisionPrint& print, const DecisionFacts& facts,
                 const QString& rectorateReference)
      : letter_(letter), print_(print), facts_(facts) {
    const ProgrammeFieldNames names = NamesOfStudy(person_, letter.English, 6);
    text_.Add({ { "type6", GetStudyTypeText(facts.Kind, { 6, letter.English }) },
                { "form7", GetStudyFormText(person_["FST"], { 7, letter.English }) },
                { "programmeWord", names.ProgrammeWord.toLower() },
                { "fieldWord", names.FieldWord.toLower() },
                { "schoolName", DefaultIfEmpty(Settings().SchoolNameB, GetFacultyNameInCase(InstallationCode, { 2 })) },
                { "czechName", GetFacultyNameInCase(InstallationCode, {}) },
                { "number", review_ ? rectorateReference : person_["CJ"] },
                { "firstNumber", person_["CJ"] },
                { "requested", Day("PDPRIJETI") },
                { "decided", Day("DROZH") },
                { "byRector", byRector_ },
                { "admitted", Admits() } });
    // Done before any drawing, so a failure here leaves no half-printed letter. The result arrives
    // in the shared SignatoryData, and signer_ keeps its own copy for the later Signature call.
    if (!LoadSignatory({ .Faculty = office_, .Kind = '1' })) throw Abort();
    signer_ = SignatoryData;
  }

  // In a review only a leading N in VPRPREZKUM refuses; R admits, although both go out as the
  // rector's letter. Outside a review, any kind but FirstInstance gives false whatever the facts
  // say.
  bool Admits() const {
    return review_ ? !person_["VPRPREZKUM"].startsWith('N')
                   : print_.Kind == DecisionKind::FirstInstance && facts_.Admits();
  }

  // Can run again at another size: line_ is measured anew once the font is set, and Head puts y_
  // back to the top.
  void Draw(int size) {
    BeginLetter({ .FooterInEnglish = letter_.English, .FooterText = "  " });
    SetLetterFont({ .Size = size });
    line_ = LineHeight();
    Head();
    if (print_.Kind == DecisionKind::FirstInstance) FirstInstance(size);
    if (review_) Review(size);
    Signature();
    Foot();
    PrintGeneratedStamp(letter_.Stamp);
  }

 private:
  QString Day(const char* column) const {
    const Field* date = person_.Find(column);
    return date ? DateToText(date->AsDay()) : QString();
  }
  QImage Picture(const char* type) const {
    const PrintGraphic graphic = { .Faculty = office_, .Type = type, .Date = print_.Date, .English = letter_.English };
    return graphic.Type == "L" ? LoadReportPicture(graphic) : LoadPrintGraphic(graphic);
  }
  void Paragraph(const QString& text, int linesBelow = 1) {
    PrintWrappedText(text, y_);
    y_ += linesBelow * line_;
  }
  void Verdict(int size) {
    PrintTitle(text_("verdict"), y_, { .Code = kCentred, .Size = size + 2 });
    Paragraph(text_("study") + ".");
  }

  void Head() {
    y_ = 3 * line_;
    DrawPictureInBox(logo_, { PrintLeftMargin(), y_, PrintLineWidth(), 4 * line_ });
    y_ += 6 * line_;
    PrintLetterLine(JoinFilled({ print_.Place, print_.Date }, " "), y_, { .Code = kAtRight });
    PrintLetterLine(text_("reference"), y_, { .Code = kAtRight });
    y_ += line_;
    if (const QString head = AddresseeHeadOf(letter_); !head.isEmpty()) Paragraph(head);
    const int top = y_;
    PrintAddressee({ { GetPersonNameWithTitles(person_.Row(), letter_.Code).Name }, ApplicantPostalAddress(person_) },
                   PrintLeftMargin(), y_);
    // Counted from the top of the address, so the subject or title starts at the same height
    // however many lines the address took.
    y_ = top + 9 * line_;
    if (byRector_) return Paragraph(text_("rectorsSubject"), 2);
    const TextFont font = OutputCanvas().Font();
    SetLetterFont({ .Size = 18 });
    PrintLetterLine(text_("title"), y_, { .Code = kCentred });
    OutputCanvas().SetFont(font);
    y_ += 2 * line_;
  }

  void FirstInstance(int size) {
    Paragraph(text_("opening"));
    Verdict(size);
    Paragraph(BuildDecisionJustification(facts_, letter_.English));
    Paragraph(text_("notice"), 0);
  }

  void Review(int size) {
    if (Admits()) {
      Paragraph(text_("granted"));
      Verdict(size);
      y_ += 3 * line_;
      return;
    }
    Paragraph(text_("rejectedOpening"));
    Paragraph(text_("rejected"));
    Paragraph(text_("final"), 0);
  }

  void Signature() {
    constexpr int kFootLines = 8;
    // Space of 7 lines, 5 for the picture if there is one, and 2 for name and function: 14 lines
    // with a picture, 9 without. If that would reach into the foot, the whole block moves to a new
    // page.
    const int height = (7 + (signature_.isNull() ? 0 : 5) + 2) * line_;
    if (y_ + height > PrintPageHeight() - kFootLines * line_) BreakLetterPage(y_);
    y_ += 7 * line_;
    if (!signature_.isNull()) {
      DrawPictureInBox(signature_, { PrintPageWidth() * 9 / 14, y_, 2000, 4 * line_ });
      y_ += 5 * line_;
    }
    const QString function = byRector_ && !Settings().RectorFunctionB.isEmpty() ? Settings().RectorFunctionB
                             : letter_.English                                  ? signer_.FceA
                                                                                : signer_.Fce;
    // The two lines share their middle, and a long one moves both left.
    const auto width = [](const QString& words) { return OutputCanvas().TextWidth(words); };
    // With column 6 at 6000, a page of 10000 and a margin of 500, a name 2000 wide has its middle
    // at 7000. A function 6000 wide allows at most 9500 - 3000 = 6500, so both lines centre there
    // and the function ends at the margin. The X's stand in for the width of an empty name.
    const int middle =
        std::min(GetAlignedX({}, 6) + width(DefaultIfEmpty(signer_.Jmeno, "XXXXXX")) / 2,
                 PrintPageWidth() - PrintLeftMargin() - std::max(width(signer_.Jmeno), width(function)) / 2);
    for (const QString& words : { signer_.Jmeno, function })
      PrintTextFitted(words, y_, { .X = middle - width(words) / 2 });
  }

  void Foot() {
    const auto referent = [&](const char* column) { return GetCodeListColumn("REFERENT", person_["REF"], column); };
    const QString contact =
        byRector_ ? GetCodeListColumn("FAK", office_, "TELEFONTISK")
                  : JoinFilled({ referent("TELEFON"), referent("EMAIL"), GetCodeListColumn("FAK", office_, "URL") });
    SetLetterFont({ .Size = 8, .Bold = true });
    // Measured from the bottom in lines of size 8, so the font must be set first. The height left
    // by Signature no longer counts.
    y_ = PrintPageHeight() - 6 * LineHeight();
    DrawHorizontalLine(PrintLeftMargin(), PrintPageWidth() - PrintLeftMargin(), y_);
    y_ += LineHeight() / 2;
    const TextPlace place = { PrintLeftMargin(), PrintLineWidth() };
    if (!contact.isEmpty()) PrintTextFitted(contact, y_, place);
    SetLetterFont({});
    PrintTextFitted(text_("founded", { { "more", Settings().FooterLineB } }), y_, place);
    PrintTextFitted(Settings().FooterLineB, y_, place);
  }

  const LetterInputs& letter_;
  const DecisionPrint& print_;
  const DecisionFacts& facts_;
  const LetterPerson& person_ = letter_.Person;
  const bool review_ = print_.Kind == DecisionKind::Review;
  const bool byRector_ = review_ && IsOneOf(person_["VPRPREZKUM"].left(1), "NR");
  const QString office_ = byRector_ ? InstallationCode : person_["FAK"];
  const QImage logo_ = Picture("L"), signature_ = Picture("PD");
  LetterWording text_ = WordingFor(letter_, "installation_b_decision");
  TUdaje signer_;
  int y_ = 0, line_ = 0;
};

}  // namespace

PrintedDecision PrintInstitutionADecision(const LetterInputs& given, const DecisionPrint& print,
                                          const DecisionFacts& facts, const QString& rectorateReference) {
  // A copy, because English must be off before the constructor picks the wording. The decision
  // refers to it, so it is declared first and outlives the drawing.
  LetterInputs letter = given;
  if (print.Kind == DecisionKind::Review) letter.English = false;  // a review has no English wording
  SchoolDecision decision(letter, print, facts, rectorateReference);
  return { LayOutDecision(print, 10, [&](int size) { decision.Draw(size); }), decision.Admits() };
}
