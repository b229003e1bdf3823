/*
 * Prints the top and the bottom of a letter, and the heading of certificates. FacultyOf settles
 * whose head a letter has, and the same answer chooses the dean who signs it. Positions are
 * reckoned from text widths and line heights in the current font, so the font has to be set before
 * anything is measured. Each step moves y below what it printed, except the small stamp, which has
 * its fixed place at the foot of the page.
 */
#include "domain/letters/engine/letter_head_and_signature.h"

#include "common/program_kind.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/documents/output/word_processor_output.h"
#include "domain/documents/signing/signature_stamp.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/options/signatory.h"
#include "domain/letters/print_graphics.h"
#include "domain/persons/person_facts.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// The x where the text area ends, not a width: the right border is as wide as the left one.
static int RightMargin() { return PrintPageWidth() - PrintLeftMargin(); }

static int WidthOfWidest(const QStringList& lines) {
  int width = 0;
  for (const QString& line : lines) width = std::max(width, OutputCanvas().TextWidth(line));
  return width;
}

static void PrintFittedAt(const QString& text, int x, int& y) { PrintTextFitted(text, y, { x, RightMargin() - x }); }

// ---- the logo

int DrawLogoScaled(const QImage& logo, const QRect& box) {
  // Without a picture or room the left edge comes back, so that a text placed behind the logo
  // starts there.
  if (logo.isNull() || box.isEmpty()) return box.left();
  // The proportions are kept and the picture stands at the left, centred in height: one of 400 x
  // 100 in a box of 200 x 100 becomes 200 x 50 and begins 25 below the top. The result is the x at
  // its right edge.
  const QSize size = logo.size().scaled(box.size(), Qt::KeepAspectRatio);
  const QRect area({ box.left(), box.top() + (box.height() - size.height()) / 2 }, size);
  if (WordProcessorOutput* document = WordProcessorInUse())
    document->PlacePicture(area, logo);
  else
    OutputCanvas().DrawPicture(area, logo);
  return area.left() + area.width();
}

// The top moves down by 50 and the bottom by 100, so the box also grows by 50: a top of 0 and a
// height of 300 become 50 and 350.
void DrawLogoInBox(const QImage& logo, const QRect& box) { DrawLogoScaled(logo, box.adjusted(0, 50, 0, 100)); }

bool DrawLetterLogo(const QImage& logo, int& y, const LogoHeading& heading) {
  // y is untouched here, so the caller can print the names in place of the logo.
  if (logo.isNull()) return false;
  const int line = LineHeight();
  const int top = y + 15;
  const QString name =
      heading.WriteName ? GetFacultyNameInCase(InstallationCode, { .English = heading.English }).trimmed() : "";
  // A name of two words is split over two lines beside the logo, beginning one line down. Any
  // other name begins two lines down, and its box is a line higher.
  const bool twoWords = name.count(' ') == 1;
  const int height = (heading.WriteName && !twoWords ? 5 : 4) * line;
  // A wide logo leaves half of the line to the name.
  const int width = heading.WriteName ? PrintLineWidth() / 2 : PrintLineWidth();
  const int x = DrawLogoScaled(logo, { PrintLeftMargin(), top, width, height }) + 50;
  if (heading.WriteName) {
    int nameY = y + (twoWords ? line : 2 * line);
    for (const QString& part : twoWords ? name.split(' ') : QStringList{ name }) PrintFittedAt(part, x, nameY);
  } else {
    y += line;
  }
  // With a line height of 100 the heading takes 450 beside a name of two words. It takes 550
  // beside another name, and also without one, because of the line added above.
  y += height + 50;
  return true;
}

void PrintCertificateHeading(const CertificateHeading& heading, int& y) {
  // Set before the line height is taken, since the whole heading is reckoned in lines of this
  // font.
  SetLetterFont({ .Size = LetterBaseSize() == 8 ? 17 : 22, .Bold = true });
  const int line = LineHeight();
  const int corner = PrintLeftMargin() / 2;
  int logoWidth = RightMargin();
  // The height when no names are printed: a line height of 80 gives 340, and the logo has the full
  // width.
  y = 4 * line + line / 4;
  if (GetFacultyParams(heading.Faculty).uchHlavaTisk) {
    int textLeft = PrintPageWidth();
    // Remembers how far left the widest of the centred lines reaches, which limits the logo below.
    const auto centred = [&](const QString& text) {
      textLeft = std::min(textLeft, GetAlignedX(text, kCentred));
      PrintLetterLine(text, y, { .Code = kCentred });
    };
    y = line;
    centred(GetFacultyNameInCase(InstallationCode, { .English = heading.English }));
    y += line / 2;
    SetLetterFont({ .Size = heading.Size + 3, .Bold = true });
    centred(GetFacultyNameInCase(heading.Faculty, { .English = heading.English }));
    centred(GetCodeListColumn("FAK", heading.Faculty, "ADRESATISK"));
    y += line / 2;
    // The logo's box is no wider than the heading is high, and it ends a quarter of a line before
    // the widest text.
    logoWidth = std::min(y, textLeft - corner - line / 4);
  }
  // Comes last, because the size of the box depends on the lines printed above.
  DrawLogoInBox(heading.Logo, { corner, corner, logoWidth, y - corner });
}

// ---- the head

int GetHeadColumnX(int shiftMillimetres, HeadColumn kind) {
  const int page = PrintPageWidth();
  // Without a shift the column is a fraction of the page: of 2100 units, 1500 for a decision and
  // 1260 otherwise.
  if (shiftMillimetres <= 0) return kind == HeadColumn::Decision ? 5 * page / 7 : 3 * page / 5;
  // A page of a PDF is the whole paper; the printer's lacks a border that it cannot reach.
  const double millimetre = PrintToPdf ? page / 210.0 : qRound(page / 786.0) * 100 / 25.4;
  // The shift counts from the edge of the paper, so half of what the page lacks of 210 mm is taken
  // off. In a PDF 2100 units wide, 120 mm give 1200. On a printer page of 4724 the resolution
  // comes out as 600 per inch, and 2835 less a border of 118 gives 2717.
  return qRound(shiftMillimetres * millimetre) - qRound((millimetre * 210 - page) / 2);
}

static QStringList LinesOf(const LetterAddressee& addressee) {
  const PostalAddress& address = addressee.Address;
  QStringList lines = addressee.Lines;
  lines << address.Flat;
  // Only the lines so far lose their empty ones. Street and town are added afterwards and keep
  // their lines even when they are empty.
  lines.removeAll(QString());
  lines << address.Street << JoinFilled({ FormatPostalCode(address.PostalCode, address.Country), address.Town }, "  ");
  if (const QString country = GetForeignCountryNameEn(address.Country); !country.isEmpty()) lines << country;
  return lines;
}

void PrintAddressee(const LetterAddressee& addressee, int x, int& y) {
  for (const QString& line : LinesOf(addressee)) PrintFittedAt(line, x, y);
}

int WidthOfAddressee(const LetterAddressee& addressee) { return WidthOfWidest(LinesOf(addressee)); }

static bool InAppealsProgram() { return RunningProgram == 'O'; }

static LetterAddressee AddresseeOf(const LetterInputs& letter, const QString& code, const QString& extraLine) {
  QString name = GetPersonNameWithTitles(letter.Person.Row(), code).Name;
  const bool onAppeal = code == "USNEZPO" || code == "VYZVOP";  // then the dispatch sends it to the representative
  // The representative and the appeal's address count only for the two appeal codes, on
  // applications, in the appeals program. Every other letter goes to the person's delivery
  // address.
  if (!onAppeal || !InAppealsProgram() || !WorksOnApplications())
    return { { extraLine.trimmed(), name }, DeliveryAddressOf(letter.Person) };
  const AppealContact contact = AppealContactOf(letter.Person);
  return { { extraLine.trimmed(), contact.Represented ? contact.Representative : name }, contact.Address };
}

static QStringList SenderOf(const QString& faculty, const QString& code, bool english) {
  const QString university = GetFacultyNameInCase(InstallationCode, { .English = english });
  QStringList lines = { code == "8" ? "REKTORÁT * " + university : university };
  // A letter of the university itself would otherwise name it twice.
  if (faculty != InstallationCode) lines << GetFacultyNameInCase(faculty, { .English = english });
  // "Školní 11, 900 10 Zkušebov" becomes two lines.
  for (const QString& part : GetCodeListColumn("FAK", faculty, "ADRESATISK").split(',', Qt::SkipEmptyParts))
    lines << part.trimmed();
  return lines;
}

static void PrintHeading(const LetterInputs& letter, const QString& faculty, int& y) {
  // A logo that came with the letter goes before the faculty's own.
  const QImage logo = letter.Logo.isNull()
                          ? LoadReportPicture({ .Faculty = faculty, .Type = "L", .English = letter.English })
                          : letter.Logo;
  y = LineHeight();
  if (DrawLetterLogo(logo, y, { letter.English, GetFacultyParams(faculty).uchHlavaTisk })) return;
  // Without a logo six lines are reserved whatever is printed in them, so the letter begins at the
  // same height when the names are left out for printed paper.
  const int bottom = y + 6 * LineHeight();
  const bool printedPaper = SameCode(Settings().BlankHeadFeeNoticeFaculty, CurrentFaculty) &&
                            (letter.Code == "VYZVP1" || letter.Code == "VYZVP2");
  if (!printedPaper) {
    if (faculty != InstallationCode)
      PrintFittedAt(GetFacultyNameInCase(faculty, { .English = letter.English }).toUpper(), PrintLeftMargin(), y);
    PrintFittedAt(GetFacultyNameInCase(InstallationCode, { .English = letter.English }), PrintLeftMargin(), y);
  }
  y = bottom;
}

// Whose head and signature it has.
static QString FacultyOf(const LetterInputs& letter) {
  const QString code = letter.Code.toUpper();
  // The two appeal codes count as the university's only in the appeals program; elsewhere they
  // keep the faculty of the person.
  const bool ofRectorate = letter.OfRectorate || code == "8" || code == "ROZHOD" ||
                           (InAppealsProgram() && (code == "USNEZPO" || code == "VYZVOP"));
  return ofRectorate ? InstallationCode : letter.Person["FAK"];
}

void PrintLetterHead(const LetterInputs& letter, int& y, const LetterHead& head) {
  const QString code = letter.Code.toUpper(), faculty = FacultyOf(letter);
  const TParamsF& parameters = GetFacultyParams(faculty);
  // The heading is measured in lines of this font, so it has to be set before PrintHeading.
  SetLetterFont({ .Size = 16 - head.HeadShrink, .Bold = true });
  PrintHeading(letter, faculty, y);

  SetLetterFont({ .Size = head.AddressFontSize > 0 ? head.AddressFontSize : LetterBaseSize() });
  const LetterAddressee addressee = AddresseeOf(letter, code, head.ExtraLine);
  const QStringList sender =
      code == "VYZVOP" && !InAppealsProgram() ? QStringList() : SenderOf(faculty, code, letter.English);
  int x = PrintLeftMargin();
  // At first the addressee stands at the left margin under the sender, with an empty line between:
  // three lines of sender put him four lines down. Only ROZP at the university keeps this place.
  int addresseeY = y + int(sender.size() + 1) * LineHeight();
  if (code != "ROZP" || !AtUniversity()) {
    // A long address moves left, but never into the sender's.
    x = std::min(GetHeadColumnX(parameters.uchAdrPosun, HeadColumn::Decision),
                 RightMargin() - WidthOfAddressee(addressee));
    // Applied last, so the sender's width wins over the right margin. With a margin of 200, a
    // sender 900 wide and a line height of 50 the addressee starts at 1200 or further right, and
    // his lines are fitted into what is left.
    x = std::max(x, PrintLeftMargin() + WidthOfWidest(sender) + 2 * LineHeight());
    addresseeY = y;
  }
  // Has to be settled before the sender is printed, which moves y. Even an empty sender counts one
  // line above, so the two are equal only when the addressee was moved up.
  const bool beside = addresseeY == y;
  if (beside) PrintAddressee(addressee, x, addresseeY);
  for (const QString& line : sender) PrintLetterLine(line, y);
  if (!beside) PrintAddressee(addressee, x, addresseeY);
  // The letter goes on below the longer of the two blocks.
  y = std::max(y, addresseeY);
  if (!head.ReferenceLine) return;

  y += 3 * LineHeight();
  const QString reference = letter.ReferenceNumber.isEmpty()
                                ? QString()
                                : (letter.English ? "Ref. No.: " : "Č.j.: ") + letter.ReferenceNumber;
  const QString place =
      JoinFilled({ letter.English ? parameters.KdeTiskA : parameters.KdeTisk, DateToText(Clock().date()) }, " ");
  PrintLineBeside(reference, y);
  const int behindReference =
      reference.isEmpty() ? 0 : PrintLeftMargin() + OutputCanvas().TextWidth(reference) + LineHeight();
  const int atRight = GetAlignedX(place, kAtRight);
  // The place and date stand at the right; in VYZVOV they move to the addressee's column if that
  // lies further left. In no case do they start before the end of the reference: one that ends at
  // 1500, gap included, pushes a date from 1400 to 1500.
  PrintFittedAt(place, std::max(code == "VYZVOV" ? std::min(x, atRight) : atRight, behindReference), y);
}

// ---- the signature

namespace {
struct Officer {
  QString Name = {}, Function = {};
};
}  // namespace

static Officer DeanOf(const QString& faculty, const QString& printDate, bool english) {
  Officer dean;
  if (UsesSignatoryTable) {
    // Fills the global SignatoryData, which the next line reads, so nothing may come between that
    // loads another signatory.
    if (!LoadSignatory({ .Faculty = faculty, .Kind = '1', .PrintDate = printDate })) throw Abort();
    dean = { SignatoryData.Jmeno, english ? SignatoryData.FceA : SignatoryData.Fce };
  } else {
    dean = { GetCodeListColumn("FAK", faculty, "DEKAN"),
             GetCodeListColumn("FAK", faculty, english ? "ADEKANTITUL" : "DEKANTITUL") };
  }
  // Without a stored function the word is chosen by the dean's gender, and in Czech "fakulty" is
  // put behind it.
  if (dean.Function.isEmpty()) {
    dean.Function =
        DeclinePersonWord({ .Code = 91, .Gender = GetDeanGender(faculty), .English = english, .KeepCapital = true }) +
        (english ? "" : " fakulty");
  }
  return dean;
}

static Officer SignatoryOf(const LetterInputs& letter, const QString& printDate) {
  switch (letter.Signer.Kind) {
    case SignerKind::Dean:
      return DeanOf(FacultyOf(letter), printDate, letter.English);
    case SignerKind::Named:
      return { letter.Signer.Name, letter.English ? letter.Signer.FunctionEn : letter.Signer.Function };
    case SignerKind::Referent: {
      const QString name = (letter.English ? GetCodeNameEn : GetCodeName)("REFERENT", letter.Person["REF"]);
      // A name that contains "ref", in capitals or not, already says the function, so none is
      // added.
      return { name, name.contains("REF", Qt::CaseInsensitive) ? "" : letter.English ? "Ref." : "referent/ka" };
    }
    default:
      return {};
  }
}

static Officer RepresentativeOf(const LetterInputs& letter) {
  const TParamsF& faculty = GetFacultyParams(letter.Person["FAK"]);
  // Doctoral studies have a representative of their own in the faculty's parameters. The faculty
  // is the person's, even where the head is the university's.
  if (letter.Person["DRUH"] == "D")
    return { faculty.uchZastupujePGS, letter.English ? faculty.uchAZastupujeFcePGS : faculty.uchZastupujeFcePGS };
  return { faculty.uchZastupuje, letter.English ? faculty.uchAZastupujeFce : faculty.uchZastupujeFce };
}

QString NameOfHandler(const QString& administeredBy) {
  // ELTOKEN stands in place of a name and means the one read from the signing token. Until that is
  // read the result is empty, and the signature then has no line for the handler.
  if (administeredBy != "ELTOKEN") return administeredBy;
  return SignerName == kSignerNotRead ? QString() : SignerName;
}

void PrintLetterSignature(const LetterInputs& letter, int& y, const SignatureBlock& block) {
  constexpr double kAboveStamp = 0.965;
  constexpr int kLongFunction = 45;
  const bool english = letter.English;
  const bool byOfficer = letter.Signer.Kind == SignerKind::Dean || letter.Signer.Kind == SignerKind::Named;
  QString responsible = letter.Signer.AdministeredBy.trimmed();
  // The text "NULL" counts as no name, like an empty one.
  if (responsible.compare("NULL", Qt::CaseInsensitive) == 0) responsible.clear();
  QString suffix = responsible.isEmpty() ? "" : " v. r.";
  QString label = "Za správnost: ";
  // On a fee decision that an officer signs, copy 2 has no suffix behind the name and "Vyřizuje";
  // any other copy number but 0 has ", v. r." and the longer label. These replace the values set
  // above.
  if (block.FeeDecisionCopy != 0 && byOfficer) {
    suffix = block.FeeDecisionCopy == 2 ? "" : english ? ", m. p." : ", v. r.";
    label = block.FeeDecisionCopy == 2 ? "Vyřizuje: " : "Za správnost vyhotovení: ";
  }
  // Comes after the Czech labels and replaces either of them.
  if (english) label = block.FeeDecisionCopy != 0 ? "Responsible person: " : "Administered by: ";
  responsible = NameOfHandler(responsible);

  const Officer signatory = SignatoryOf(letter, block.PrintDate);
  const Officer representative =
      block.WithRepresentative && byOfficer && WorksOnApplications() ? RepresentativeOf(letter) : Officer();
  QStringList lines = { signatory.Name + suffix, SetFirstLetterCase(signatory.Function, !english) };
  if (!representative.Name.isEmpty()) {
    const QString behalf =
        english
            ? "on " +
                  DeclinePersonWord({ .Code = 61, .Gender = GetDeanGender(letter.Person["FAK"]), .English = true }) +
                  " behalf"
            : "v zastoupení";
    // The three empty lines leave room for the representative's own signature.
    lines += { "", "", "", behalf, representative.Name, representative.Function };
  }

  if (letter.Signer.Kind != SignerKind::Nobody || !responsible.isEmpty()) {
    // Counts what is printed below: four empty lines, the lines of the officers, and two for the
    // handler. That makes 8 lines for one officer with a handler, and 14 with a representative.
    const int height = int(4 + lines.size() + (responsible.isEmpty() ? 0 : 2)) * LineHeight();
    // The block has to end above the stamp: on a page 3000 high it moves to the next one when it
    // would pass 2895. A base from kNoBreak on forbids the break.
    if (block.AlignBase < kNoBreak && y + height > PrintPageHeight() * kAboveStamp) BreakLetterPage(y);
    y += 4 * LineHeight();
    const bool wide = std::max(signatory.Function.size(), representative.Function.size()) > kLongFunction;
    // The room was checked for the whole block, so no line may break the page by itself. One
    // function of more than 45 characters changes the alignment of all the lines, which keeps them
    // under each other.
    for (const QString& line : lines) PrintLetterLine(line, y, { .Code = kNoBreak + (wide ? 9 : 4) });
  }
  if (!responsible.isEmpty()) {
    y += LineHeight();
    PrintLetterLine(label + responsible, y, { .Code = kNoBreak });
  }
  PrintGeneratedStamp(letter.Stamp);
}

QString GenerationTime() { return Clock().toString("dd.MM.yyyy HH:mm:ss"); }

void PrintGeneratedStamp(const QString& time, const QString& label) {
  if (GetFacultyParams().pmTiskDatumGenerovani == "N") return;
  // The caller's font is put back at the end, because the stamp may be printed while the letter
  // goes on.
  const TextFont font = OutputCanvas().Font();
  SetPrintFont({ .Size = 6, .Name = "Arial" });
  const QString text = JoinFilled({ label, DefaultIfEmpty(time, GenerationTime()) }, " ");
  // Measured in the small font set above, so the stamp stands three of its own lines above the
  // bottom. This y is local, and the letter's stays where it was.
  int y = PrintPageHeight() - 3 * LineHeight();
  PrintTextFitted(text, y, { .X = GetAlignedX(text, kAtRight), .Pinned = true });
  OutputCanvas().SetFont(font);
}
