/*
 * Prints the admission decision as a letter with a centred title, underlined sections and the
 * dean's signature. AdmissionWording first works out the values that the texts depend on, above
 * all whether the usual deadline has passed. The print function then gathers the address, the
 * notice and the signature once, and LayOutDecision receives a lambda that draws the whole letter
 * from the top at the size it is given. The height y runs through all the steps.
 */
#include "domain/letters/admission/installation_c_decision.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/letters/czech_wording.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"

// Who moves up in July may get a decision that bears the day of the first ones.
static LetterWording AdmissionWording(const LetterInputs& letter, const QDate& decided) {
  const LetterPerson& person = letter.Person;
  const Field* column = person.Find("DDO_PODKLADY");
  const QString own = column ? DateToText(column->AsDay()) : QString();
  const bool psychology = SameCode(Settings().PsychologyProgrammeCode, person["OBOR"]);
  const bool inJune = psychology && !IsLifelongKind(person["DRUH"]);
  // The usual deadline is 30 June for psychology outside lifelong learning, otherwise 31 October,
  // in the year SKR. The later of decision day and today counts: decided on 25 June but printed on
  // 10 July, a June deadline has passed. On 30 June itself it has not, and in the June case an own
  // deadline keeps "passed" false.
  const QDate usual(person["SKR"].toInt(), inJune ? 6 : 10, inJune ? 30 : 31);
  LetterWording text = DecisionWording(letter, "installation_c_decision");
  text.Add({ { "form3", GetStudyFormText(person["FST"], { 3, letter.English }) },
             { "firstYear", person["SKR"] },
             { "psychology", psychology },
             { "ownDeadline", own },
             { "passed", usual < std::max(decided, Clock().date()) && !(inJune && !own.isEmpty()) },
             { "shortName", Settings().SchoolNameShortC },
             { "office", Settings().StudentOfficeAddressC },
             { "rectorsDecision", Settings().RectorDecisionNumberC } });
  return text;
}

static void PrintSection(const QString& heading, int& y) {
  y += LineHeight();
  // The limit is stricter than for body text, 0.92 where the letter sets 0.95, so that a heading
  // does not end up alone at the foot of a page.
  BreakPageIfFull(y, LetterState.Layout.BodyLimit - 0.03);
  SetLetterFont({ .Underline = true });
  PrintLetterLine(heading, y);
  SetLetterFont({});
}

int PrintInstitutionCAdmissionDecision(const LetterInputs& letter, const DecisionPrint& print) {
  const LetterPerson& person = letter.Person;
  const LetterWording text = AdmissionWording(letter, DateOf(print.Date));
  const PostalAddress address = ApplicantPostalAddress(person);
  const bool abroad = !GetForeignCountryNameEn(address.Country).isEmpty();
  const auto dean = [&](const char* column) { return GetCodeListColumn("FAK", person["FAK"], column); };
  const QStringList signature = { dean("DEKAN"), dean(letter.English ? "ADEKANTITUL" : "DEKANTITUL") };
  QStringList notice = text.Paragraphs("notice");
  // Taken off the list because it is printed together with the signature. The wording must hold at
  // least one notice paragraph, as takeLast needs a list that is not empty.
  const QString last = notice.takeLast();

  return LayOutDecision(print, 11, [&](int size) {
    BeginLetter({ .BodyLimit = 0.95, .PrintCopyNumber = print.Copy.Number, .FooterInEnglish = letter.English });
    SetLetterFont({ .Size = size, .Bold = true });
    const int line = LineHeight();
    int y = line * 2 / 3;
    PrintLetterLine(DefaultIfEmpty(person["CJ"], letter.ReferenceNumber), y);
    y += 8 * line;
    // The box starts at 150 and is y - 250 high, so it ends 100 units above the addressee.
    DrawLogoInBox(letter.Logo, { 150, 150, PrintPageWidth() - 300, y - 250 });
    SetLetterFont({});
    PrintDecisionAddressee(letter, { AddresseeHeadOf(letter) }, y);
    // Adds a line for a missing flat and another for an address that is not abroad: 3 lines for a
    // home address without a flat, 1 for a foreign one with a flat.
    y += (1 + address.Flat.isEmpty() + !abroad) * line;
    PrintLetterLine(print.Date, y, { .Code = kAtRight });
    y += 2 * line;

    PrintTitle(text("title"), y, { .Code = kCentred, .LinesBelow = 0 });
    PrintCentredFitted(text("subtitle"), y);
    y += line / 2;
    DrawHorizontalLine(PrintLeftMargin(), PrintPageWidth() - PrintLeftMargin(), y);
    y += line;
    PrintParagraph(text("basis"), y, { .Indent = true });
    PrintTitle(text("verdict"), y, { .Code = kCentred });
    PrintMarkedText(text("admission"), y);
    PrintSection(text("justificationHeading"), y);
    PrintFormattedParagraph(text("justification"), y, { .Indent = true });
    PrintSection(text("effectHeading"), y);
    PrintFormattedParagraph(text("effect"), y, { .Indent = true });
    for (const QString& condition : text.Paragraphs("conditions")) PrintMarkedText(condition, y);
    PrintSection(text("noticeHeading"), y);
    for (const QString& paragraph : notice) PrintFormattedParagraph(paragraph, y, { .Indent = true });
    if (!notice.isEmpty()) y += line;
    // The signature shares its block with the last notice paragraph, so it does not stand alone on
    // a new page. The lambda must draw from top, not from the outer y.
    KeepOnOnePage(y, [&](int& top) {
      PrintFormattedParagraph(last, top, { .Indent = true });
      top += 4 * line;
      for (const QString& words : signature) PrintLetterLine(words, top, { .Code = 4 });
    });
    PrintGeneratedStamp(letter.Stamp);
  });
}
