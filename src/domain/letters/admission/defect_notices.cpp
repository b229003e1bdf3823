/*
 * Prints the letters that ask an applicant to mend a defective appeal or a defective request for a
 * waiver. For an appeal, the head with logo, addressee and reference number comes first, then the
 * paragraphs that DefectParagraphs selects, and at the end the closing paragraph with the
 * signatures, kept together above the footer. The running program decides who is addressed, where
 * the law is quoted and whose footer appears. The vertical position passes from step to step, so
 * the printing calls depend on their order. Samples at the end draw both letters with invented
 * data.
 */
#include "domain/letters/admission/defect_notices.h"

#include "common/text/text_functions.h"
#include "domain/letters/admission/admission_letter_frame.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/persons/person_facts.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

static bool InAppealsProgram() { return RunningProgram == 'O'; }

// In the appeals program the address comes from the contact for the appeal, and a representative's
// name replaces the applicant's. Elsewhere UJAKAADR chooses the address: empty takes the postal
// address, "2" becomes "P2", "P" stays "P", and other values pass an empty choice.
static LetterAddressee AppellantOf(const LetterInputs& letter) {
  const LetterPerson& person = letter.Person;
  const QString name = GetPersonNameWithTitles(person.Row(), letter.Code).Name;
  if (InAppealsProgram()) {
    const AppealContact contact = AppealContactOf(person);
    return { { contact.Represented ? contact.Representative : name }, contact.Address };
  }
  const QString kind = person["UJAKAADR"];
  if (kind.isEmpty()) return { { name }, ApplicantPostalAddress(person) };
  return { { name }, AddressOf(person, kind == "2" ? "P2" : kind == "P" ? "P" : "") };
}

static int PrintAppealHead(const LetterInputs& letter, const QString& placeAndDate) {
  const TParamsF& office = GetFacultyParams();
  SetLetterFont({ .Size = 16, .Bold = true });
  int y = LineHeight();
  // Without a logo the names of the faculty and the school are printed in its place, followed by
  // four blank lines.
  if (!DrawLetterLogo(letter.Logo, y, { letter.English, office.uchHlavaTisk })) {
    const TextPlace place = { PrintLeftMargin(), PrintLineWidth() };
    PrintTextFitted(GetFacultyNameInCase(letter.Person["FAK"], { 1, letter.English }).toUpper(), y, place);
    PrintTextFitted(GetFacultyNameInCase(InstallationCode, { 1, letter.English }), y, place);
    y += 4 * LineHeight();
  }
  SetLetterFont({ .Size = LetterBaseSize() });
  const LetterAddressee addressee = AppellantOf(letter);
  const int right = PrintPageWidth() - PrintLeftMargin();
  const int column = GetHeadColumnX(office.uchAdrPosun, HeadColumn::Invitation);
  // A wide address moves left of the usual column, but not beyond a third of the page. With a page
  // of 2100, a right edge of 1900 and a column at 1100, a width of 700 stays at 1100, one of 1000
  // starts at 900, and one of 1500 at 700.
  PrintAddressee(addressee, std::min(column, std::max(PrintPageWidth() / 3, right - WidthOfAddressee(addressee))), y);
  y += 2 * LineHeight();
  // A copy of the position, so that the reference number and the date stand on the same line; only
  // the date moves y on.
  int beside = y;
  PrintTextFitted("Č.j.: " + DefaultIfEmpty(letter.ReferenceNumber, letter.Person["CJ"]), beside,
                  { PrintLeftMargin(), column - PrintLeftMargin() - LineHeight() });
  PrintTextFitted(placeAndDate, y, { column, right - column });
  return y + 2 * LineHeight();
}

// With several defects the opening and the closing words are those of the first one.
static QStringList DefectParagraphs(const AppealDefectNotice& notice, const LetterWording& text) {
  const AppealDefect &attorney = notice.PowerOfAttorney, &reasons = notice.Reasons, &signature = notice.Signature;
  // With missing reasons the appeals program quotes the law between the grounds and the details;
  // otherwise it follows the details.
  const bool lawBeforeDetail = InAppealsProgram() && reasons.Present;
  QStringList paragraphs = { text("appeal") };
  if (attorney.Present) paragraphs << attorney.Grounds << attorney.Detail;
  // The grounds of the missing reasons take precedence over those of the signature, which appear
  // only if the former are absent or empty. The power of attorney adds its own in either case.
  if (reasons.Present && !reasons.Grounds.isEmpty())
    paragraphs << reasons.Grounds;
  else if (signature.Present)
    paragraphs << signature.Grounds;
  if (lawBeforeDetail) paragraphs << text("law");
  if (reasons.Present) paragraphs << reasons.Detail;
  if (signature.Present) paragraphs << signature.Detail;
  if (!lawBeforeDetail) paragraphs << text("law");
  // One consequence is told, sought in the order signature, attorney, reasons: with attorney and
  // reasons both present, it is the attorney's.
  paragraphs << text("period") + " " +
                    (signature.Present  ? signature.Consequence
                     : attorney.Present ? attorney.Consequence
                     : reasons.Present  ? reasons.Consequence
                                        : QString());
  // Line breaks go first, so that a text made of nothing else is empty by the next line and is
  // dropped. The closing paragraph contains at least a blank and therefore survives, which
  // PrintAppealDefectNotice needs when it takes the last one.
  for (QString& paragraph : paragraphs) paragraph.remove('\r').remove('\n');
  paragraphs.removeAll(QString());
  return paragraphs;
}

void PrintAppealDefectNotice(const LetterInputs& letter, const AppealDefectNotice& notice) {
  const QString days = notice.Days.trimmed();
  LetterWording text("defect_notices", false, NamesOfSchool(letter.Person["FAK"], letter.English));
  text.Add({ { "appealed", notice.Appealed },
             { "decided", notice.Decided },
             { "decision", notice.Decision },
             { "days", days },
             { "oneDay", days == "1" } });
  QStringList paragraphs = DefectParagraphs(notice, text);
  // Taken out of the list because it is printed later, together with the signatures.
  const QString last = paragraphs.takeLast();
  const auto functionOf = [&](const LetterSigner& who) { return letter.English ? who.FunctionEn : who.Function; };
  QStringList signature = { notice.Holder.Name, functionOf(notice.Holder) };
  if (!notice.Deputy.Name.isEmpty())
    signature += { "", "", "", "v zastoupení", notice.Deputy.Name, functionOf(notice.Deputy) };
  const QString rectorate =
      AtUniversity() ? DefaultIfEmpty(Settings().StudyDepartmentCode, InstallationCode) : InstallationCode;
  QStringList footer = StudyDepartmentFooter(InAppealsProgram() ? rectorate : letter.Person["FAK"], GetFacultyParams());
  // Empty lines must go before the footer is counted for the limit below, or they would reserve
  // space for nothing.
  footer.removeAll(QString());

  BeginLetter({ .BodyLimit = 0.95 });
  int y = PrintAppealHead(letter, notice.PlaceAndDate);
  PrintTitle(text("appealTitle"), y);
  for (const QString& paragraph : paragraphs) PrintFormattedParagraph(paragraph, y, { .Indent = true });
  // The share of the page height left above the footer: with 4 lines of 50 on a page of 3000 it is
  // 0.95 - 0.067, about 0.883. The cast keeps the division from being one of whole numbers.
  const double limit = 0.95 - double(footer.size() * LineHeight()) / PrintPageHeight();
  // The signatures must not stand on a page without the paragraph that they close, so both are
  // printed in one block, with five lines left for signing by hand.
  KeepOnOnePage(y, [&](int& top) {
    PrintFormattedParagraph(last, top, { .Indent = true });
    top += 5 * LineHeight();
    for (const QString& line : signature) PrintLetterLine(line, top, { .Code = 4, .Fraction = limit });
  });
  SetLetterFont({ .Size = LetterBaseSize() - 2 });
  PrintAtFoot(footer, y);
}

void PrintWaiverDefectNotice(const LetterInputs& letter, const Wording& documents) {
  LetterWording text = WordingFor(letter, "defect_notices");
  // The documents come in both languages, and the letter's own language picks one.
  text.Add({ { "filed", ApplicationOf(letter.Person).Filed },
             { "documents", documents.In(letter.English ? Language::English : Language::Czech) } });
  int y = BeginLetterWithHead(letter, { .ReferenceLine = true });
  PrintLineRepeated(2, y);
  PrintTitle(text("waiverTitle"), y);
  PrintClosing(letter, y, { .Paragraphs = text.Paragraphs("waiver"), .LinesBelow = 2 });
}

static void DrawAppealSample(const LetterInputs& letter) {
  const LetterWording offered("print_dialog", false);
  // The texts come from the wording of the print dialog, by the name of the defect and an ending:
  // "attorney" reads "attorneyGrounds", "attorneyDetail" and "attorneyConsequence".
  const auto defect = [&](const QString& name) {
    return AppealDefect{ true, offered(name + "Grounds"), offered(name + "Detail"), offered(name + "Consequence") };
  };
  // All three defects are present, so the sample shows the precedence in DefectParagraphs. The
  // values are given by position and must keep the order of the fields in AppealDefectNotice.
  PrintAppealDefectNotice(letter, { "12.07.2027",
                                    "21.06.2027",
                                    "UZ/PřF/104217/2026-1",
                                    "7",
                                    PlaceAndToday(letter.Person["FAK"], letter.English),
                                    defect("attorney"),
                                    defect("reasons"),
                                    defect("signature"),
                                    { .Name = "prof. RNDr. Petr Děkan", .Function = "děkan", .FunctionEn = "Dean" },
                                    { .Name = "doc. Mgr. Eva Proděkanová, Ph.D.",
                                      .Function = "proděkanka pro studium",
                                      .FunctionEn = "Vice-Dean" } });
}
static const LetterSample atFaculty("VYZVOO", { .Program = 'U' }, DrawAppealSample);
// The same drawing under program "O", which takes the other branch of AppellantOf and of the
// footer. The old row is deleted before the insert, so that the applicant has just the one with a
// representative.
static const LetterSample atRectorate("VYZVOO-rectorate", { .Program = 'O', .Rows = R"(
    delete from UPREZKUM where UPUIDENT = :ID;
    insert into UPREZKUM (UPUIDENT, UPSKR, UPNEPLATNY, UPMTYPOSOBY, UPMJMENOZAST, UPULICE, UPPSC, UPMESTO, UPSTAT)
    select UIDENT, USKR, 'N', '1', 'JUDr. Karel Advokát', 'Soudní 4', '12000', 'Praha', '203' from PRIHLASKA where UIDENT = :ID)" },
                                      DrawAppealSample);
static const LetterSample waiver("VYZVOPR", { .Program = 'U' }, [](const LetterInputs& letter) {
  PrintWaiverDefectNotice(
      letter, { "úředně ověřené kopie ročníkových vysvědčení.", "certified copies of the school reports." });
});
