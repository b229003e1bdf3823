/*
 * Prints the decision on a fee from the fee's row, the student's data and the price list.
 * GenerateROZP reads the fee and has DecisionWording collect the values for the text, which also
 * compares the fee with the price list where only half a year is charged. The paper is then drawn
 * from top to bottom with one position passed along by reference. The checks made here throw
 * before BeginLetter, so a fee that does not pass them leaves no half-drawn letter.
 */
#include "domain/letters/student/fee_decision.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/places.h"
#include "domain/fees/fee_context.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/print_graphics.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"

// Takes the address by value because it changes it. The postal code is formatted first, while the
// country is still there; the exchange then empties the country, so that AddressInOneLine does not
// print it and its name can follow at the end.
static QString AddressLine(PostalAddress address) {
  address.PostalCode = FormatPostalCode(address.PostalCode, address.Country);
  const QString country = GetForeignCountryNameEn(std::exchange(address.Country, {}));
  return JoinFilled({ AddressInOneLine(address), country }, " ");
}

// The year is the first one filled of ROKPOPCENY, ROK and the listed year; then comes
// FeesAcademicYear unless it is 0, and last the faculty's parameter. A fee with an empty
// ROKPOPCENY and ROK 2026 is thus priced by 2026, whatever listedYear says.
static PriceQuery PriceQueryOf(const LetterPerson& student, Dataset& fee, const QString& listedYear) {
  const QString faculty = DefaultIfEmpty(fee["FAKULTA"].Text(), student["FAK"]);
  QString year = DefaultIfEmpty(fee["ROKPOPCENY"].Text(), DefaultIfEmpty(fee["ROK"].Text(), listedYear));
  if (year.isEmpty())
    year = QString::number(FeesAcademicYear != 0 ? FeesAcademicYear : GetFacultyParams(faculty).pmAktSkr);
  return { .Faculty = faculty,
           .Year = year,
           .FeeType = fee["TYP"].Text(),
           .Kind = student["DRUH"],
           .Form = student["FST"],
           .Programme = student["STUPR"],
           .Field = student["OBOR"],
           .Institute = student["USTAV"],
           .Language = student["VYJAZYK"],
           .Cid = student["CZV"],
           .Currency = DefaultIfEmpty(fee["MENA"].Text(), "CZK") };
}

// Tries the year of admission first and the fee's year second, and stops at a price that equals
// the fee in both amount and currency. Without such a match the last price found stays. With
// 100000 for the first year and 120000 for the second, a fee of 100000 gives 100000, while one of
// 110000 gives 120000.
std::optional<FeePrice> FindPublishedPrice(const LetterPerson& student, Dataset& fee) {
  const TStudP study = LoadFeeStudyData(student["IDENT"].toInt());
  const QString ofFee = DefaultIfEmpty(fee["ROKPOPCENY"].Text(), fee["ROK"].Text());
  std::optional<FeePrice> published;
  for (const QString& year : { student["ROKP"], ofFee }) {
    // This PriceQueryOf takes the loaded study data and a given year; it is not the function
    // above, which picks the year itself.
    const std::optional<FeePrice> price = ZjistiPoplatek(PriceQueryOf(study, year, fee["TYP"].Text()), false);
    if (!price) continue;
    published = price;
    if (price->Amount == fee["ACASTKA"].AsMoney() && price->Currency == fee["MENA"].Text()) break;
  }
  return published;
}

static QVariantMap GetFeeBankAccount(const PriceQuery& price) {
  const FeeAccount found = FindFeeAccount(price);
  return { { "account", found.Account == "???" ? QString() : found.Account },
           { "iban", found.Iban },
           { "swift", found.Swift } };
}

// The year runs from the earliest beginning to the latest end of its AKADSEM rows. As the query
// has no grouping, it returns one row even when nothing matches, with nulls in it. The rows are
// those of the installation, not of the student's faculty.
static QVariantMap AcademicYear(const QString& year) {
  QueryRows terms =
      Rows(R"(select min(OD) BEGINS, max("DO") ENDS from HAR where ENUM = 'AKADSEM' and SKR = :YEAR and FAK = :SCHOOL)",
           { { "YEAR", year }, { "SCHOOL", InstallationCode } });
  return { { "feeYear", year.isEmpty() ? QString() : FormatAcademicYear(year, 4) },
           { "yearBegins", DateToText(terms["BEGINS"].AsDay()) },
           { "yearEnds", DateToText(terms["ENDS"].AsDay()) } };
}

// Collects all values of the text except the day of the decision, which the caller adds. Throws
// when a half-year fee cannot be checked or is too high.
static LetterWording DecisionWording(const LetterInputs& letter, const FeeDecision& decision, Dataset& fee) {
  const LetterPerson& student = letter.Person;
  const PriceQuery price = PriceQueryOf(student, fee, decision.FeeYear);
  // The price list of that year may hold for the later ones, too.
  const bool halfYear = student["DRUH"] == "D" && student["BEH"] == "2" &&
                        student["ROKP"] == DefaultIfEmpty(fee["ROK"].Text(), price.Year);
  // One that somebody has lowered at the fee keeps the published price beside it, unless he has put a wrong one right.
  const Money assessed = fee["ACASTKA"].AsMoney();
  const std::optional<FeePrice> published = FindPublishedPrice(student, fee);
  const bool isPublished = published && published->Amount == assessed;
  // With 90000 assessed, 120000 in CASTKA and 120000 published, the yearly fee is 120000. If the
  // published price is 90000 too, it is 90000, and the higher CASTKA is ignored.
  Money yearlyFee = isPublished ? assessed : std::max(assessed, fee["CASTKA"].AsMoney());
  // For half a year the yearly fee comes from the price list, and the assessed amount is checked
  // against half of it. With 120000 in the list, 50000 passes and 70000 is refused.
  if (halfYear) {
    const std::optional<PriceListEntry> entry = FindCommonPriceListEntry(price);
    // An entry without a price is treated like a missing entry, since there is nothing to halve.
    if (!entry || !entry->Price) throw Error("V ceníku není uvedena roční výše poplatku.");
    yearlyFee = *entry->Price;
    if (fee["ACASTKA"].AsMoney() > yearlyFee / 2 + 1'00)  // as a list is charged by the price list
      throw Error("Za první rok studia zahájeného v polovině akademického roku se vyměřuje polovina z " +
                  MoneyText(yearlyFee) + ", poplatek je však " + MoneyText(fee["ACASTKA"].AsMoney()) +
                  ". Opravte jeho výši v detailu.");
  }
  const PostalAddress mailing = AddressOf(student, "P");
  LetterWording text = WordingFor(letter, "fee_decision");
  text.Add(GetFeeBankAccount(price));
  // This is the fee's own year and not price.Year, which may be that of an older price list.
  text.Add(AcademicYear(fee["ROK"].Text()));
  // The mailing address stays empty when it has no town. Of the enrolment date only the part
  // before the first space is used, which cuts off a time: "01.09.2026 00:00:00" becomes
  // "01.09.2026".
  text.Add({ { "number", student["IDENT"] },
             { "address", AddressLine(AddressOf(student)) },
             { "mailingAddress", mailing.Town.isEmpty() ? QString() : AddressLine(mailing) },
             { "study", StudyDescriptionOf(letter) },
             { "enrolled", student["DSTUPR"].section(' ', 0, 0) },
             { "deanWoman", GetDeanGender(student["FAK"]) == '2' },
             { "amount", MoneyText(fee["ACASTKA"].AsMoney()) },
             { "currency", price.Currency },
             { "yearlyFee", MoneyText(yearlyFee) },
             { "halfYear", halfYear },
             { "variableSymbol", fee["VARS"].Text() },
             { "specificSymbol", fee["SPECSYMB"].Text() },
             { "place", letter.English ? decision.PlaceEn : decision.Place },
             { "reference", fee["CISJED"].Text() } });
  return text;
}

void GenerateROZP(const LetterInputs& given, const FeeDecision& decision) {
  // A copy, because the code and the logo are set below and the caller's inputs are constant.
  LetterInputs letter = given;
  if (!IsOneOf(letter.Person["POHL"], "12")) throw Error("Student nemá vyplněno pohlaví.");
  // The study is in the condition as well, so a fee of somebody else is reported as not found.
  QueryRows fee = Rows("select * from POPLATKY where ID = :FEE and PIDENT = :STUDY",
                       { { "FEE", decision.Fee }, { "STUDY", letter.Person["IDENT"] } });
  if (fee.Empty()) throw Error("Poplatek " + decision.Fee + " nebyl u studia nalezen.");
  // A fee without a day of decision takes today. The same text goes into the wording, the choice
  // of the logo and the signature, so the three agree.
  const QString decided = DateToText(fee["ROZHODNUTI"].IsNull() ? Clock().date() : fee["ROZHODNUTI"].AsDay());
  LetterWording text = DecisionWording(letter, decision, fee);
  text.Add({ { "decided", decided } });
  letter.Code = "ROZP";
  letter.Logo =
      LoadReportPicture({ .Faculty = letter.Person["FAK"], .Type = "L", .Date = decided, .English = letter.English });

  BeginLetter({ .FooterInEnglish = letter.English });
  int y = LineHeight();
  // Only the first of two copies bears this line.
  if (decision.TwoCopies && decision.CopyNo != 2) PrintLetterLine(text("counterpart"), y, { .Code = kCentred });
  PrintLetterHead(letter, y);
  PrintLineRepeated(1, y);
  SetLetterFont({ .Italic = true });
  PrintLetterLine(text("translation"), y, { .Code = kCentred });
  SetLetterFont({});
  PrintLineRepeated(letter.English ? 1 : 0, y);
  // The number stands in the middle, or as near to it as the date allows.
  const int dateX = GetAlignedX(text("date"), kAtRight);
  // If the centred number would start at 900 and is 600 wide, and the date starts at 1500 with a
  // line height of 50, the limit is 1500 - 50 - 600 = 850, so it moves left to 850.
  const int referenceX = std::min(GetAlignedX(text("reference"), kCentred),
                                  dateX - LineHeight() - OutputCanvas().TextWidth(text("reference")));
  // The number is printed with a copy of the position, so that the date lands on the same line;
  // the date then moves y on.
  int sameLine = y;
  PrintTextFitted(text("reference"), sameLine, { .X = referenceX });
  PrintLetterLine(text("date"), y, { .Code = kAtRight });
  PrintLineRepeated(1, y);
  PrintTitle(text("title"), y, { .Code = kCentred });
  PrintWrappedText(text("introduction"), y);
  PrintLineRepeated(1, y);
  PrintLetterLine(text("common.asFollows"), y, { .Code = kCentred });
  SetLetterFont({ .Bold = true });
  PrintLineRepeated(1, y);
  for (const QString& paragraph : text.Paragraphs("operativePart")) PrintFormattedParagraph(paragraph, y);
  PrintLineRepeated(2, y);
  PrintTitle(text("justificationTitle"), y, { .Code = kCentred });
  for (const QString& paragraph : text.Paragraphs("justification"))
    PrintFormattedParagraph(paragraph, y, { .Indent = true });
  PrintLineRepeated(2, y);
  PrintTitle(text("common.advice"), y, { .Code = kCentred });
  QStringList advice = text.Paragraphs("advice");
  // The last paragraph is split off and goes to PrintClosing together with the signature. Of three
  // paragraphs the loop below prints two. The test for an empty list is needed because takeLast
  // must not be called on one.
  const QStringList last = advice.isEmpty() ? advice : QStringList(advice.takeLast());
  for (const QString& paragraph : advice) PrintFormattedParagraph(paragraph, y, { .Indent = true });
  PrintClosing(letter, y,
               { .Paragraphs = last,
                 .Style = { .Indent = true },
                 .LinesBelow = 4,
                 .Signature = { .PrintDate = decided, .FeeDecisionCopy = decision.CopyNo } });
}

// The faculty and the year are copied from the person's study. The row has no ROZHODNUTI, so the
// sample bears today's date, and as copy 1 of two it shows the counterpart line.
static const LetterSample sample(
    "ROZP", { .Rows = R"(
    insert into POPLATKY (ID, PIDENT, TYP, STAV, ACASTKA, CASTKA, MENA, VARS, SPECSYMB, FAKULTA, ROK, CISJED)
    select 9000001, SIDENT, 'SDE', 'S', 120000, 120000, 'CZK', '9010031', '26001', SFAK, SSKR, 'UZ/PřF/104217/2026-3'
      from STUDIUM where SIDENT = :ID)" },
    [](const LetterInputs& letter) {
      GenerateROZP(letter, { .Fee = "9000001", .Place = "Ve Zkušebově", .PlaceEn = "Zkušebov", .TwoCopies = true });
    });
