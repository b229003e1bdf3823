/*
 * Prints the protocol of an entrance examination and the sheet on which a test is checked, and
 * registers samples of both. The variant letter steers the protocol: ItemLines turns the points
 * into table rows, AnswerLines cuts the test rows into subjects, and PrintPointsProtocol sets both
 * between the personal data and the dean's decision. Both tables rely on a fixed-width font, since
 * their columns are made by padding with blanks. PrintTestCheckBlock is called once per subject,
 * and its caller carries the height from block to block.
 */
#include "domain/letters/admission/points_protocol.h"

#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/letters/admission/admission_letter_frame.h"
#include "domain/letters/engine/letter_address.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/rules/admission_result_codes.h"
#include "platform/one_of.h"

// Explains the dash in the marks row. The protocol leaves it out for variants A and P, the check
// sheet for certain test numbers.
static const QString kMinusNote = "Pozn.: Pomlčka na místě bodů znamená -0,25 bodu za špatnou odpověď.";

static void SetFixedFont(int size = 11, bool underline = false) {
  SetPrintFont({ .Size = size, .Bold = true, .Underline = underline, .Name = "Courier New" });
}

// Each item is 22 + 2 + 46 = 70 characters wide, as wide as the total row with its 57 + 13. The
// maximum must therefore have two digits; a third would push the points out of their column.
static QStringList ItemLines(const PointsProtocol& protocol) {
  const auto item = [](const QString& name, int maximum, const QString& points) {
    return PadRight(name, 22) + QString::number(maximum) + PadLeft(points, 46);
  };
  const auto& points = protocol.Points;
  switch (protocol.Variant.unicode()) {
    case 'A':
      // An unknown choice still gets its row, with question marks and no points, so the table
      // keeps its shape.
      return { item("Biologie", 25, points[0]), item("Chemie", 25, points[1]),
               protocol.Choice == 'M'   ? item("Matematika", 10, points[2])
               : protocol.Choice == 'F' ? item("Fyzika", 10, points[2])
                                        : item("??????", 10, {}),
               item("Ústní zkouška", 40, protocol.Further), "" };
    case 'B':
      return { item("Biologie", 15, points[0]), item("Chemie", 15, points[1]), item("Somatologie", 20, points[2]),
               item("Bonifikace", 50, protocol.Result == "71" && protocol.Further == "0" ? "" : protocol.Further) };
    case 'E':
      return { item("Ošetř. a somatol.", 50, points[0]), "" };
    case 'P':
      return { item("Biologie", 40, points[0]), item("Všeobecná vzdělanost", 20, points[1]), "" };
    default:
      return { item("Biologie", 20, points[0]), item("Somatologie", 20, points[1]), item("Chemie", 20, points[2]),
               item("Fyzika", 20, points[3]), "" };
  }
}

// Gives three lines for each subject: the key beside the name, then the answers and the marks
// under it. The bounds are character positions counted from 1, both included, and a question takes
// three characters, so 75 characters hold 25 questions.
static QStringList AnswerLines(const PointsProtocol& protocol) {
  QStringList lines;
  // A name may fill its column completely, as "Somatologie" does with 11 characters, because the
  // rows themselves start with blanks.
  const int width = protocol.Variant == 'P' ? 17 : protocol.Variant == 'E' ? 12 : 11;
  const auto subject = [&](const QString& name, int first, int last) {
    const auto part = [&](const QString& row) { return row.mid(first - 1, last - first + 1); };
    lines << PadRight(name, width) + part(protocol.Test.Key) << QString(width, ' ') + part(protocol.Test.Answers)
          << QString(width, ' ') + part(protocol.Test.Marks);
  };
  const auto subjects = [&](std::initializer_list<std::pair<const char*, int>> ends) {
    int first = 1;
    // The call gets the old start while first moves on: for variant A, Biologie takes 1 to 75 and
    // Chemie 76 to 150. Each entry therefore needs only its end, and the entries must stand in
    // ascending order.
    for (const auto& [name, last] : ends) subject(name, std::exchange(first, last + 1), last);
  };
  switch (protocol.Variant.unicode()) {
    case 'A':
      subjects({ { "Biologie", 75 }, { "Chemie", 150 } });
      // The rows have room for both optional subjects, physics before mathematics, and only the
      // chosen one is printed.
      if (protocol.Choice == 'F') subject("Fyzika", 151, 180);
      if (protocol.Choice == 'M') subject("Matematika", 181, 210);
      // The range 1 to 0 has length zero, so the label appears with nothing beside it.
      if (!IsOneOf(protocol.Choice, "FM")) subject("??????", 1, 0);
      break;
    case 'B':
      subjects({ { "Biologie", 45 }, { "Chemie", 90 }, { "Somatologie", 150 } });
      break;
    case 'E':
      // One test of 50 questions, split into lines of 20, 20 and 10 to fit the page.
      subjects({ { "Test", 60 }, { "", 120 }, { "", 150 } });
      break;
    case 'P':
      subjects({ { "Biologie člověka", 60 }, { "Biologie člověka", 120 }, { "Všeob. vzdělanost", 180 } });
      break;
    default:
      subjects({ { "Biologie", 60 }, { "Somatologie", 120 }, { "Chemie", 180 }, { "Fyzika", 240 } });
  }
  return lines;
}

void PrintPointsProtocol(const PointsProtocol& protocol) {
  constexpr int kValue = 3, kNear = 5, kSigned = 11;
  const bool ranked = IsOneOf(protocol.Variant, "MP");
  BeginLetter({ .BodyLimit = 0.97 });
  SetPrintLeftMargin(250);
  int y = 0;
  // After an empty line, which is lower than a line of text so that four subjects stay on the page.
  const auto spaced = [&](const QString& text, int code = kAtMargin) {
    y += LineHeight() * 3 / 4;
    PrintLetterLine(text, y, { .Code = code });
  };
  // Prints label and value on one line. With kNear at 3000 and the column of code at 4000, a short
  // value starts at 4000; one that must start at 3500 to end at the margin starts there; a longer
  // one starts at 3000 and is fitted into the rest. std::clamp needs kNear to lie no further right
  // than code. The font is set before measuring, and the old one is put back.
  const auto labelled = [&](const QString& label, const QString& value, int code, const LetterFont& font = {}) {
    const TextFont own = OutputCanvas().Font();
    PrintLineBeside(label, y);
    if (font.Bold) SetLetterFont(font);
    const int x = std::clamp(GetAlignedX(value, kAtRight), GetAlignedX({}, kNear), GetAlignedX({}, code));
    PrintTextFitted(value, y, { x, PrintPageWidth() - PrintLeftMargin() - x });
    OutputCanvas().SetFont(own);
  };

  SetLetterFont({ .Size = 14, .Bold = true, .Underline = true });
  spaced("Protokol o přijímací zkoušce v akademickém roce " + protocol.Year, kCentred);
  SetLetterFont({ .Size = 12 });
  // Measured once at size 12 and used to the end, so the gaps stay equal whatever font is set
  // later.
  const int gap = LineHeight() * 3 / 4;
  y += gap;
  labelled("Příjmení a jméno:", protocol.Name, kValue, { .Bold = true });
  y += gap;
  labelled("Obor VŠ:", protocol.Field, kValue);
  y += gap;
  labelled("Adresa:", protocol.Street, kValue);
  labelled({}, JoinFilled({ protocol.PostalCode, protocol.Town }, "  "), kValue);
  y += gap;
  labelled("Datum narození: ", protocol.Born, kValue);
  SetLetterFont({ .Size = 13, .Bold = true, .Underline = true });
  spaced("Výsledky přijímacího řízení");
  SetLetterFont({ .Size = 12 });
  y += gap;
  labelled("Datum testu:", protocol.TestDate, kNear);
  if (protocol.Variant != 'P')
    labelled("Datum ústní zkoušky:", protocol.Variant == 'A' ? protocol.TestDate : protocol.OralDate, kNear);

  SetFixedFont(11, true);
  spaced(QString("Položka        Max. body                          ") + (ranked ? "Zk. pořadí" : "          ") +
         "      Body");
  SetFixedFont();
  for (const QString& line : ItemLines(protocol)) PrintLetterLine(line, y);
  SetFixedFont(11, true);
  // The blanks at the end fill the row to 70 characters, so its underline closes the table over
  // the full width.
  if (ranked)
    PrintLetterLine(PadRight("Součet ZK pořadí", 46) + PadLeft(protocol.SumOfRanks, 13) + QString(11, ' '), y);
  y += 10;
  SetFixedFont();
  PrintLetterLine(PadRight("Celkem bodů", 57) + PadLeft(protocol.Total, 13), y);
  y += gap;
  labelled("Pořadí:", protocol.Rank, kValue);
  labelled("Výsledek přijímacího řízení:", protocol.Result, kValue);
  SetLetterFont({ .Size = 12, .Bold = true });
  y += gap;
  PrintCentredFitted("***   " + protocol.ResultName + "   ***", y);

  SetLetterFont({ .Bold = true, .Underline = true });
  spaced("Test (číslo " + protocol.TestNumber + ")" + protocol.Online);
  // Variant A has the longest lines, 11 + 75 = 86 characters against at most 17 + 60 = 77 in the
  // others, so it gets the smaller size.
  SetFixedFont(protocol.Variant == 'A' ? 10 : 11);
  y += gap;
  for (const QString& line : AnswerLines(protocol)) PrintLetterLine(line, y);
  // Variants A and P print an empty line here, which keeps the spacing below the same.
  spaced(IsOneOf(protocol.Variant, "AP") ? QString() : kMinusNote);

  SetLetterFont({ .Size = 12, .Bold = true });
  y += gap;
  spaced("Rozhodnutí děkana fakulty:");
  SetLetterFont({ .Bold = true, .Underline = true });
  spaced(IsRefusingResult(protocol.Result) ? "NEPŘIJAT" : "PŘIJAT", kNear);
  SetLetterFont({});
  y += 3 * gap;
  // Leaves y where it is, so the signatory stands on the same line as the date and the function
  // one line below.
  PrintLineBeside("Datum podpisu: " + protocol.Signed, y);
  for (const QString& line : { protocol.Signatory, protocol.Function })
    PrintLetterLine(line, y, { .Code = kNoBreak + kSigned });
  SetLetterFont({ .Size = 9 });
  spaced("Vysvětlivky:", kNoBreak);
  PrintLetterLine("            Max. body - maximální počet dosažitelných bodů", y, { .Code = kNoBreak });
  PrintLetterLine("            Body - body získané studentem za danou položku", y, { .Code = kNoBreak });
}

// A height of 0 asks for a new page with heading and test number; any other value continues below
// the previous block. The caller starts with 0 and passes the same variable on.
void PrintTestCheckBlock(const TestCheckBlock& block, int& y) {
  const bool newPage = y == 0;
  if (newPage) BeginLetter();
  SetLetterFont({ .Size = 12, .Bold = true });
  const int line = LineHeight();
  // The assignment yields y itself, so the call starts at the first line and can still move y on.
  if (newPage) PrintLetterLine(block.Heading, y = line);
  y += line;
  SetLetterFont({ .Bold = true, .Underline = true });
  if (newPage) PrintLetterLine("Test číslo: " + block.TestNumber + block.Online, y);
  SetFixedFont();
  y += LineHeight();
  for (const QString& row : { block.Subject.Key, block.Subject.Answers, block.Subject.Marks }) PrintLetterLine(row, y);
  y += 3 * line;
  if (block.Last) {
    // The characters 5 to 8 decide on the note: "27312345" gives 2345, which is in the range, so
    // there is none; "27319999" gives 9999 and the note is printed.
    const QString serial = block.TestNumber.mid(4, 4);
    if (!IsIntegerTextInRange(serial, 2000, 8999) && serial != "AAAA" && serial != "PPPP")
      PrintLetterLine(kMinusNote, y);
    PrintLineRepeated(1, y);
    SetLetterFont({ .Size = 12 });
    PrintLetterLine("Zkontroloval . . . . . . . . . . . . . . . . . .   dne . . . . . . . . . . . . . . . . . .", y);
  }
  SetLetterFont({ .Size = 12 });
}

// Repeats a pattern of five questions, so the number should be a multiple of 5. 80 questions give
// 16 repeats or 240 characters, exactly where the last of four subjects ends. In the pattern a
// right answer is marked 1, the wrong 3 a dash and the answer 0 a 0.
static TestRows SampleRows(int questions) {
  return { QString("  1  4  2  5  3").repeated(questions / 5), QString("  1  4  3  0  3").repeated(questions / 5),
           QString("  1  1  -  0  1").repeated(questions / 5) };
}
static LetterSample::Draw ProtocolSample(QChar variant) {
  // The variant is captured by value, because the lambda is used after this function has returned.
  // The values below go by position and must follow the order of the fields in PointsProtocol.
  return [variant](const LetterInputs& letter) {
    const LetterPerson& person = letter.Person;
    PrintPointsProtocol({ "2027/2028",
                          variant,
                          'F',
                          person["PRIJMENI"] + " " + person["JMENO"],
                          "Všeobecné lékařství",
                          "14.03.2008",
                          person["ULICE"],
                          FormatPostalCode(person["PSC"], person["STAT"]),
                          person["MESTO"],
                          "14.06.2027",
                          "15.06.2027",
                          { "11", "11", "9,5", "11" },
                          "30",
                          "61,5",
                          "184",
                          "47",
                          "10",
                          "Přijat na základě přijímací zkoušky",
                          "27312345",
                          {},
                          SampleRows(80),
                          "21.06.2027",
                          "prof. RNDr. Petr Děkan",
                          "děkan" });
  };
}
// Must stand above the samples, since statics in one source file are initialised from top to
// bottom and their constructors read it.
static const LetterSample::Setup onFinePage = { .Program = 'U', .On = LetterSample::Surface::FinePdf };
static const LetterSample medicine("TEST-A", onFinePage, ProtocolSample('A'));
static const LetterSample fourSubjects("TEST-M", onFinePage, ProtocolSample('M'));
static const LetterSample twoSubjects("TEST-P", onFinePage, ProtocolSample('P'));
static const LetterSample checkSheet("TEST-check", onFinePage, [](const LetterInputs&) {
  int y = 0;
  // The first round finds y at 0 and opens the page; the second adds its block below and, being
  // the last, the line for the checker's signature.
  for (const bool last : { false, true })
    PrintTestCheckBlock({ "27319999", {}, "Biologie a chemie", SampleRows(20), last }, y);
});
