/*
 * Prints the shared blocks of an invitation: head, addressee, paragraphs, terms, signature and
 * footer. A layout constructs an InvitationPage, which fills Text with the applicant's words and
 * begins the letter, and then calls the blocks in the order in which they stand on paper. They
 * share the cursor Y, so what one block prints or skips decides where the next one starts. Take
 * puts a term's words into Text and must run before a text that uses them is fetched. DatedExams
 * clears Complete when a date is missing, and Footer hands that flag back as the layout's result.
 */
#include "domain/letters/invitations/invitation_frame.h"

#include "common/text/code128_text.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/letters/admission/admission_letter_frame.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/print_graphics.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

bool IsAt(const Invitation& invitation, const QString& facultySetting) {
  return SameCode(facultySetting, invitation.Faculty);
}

// The value is trimmed, so a column of mere blanks also counts as empty in the callers' isEmpty()
// tests.
QString ReferentColumn(const Invitation& invitation, const QString& column) {
  const QString& code = invitation.ReferentCode;
  return code.isEmpty() ? QString() : GetCodeListColumn("REFERENT", code, column).trimmed();
}

// The words that the texts of every layout can use. The flag lowerCase touches only programmeWord
// and fieldWord; the names of the programme and the field keep their capitals. A committee of 0
// becomes an empty text.
static QVariantMap WordsOf(const Invitation& in, bool lowerCase) {
  const auto word = [&](const QString& text) { return lowerCase ? text.toLower() : text; };
  const auto type = [&](int form) { return GetStudyTypeText(in.Kind, { form, in.English }); };
  const QChar gender = in.Woman ? '2' : '1';
  // The two years are cut from Year at fixed places: "2027/2028" gives 2027 and 2028, while a
  // plain "2027" leaves secondYear empty.
  return { { "woman", in.Woman },
           { "a", in.Woman ? "a" : "" },
           { "name", in.Name },
           { "plainName", in.PlainName },
           { "born", in.Born },
           { "dear", DeclinePersonWord({ 9, gender, in.English, true }) },
           { "year", in.Year },
           { "firstYear", in.Year.left(4) },
           { "secondYear", in.Year.mid(5) },
           { "number", in.Number.trimmed() },
           { "webId", in.WebId },
           { "reference", in.ReferenceNumber.trimmed() },
           { "programmeWord", word(in.Programme.ProgrammeWord) },
           { "programme", in.Programme.Programme },
           { "fieldWord", word(in.Programme.FieldWord) },
           { "field", in.Programme.Field },
           { "kind", in.KindName },
           { "form", in.FormName },
           { "type", type(1) },
           { "type2", type(2) },
           { "typeNeuter", type(24) },
           { "bachelor", in.Kind == "B" },
           { "followUp", in.Kind == "N" },
           { "doctoral", in.Doctoral() },
           { "alternative", in.AlternativeDate },
           { "talent", in.Talent },
           { "committee", in.Committee > 0 ? QString::number(in.Committee) : QString() },
           { "url", GetCodeListColumn("FAK", in.Faculty, "URL") },
           { "address", GetCodeListColumn("FAK", in.Faculty, "ADRESATISK") },
           { "contact", in.ContactEmail } };
}

// In is a reference, so the invitation must outlive the page. The members are initialised in the
// order of the class: referentEmail_ reads In, which therefore has to stay declared above it.
InvitationPage::InvitationPage(const Invitation& invitation, const InvitationSetup& setup)
    : In(invitation), Text(setup.Texts, invitation.English, WordsOf(invitation, setup.LowerCaseWords)), setup_(setup) {
  Text.Add(NamesOfSchool(In.Faculty, In.English));
  LetterLayout layout{ .FooterInEnglish = In.English };
  if (setup.Arial) layout.LetterFontName = "Arial";
  BeginLetter(layout);
  // The footer's font is set before LineHeight() is read, so that the reserve fits the lines
  // Footer prints later. Without reserved lines the BodyLimit of the layout stays as it was.
  if (setup.FooterLines > 0) {
    Font({ setup.FooterSize });
    footer_ = GetFooterLimit(GetFacultyParams(In.Faculty), { setup.FooterLines, LineHeight() });
    LetterState.Layout.BodyLimit = footer_.Fraction;
  }
  Font();
}

// ---- lines

void InvitationPage::Font(LetterFont font, int larger) const {
  // A given size wins over larger. With a body of 10, Font({}, 1) sets 11, but Font({ 14 }, 1)
  // sets 14.
  if (font.Size < 0) font.Size = setup_.BodySize + larger;
  SetLetterFont(font);
}

// An empty line never opens a page: the next text does, if there is one.
void InvitationPage::Blank(int lines) { Y += lines * LineHeight(); }

void InvitationPage::Line(const QString& text, int code) {
  // The rightmost point a line may reach, half a margin from the edge of the paper. With a page of
  // 4800 and a margin of 400 it is 4600. A line that starts at 3000 and is 1700 wide would end at
  // 4700, so it is pressed into the right half, from 2400 to 4600.
  const int right = PrintPageWidth() - PrintLeftMargin() / 2;
  if (code == kAtMargin && OutputCanvas().TextWidth(text) > PrintLineWidth())
    return PrintFormattedParagraph(text, Y, { .Justify = false });
  if (code == kCentred) return PrintCentredFitted(text, Y);
  if (GetAlignedX(text, code) + OutputCanvas().TextWidth(text) <= right)
    return PrintLetterLine(text, Y, { .Code = code });
  PrintTextFitted(text, Y, { PrintPageWidth() / 2, right - PrintPageWidth() / 2 });
}

void InvitationPage::Marked(const QString& text, int indent) { PrintMarkedText(text, Y, { .Indent = indent }); }

void InvitationPage::Paragraph(const QString& text) { PrintFormattedParagraph(text, Y); }

void InvitationPage::Bullet(const QString& text) {
  // The star comes first, because Marked moves Y on to the next line.
  PrintLineBeside("*", Y);
  Marked(text, 65);
}

void InvitationPage::MarkedLines(const QString& name) {
  for (const QString& line : Text.Paragraphs(name)) Marked(line);
}

void InvitationPage::Numbered(const QString& name) {
  int number = 0;
  for (const QString& item : Text.Paragraphs(name)) Marked(QString::number(++number) + ". " + item);
}

// ---- terms

std::vector<InvitedExam> InvitationPage::DatedExams(const QString& onlyCode) {
  std::vector<InvitedExam> dated;
  for (const InvitedExam& exam : In.Exams) {
    // Slot 0 means that the part has no term. It is passed over and does not make the letter
    // incomplete.
    if (exam.Slot == 0 || (!onlyCode.isEmpty() && exam.Code != onlyCode)) continue;
    // The search stops here instead of skipping the part. With slots 1, 2 and 3 and no date for 2,
    // only the exam in slot 1 is returned, even if 3 has a date.
    if (In.Term(exam.Slot).When.isNull()) {
      Complete = false;
      break;
    }
    dated.push_back(exam);
  }
  return dated;
}

// A set, so that parts sharing a term give one entry, in ascending order: slots 2, 1, 2 become 1,
// 2.
std::set<int> InvitationPage::DatedSlots() {
  std::set<int> numbers;
  for (const InvitedExam& exam : DatedExams()) numbers.insert(exam.Slot);
  return numbers;
}

// Five past two in the afternoon is "2.05 pm" in English and "14:05" in Czech. A null time gives
// an empty text.
QString InvitationPage::TimeText(const QDateTime& when) const { return when.toString(In.English ? "h.mm ap" : "H:mm"); }

void InvitationPage::Take(const ExamTerm& term, bool cest) {
  // The length alone tells a room's number from its name: "B 312" has 5 characters and counts as a
  // number, while "Velká geologická posluchárna" has 28 and does not.
  constexpr int kLongestNumber = 10;
  const QString time = TimeText(term.When);
  Text.Add({ { "date", term.When.isNull() ? "*" : term.When.toString(In.English ? "dd.MM.yyyy" : "d.M.yyyy") },
             { "time", time },
             { "at", FormatTimeOfDay(QString(time).replace(' ', '#'), { .English = In.English, .AddCest = cest }) },
             { "room", term.Room },
             { "numbered", term.Room.size() <= kLongestNumber },
             { "building", term.Building },
             { "note", term.RemoteNote } });
}

// ---- the head

void InvitationPage::Head(const InvitationHead& head) {
  // When this is off, the logo box gets the wider measure and centred prints empty lines instead
  // of the names.
  const bool named = GetFacultyParams(In.Faculty).uchHlavaTisk;
  const int page = PrintPageWidth();
  // This font must be set before logoTop, which adds a LineHeight() for a large logo in a named
  // head.
  Font({ 22, true });
  const int logoTop = !head.LargeLogo ? Y : Y + 50 + (named ? LineHeight() : 0);
  const QRect box = head.LargeLogo ? QRect(50, logoTop, named ? 1200 : page - 100, 900)
                                   : QRect(PrintLeftMargin(), logoTop, named ? 900 : PrintLineWidth(), 650);
  DrawLogoInBox(In.Logo, box);
  const QSize logo =
      In.Logo.isNull() ? QSize(0, 0) : In.Logo.size().scaled(box.size() + QSize(0, 50), Qt::KeepAspectRatio);
  // A long name shrinks, so that it keeps clear of the logo and of the bar code.
  const int clear = std::max(head.Barcode.isEmpty() ? PrintLeftMargin() : 1300, box.left() + logo.width() + 40);
  // A centred text may not start left of clear. With the box at 50 and a logo 1000 wide that is
  // 1090, and with a bar code at least 1300. A text that would start further left is shrunk into
  // the space between clear and page - clear, so it stays centred.
  const auto centred = [&](const QString& text) {
    if (!named || GetAlignedX(text, kCentred) >= clear)
      return PrintLetterLine(named ? text : "", Y, { .Code = kCentred });
    PrintTextFitted(text, Y, { clear, page - 2 * clear });
  };
  const QString university = GetFacultyNameInCase(InstallationCode, { .English = In.English });
  centred(In.English && head.EnglishInCapitals ? university.toUpper() : university);
  Y += 50;
  // The bar code is printed with its own cursor, beginning at the logo's top, so that Y stays
  // where the faculty's name has to go.
  if (int bars = logoTop; !head.Barcode.isEmpty()) {
    SetPrintFont({ .Size = 26, .Name = "Code 128" });
    const QString code = EncodeCode128(head.Barcode);
    // The bars start at least 40 to the right of where a shrunk name can end. With a page of 4800
    // and clear at 1300, names end by 3500 and bars start at 3540 or later.
    const int x = std::max(GetAlignedX(code, kAtRight), page - clear + 40);
    PrintTextFitted(code, bars, { x, page - PrintLeftMargin() / 2 - x });
  }
  Font({ head.FacultySize });
  centred(JoinFilled({ GetFacultyNameInCase(In.Faculty, { .English = In.English }), head.Office }));
  Font({ 12 });
  if (!head.OfficeLine.isEmpty()) centred(head.OfficeLine);
  Font({ head.AddressSize });
  centred(GetCodeListColumn("FAK", In.Faculty, "ADRESATISK"));
  Y += 8;
  for (const QString& line : head.Below) centred(line);
  Y += head.Gap;
  // Only a nameless head with a logo wider than half the page needs this: the text then starts at
  // least 300 below the logo. A box at 350 with a height of 650 has its centre at 674, so a logo
  // 400 high puts Y at 1174 or lower.
  if (!named && logo.width() > page / 2) Y = std::max(Y, box.center().y() + logo.height() / 2 + 300);
  Font();
}

QString InvitationPage::ContactLine() const {
  return JoinFilled({ GetCodeListColumn("FAK", In.Faculty, "TELEFONTISK"),
                      In.ContactEmail.isEmpty() ? QString() : "e-mail: " + In.ContactEmail });
}

static TextPlace AddressColumn(const QString& faculty) {
  const int x = GetHeadColumnX(GetFacultyParams(faculty).uchAdrPosun, HeadColumn::Invitation);
  return { x, PrintPageWidth() - x - 150 };
}

void InvitationPage::AtAddress(const QString& text) { PrintTextFitted(text, Y, AddressColumn(In.Faculty)); }

// A name that would shrink until the postman cannot read it takes several lines. What follows its last comma, such as
// the day of birth, stays together.
static QStringList LinesOfName(const QString& name, int width) {
  const Canvas& canvas = OutputCanvas();
  // Up to a quarter too wide, the name stays on one line and AtAddress shrinks it: a column of
  // 2000 accepts 2500.
  if (canvas.TextWidth(name) <= width * 5 / 4) return { name };
  const qsizetype comma = name.lastIndexOf(", ");
  // The comma stays with the word before it, and left(-1) returns the whole name when there is
  // none. "A B, 1. 2. 2005" gives the words "A", "B," and "1. 2. 2005".
  QStringList words = name.left(comma < 0 ? -1 : comma + 1).split(' '), lines = { "" };
  if (comma > 0) words << name.mid(comma + 2);
  for (const QString& word : words) {
    const QString longer = JoinFilled({ lines.last(), word }, " ");
    // The first word is taken whatever its width; otherwise an empty line would be left above it.
    if (lines.last().isEmpty() || canvas.TextWidth(longer) <= width)
      lines.last() = longer;
    else
      lines << word;
  }
  return lines;
}

void InvitationPage::Addressee(const QString& name) {
  const PostalAddress& address = In.Address;
  for (const QString& line : LinesOfName(name, AddressColumn(In.Faculty).MaxWidth)) AtAddress(line);
  if (!address.Flat.isEmpty()) AtAddress(address.Flat);
  AtAddress(address.Street);
  AtAddress(JoinFilled({ FormatPostalCode(address.PostalCode, address.Country), address.Town }, "  "));
  AtAddress(GetForeignCountryNameEn(address.Country).toUpper());
  Blank(-1);
}

// Call it before Addressee and in the same font: it moves up by exactly the line that the flat
// will add.
void InvitationPage::RaiseForFlat() { Blank(In.Address.Flat.isEmpty() ? 0 : -1); }

void InvitationPage::ReferenceAndAddressee(bool withBirth) {
  Font({ 10 });
  AtAddress(Text("invitations.referenceAbove"));
  // An empty line is printed in Czech, so that the address starts at the same height in both
  // languages.
  AtAddress(In.English ? In.ReferenceNumber.trimmed() : QString());
  Font({ 10, true });
  Addressee(withBirth ? Text("invitations.nameAndBirth") : In.Name);
  Font();
}

void InvitationPage::ReferenceAndDate(const QString& reference) {
  PrintLineBeside(reference, Y);
  PlaceAndDate(kAtRight);
}

void InvitationPage::NumberForScanner(bool withBox) {
  const int page = PrintPageWidth();
  Y += 400;
  PrintLineBeside(Text("invitations.reference"), Y, { .Code = kAtRight });
  Font({ 14, true });
  // A doctoral applicant gets an empty line here and no box, but the distances around them stay
  // the same.
  Line(In.Doctoral() ? QString() : In.Number.trimmed());
  if (withBox && !In.Doctoral()) {
    DrawFrameRect({ page / 2 - 950, Y - 250, 950, 350 });
    const int marks = Y + 250;
    OutputCanvas().SetPenWidth(10);
    // Two mirrored corner marks: the left one runs from 150 to 220, the right one from page - 220
    // to page - 150, and each has an upright of 70 at its outer end.
    for (const auto& [inner, outer] : { std::pair(220, 150), std::pair(page - 220, page - 150) }) {
      DrawHorizontalLine(inner, outer, marks);
      DrawVerticalLine(outer, marks, marks - 70);
    }
    OutputCanvas().SetPenWidth(1);
  }
  Y += 400;
}

// ---- the end

void InvitationPage::Closing(const std::function<void()>& block) {
  constexpr double kLowest = 0.975, kNeverBreaks = 10;
  const TParamsF& faculty = GetFacultyParams(In.Faculty);
  const int footerLines = faculty.uchAdrTisk + faculty.uchTelTisk + faculty.uchURLTisk + faculty.uchICOTisk;
  // The limit is a fraction of the page height, so at ten pages the block cannot break by itself.
  // It is not set back here, which makes Closing the last step before Footer.
  LetterState.Layout.BodyLimit = kNeverBreaks;
  Font();
  // Only the footer lines that the faculty has switched on are subtracted, not the whole reserve.
  // With a height of 7000 and two lines of 100, the block may end at 6825 - 200 = 6625.
  const int top = Y,
            lowest = qRound(PrintPageHeight() * kLowest) - (setup_.FooterLines ? footerLines * LineHeight() : 0);
  // The first run only finds out where the block ends; Y is then put back, and the second run
  // prints. Nothing but Y is reset here, so a block must not change anything that would make its
  // second run differ.
  CountPageBreaks(block);
  if (std::exchange(Y, top) > lowest) BreakLetterPage(Y);
  block();
}

void InvitationPage::Signatory(const InvitationSignature& signature) {
  Font();
  Line(In.SignatoryName + signature.Suffix, signature.Code);
  // The size is relative: with a body of 10 and the default of -1, the function is printed in 9.
  Font({}, signature.FunctionSize);
  Line(In.SignatoryFunction, signature.Code);
  if (signature.Picture && !In.Signature.isNull()) {
    DrawPictureInBox(In.Signature, { GetAlignedX(In.SignatoryFunction, kRightPart), Y, 600, 250 });
    Y += 250;
  }
  Font();
}

void InvitationPage::Responsible(const QString& label) {
  PrintTextFitted(label + " " + In.ReferentName, Y, { PrintLeftMargin(), PrintPageWidth() / 2 - PrintLeftMargin() });
  if (!referentEmail_.isEmpty()) Line(Text("invitations.email") + " " + referentEmail_);
}

bool InvitationPage::ReferentPicture(const QString& label) {
  if (In.ReferentCode.isEmpty()) return false;
  // Kept after the first load, even when it is null, because Closing runs its block twice.
  if (!referentPicture_) referentPicture_ = LoadPrintGraphic({ CurrentFaculty, "PR", In.ReferentCode, In.Date });
  DrawPictureInBox(*referentPicture_, { PrintLeftMargin() + OutputCanvas().TextWidth(label + " "), Y, 1450, 500 });
  // Y has not moved. The caller makes room for the picture when this is true.
  return !referentPicture_->isNull();
}

void InvitationPage::Supervisor(const QString& heading) {
  if (In.Supervisor.isEmpty()) return;
  Blank(2);
  Marked("<U>" + heading + "</U>");
  Marked("<B>" + In.Supervisor + "</B>");
  Marked(In.Department);
}

void InvitationPage::PlaceAndDate(int code) { Line(JoinFilled({ In.Place, In.Date }, " "), code); }

// Moves only downwards: when the text already reaches below the limit, Y stays and the footer
// follows the text.
void InvitationPage::GoToFooter() { Y = std::max(Y, footer_.Limit); }

bool InvitationPage::Footer() {
  GoToFooter();
  Font({ setup_.FooterSize });
  PrintFacultyFooter(In.Faculty, Y);
  return Complete;
}
