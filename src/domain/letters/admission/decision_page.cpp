/*
 * Lays out what the letters on admission share: their words, the addressee, the reference row, and
 * the ending with signature and footer. A DecisionPage begins the letter when it is constructed
 * and carries the position Y down the sheet; the caller adds paragraphs and calls End last. End
 * works backwards from the footer to find how far the last paragraph may reach if the signature is
 * to follow it. The page keeps references to the letter and the print command, so both must
 * outlive it.
 */
#include "domain/letters/admission/decision_page.h"

#include "common/text/separated_text.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/study_codes.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Only the faculty of FacultyCodeG has such institutes; for the others, and for a field without
// one, the result is empty.
static QString ExternalInstituteOf(const LetterInputs& letter) {
  if (!SameCode(Settings().FacultyCodeG, letter.Person["FAK"])) return {};
  const QString code = GetCodeListColumn("OBOR", letter.Person["OBOR"], "EXTUSTAV");
  return code.isEmpty() ? code : (letter.English ? GetCodeNameEn : GetCodeName)("USTAV", code);
}

LetterWording DecisionWording(const LetterInputs& letter, const QString& file) {
  const LetterPerson& person = letter.Person;
  const QString language = person["VYJAZYK"];
  LetterWording text = WordingFor(letter, file);
  text.Add(PersonWordsOfDecision(
      { person["FAK"], person.IsWoman(), IsLifelongKind(person["DRUH"].left(1)), letter.English }));
  // Czech, and a language left empty, give no text, so that the wording can tell a programme
  // taught in another language by a filled value.
  text.Add(
      { { "language",
          language.isEmpty() || language == "CZE" ? QString() : GetTeachingLanguageText(language, letter.English) },
        { "provider", ExternalInstituteOf(letter) } });
  return text;
}

// The setting names a column of the application with its leading U, while the person's row goes
// without it: "UOBOR" reads person["OBOR"]. A setting that does not start with U, or an empty
// value, gives no head line, not even the description.
QString AddresseeHeadOf(const LetterInputs& letter) {
  const TParamsF& faculty = GetFacultyParams(letter.Person["FAK"]);
  const QString column = faculty.uchAdrInfo.trimmed();
  const QString value = column.startsWith('U', Qt::CaseInsensitive) ? letter.Person[column.mid(1)] : QString();
  if (value.isEmpty()) return {};
  return JoinFilled({ letter.English ? faculty.uchAdrInfoAPopis : faculty.uchAdrInfoPopis, value }, " ");
}

QString EnrolmentAddressOf(const QString& faculty) {
  const OrganisationSettings& settings = Settings();
  for (const auto& [letter, code] : { std::pair("A", settings.FacultyCodeA), std::pair("F", settings.FacultyCodeF),
                                      std::pair("P", settings.FacultyCodeP), std::pair("S", settings.FacultyCodeS),
                                      std::pair("T", settings.FacultyCodeT) }) {
    // The first faculty code that matches decides, and its letter is the key under which the
    // address is looked up in the settings.
    if (SameCode(code, faculty)) return ValueOfCode(settings.EnrolmentAddresses, letter);
  }
  return {};
}

// The window of an envelope begins so many millimetres below the upper edge of the sheet.
static int TopOfWindow() { return qRound(PrintPageHeight() * 46 / 297.0); }

void PrintDecisionAddressee(const LetterInputs& letter, const QStringList& head, int& y) {
  // Pushes the addressee down to the window, but never up over what is already printed.
  y = std::max(y, TopOfWindow());
  const LetterAddressee addressee = { { GetPersonNameWithTitles(letter.Person.Row(), letter.Code).Name },
                                      ApplicantPostalAddress(letter.Person) };
  const int right = PrintPageWidth() - PrintLeftMargin();
  const int column = GetHeadColumnX(GetFacultyParams(letter.Person["FAK"]).uchAdrPosun, HeadColumn::Decision);
  // Example for a sheet 2100 wide with a right edge at 2000 and a column at 1000: an addressee 600
  // wide stays at 1000, one 1300 wide moves to 700. One 1500 wide would need 500 but also stops at
  // 700, a third of the sheet.
  const int x = std::min(column, std::max(PrintPageWidth() / 3, right - WidthOfAddressee(addressee)));
  if (!JoinFilled(head).isEmpty()) {
    for (const QString& line : head + QStringList{ "" }) PrintTextFitted(line, y, { x, right - x });
  }
  PrintAddressee(addressee, x, y);
}

// The number of pages is read after the last drawing, when CurrentPage stands on the final page.
int LayOutDecision(const DecisionPrint& print, int size, const std::function<void(int size)>& layout) {
  if (print.FitOnOnePage)
    FitOnOnePage(size, layout);
  else
    layout(size);
  return PrintMetrics.CurrentPage;
}

// The words of the frame always come from admission_decision, also for a letter whose own wording
// is in another file.
DecisionPage::DecisionPage(const LetterInputs& letter, const DecisionPrint& print, int size)
    : letter_(letter),
      print_(print),
      faculty_(letter.Person["FAK"]),
      size_(size),
      text_("admission_decision", letter.English) {
  BeginLetter({ .BodyLimit = 0.95, .PrintCopyNumber = print.Copy.Number, .FooterInEnglish = letter.English });
  PrintCopyMark(print.Copy, letter.English);
  PrintCertificateHeading({ faculty_, letter.Logo, letter.English, 11 }, Y);
  SetLetterFont({ .Size = size });
  Skip();
}

void DecisionPage::ReferenceRow(bool withNumber) {
  // A conformed copy names this person below, in the closing lines that confirm its correctness,
  // and so not here.
  const QString referent = print_.Copy.IsConformedCopy() ? QString() : letter_.Signer.AdministeredBy;
  const auto row = [&](const QString& left, const QString& middle, const QString& right) {
    if (withNumber) PrintLineBeside(left, Y);
    if (!referent.isEmpty()) PrintLineBeside(middle, Y, { .Code = kCentred });
    PrintLetterLine(right, Y, { .Code = kAtRight });
  };
  Skip(2);
  row(text_("reference"), text_("responsible"), text_("issued", { { "place", print_.Place } }));
  row(letter_.ReferenceNumber.trimmed(), referent, print_.Date);
}

void DecisionPage::Paragraph(const QString& text, bool indent) {
  if (!text.isEmpty()) PrintFormattedParagraph(text, Y, { .Indent = indent });
}

// Needs at least one paragraph, since the last one is taken off the list and printed on its own.
void DecisionPage::End(const Ending& ending) {
  constexpr int kBelowFooter = 3;  // lines: the number of the print-out, and what a printer cannot reach
  constexpr int kLongLine = 55, kAboveSignature = 5, kUsualSignature = 2;
  // Composed before anything is drawn, because their number decides where the footer may begin. A
  // conformed copy with attachments has 4 lines, so 7 are reserved with those below the footer.
  const QStringList closing = ClosingLines(ending.Attachments);
  const FooterLimit footer =
      GetFooterLimit(GetFacultyParams(faculty_), { int(closing.size()) + kBelowFooter, LineHeight() });
  const int signature = (kAboveSignature + int(ending.Signature.size())) * LineHeight();
  // The share of the page height that the last paragraph may fill. With the footer at 2700, lines
  // of 40, a signature of 2 lines and a page of 2970, it is (2700 - 280 - 40) / 2970, about 0.80.
  const double limit = double(footer.Limit - signature - LineHeight()) / PrintPageHeight();
  // Looks at the first two lines, the name and the function. One with more than 55 characters
  // changes the placing of the whole signature, so that its lines stay under each other.
  const bool wide = std::ranges::any_of(ending.Signature.mid(0, kUsualSignature),
                                        [](const QString& line) { return line.size() > kLongLine; });
  if (!ending.Heading.isEmpty()) {
    Skip();
    PrintTitle(ending.Heading, Y, { .Code = kCentred, .Size = size_ + 1 });
  }
  QStringList paragraphs = ending.Paragraphs;
  const QString last = paragraphs.takeLast();
  for (const QString& paragraph : paragraphs) {
    Paragraph(paragraph);
    // Paragraph() prints nothing for an empty text, so the empty line is made here.
    if (paragraph.isEmpty()) Skip();
  }
  KeepOnOnePage(Y, [&](int& y) {
    if (ending.LastIsMarked)
      PrintWrappedText(last, y, { .Fraction = limit, .KeepLeadingBlanks = true });
    else
      PrintFormattedParagraph(last, y, { .Indent = true, .Fraction = limit });
  });
  Skip(kAboveSignature);
  for (const QString& line : ending.Signature) PrintLetterLine(line, Y, { .Code = kNoBreak + (wide ? 9 : 4) });
  // A short letter has its closing lines pushed down to the foot of the page; a signature that
  // already reached lower is not overprinted.
  Y = std::max(Y, footer.Limit);
  for (const QString& line : closing) PrintLetterLine(line, Y, { .Code = kNoBreak });
  SetLetterFont({ .Size = std::max(1, size_ - 2) });
  Y = PrintFacultyFooter(faculty_, Y, letter_.Stamp);
  // The first page bears no number. The value is taken at the very end, so it is that of the page
  // on which the footer stands.
  const QString page = PrintMetrics.CurrentPage > 1 ? QString::number(PrintMetrics.CurrentPage) : QString();
  PrintLetterLine(text_("printOut", { { "copy", print_.Copy.Number }, { "page", page } }), Y,
                  { .Code = kNoBreak + kCentred });
}

// The empty line at the end parts the block from the footer and is added only if there is a block.
// End counts it with the others.
QStringList DecisionPage::ClosingLines(const QString& attachments) const {
  QStringList lines;
  if (print_.Copy.IsConformedCopy()) {
    lines << text_("correctness", { { "referent", letter_.Signer.AdministeredBy } })
          << QString(41, ' ') + text_("referent", { { "admissions", SameCode(Settings().FacultyCodeG, faculty_) } });
  }
  if (!attachments.isEmpty()) lines << attachments;
  if (!lines.isEmpty()) lines << QString();
  return lines;
}
