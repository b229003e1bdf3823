/*
 * Lines up an applicant's answers with the key and prints them, either as control sheets or within
 * the points protocol. TestOfApplication or TestOfKey comes first and builds a PrintedTest, for
 * which FillRows reads the sheet and the key and writes three parallel strings with three
 * characters for each question. PrintTestSheets cuts those strings by subject, while
 * PrintTestProtocol passes them on whole beside the points stored in the application. The layout
 * letter ties the steps together: it selects the key's marker, the subjects and the way wrong
 * answers are marked.
 */
#include "programs/applicant/tests/written_test_print.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/engine/letter_address.h"
#include "domain/letters/engine/letter_inputs.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/persons/person_facts.h"
#include "programs/applicant/tests/written_test.h"

namespace {

struct Sheet {
  QString Title = {};
  QuestionRange Questions = {};
};

// The sheets must stand in the order of their questions and there must be at least one, since
// Questions() takes the last sheet's end as the length of the test.
struct TestLayout {
  QString KeyMarker = {};
  std::vector<Sheet> Sheets = {};
  int Questions() const { return Sheets.back().Questions.Last; }
};

}  // namespace

// Returns references into one static map, and a letter without an entry gets the element of M.
// PrintTestSheets relies on this when it compares addresses.
static const TestLayout& LayoutOf(QChar letter) {
  static const std::map<QChar, TestLayout> layouts{
    { 'A',
      { "AAAA",
        { { "Biologie", { 1, 25 } },
          { "Chemie", { 26, 50 } },
          { "Fyzika", kPhysics },
          { "Matematika", kMathematics } } } },
    { 'B', { "9999", { { "Biologie", { 1, 15 } }, { "Chemie", { 16, 30 } }, { "Somatologie", { 31, 50 } } } } },
    { 'E',
      { "8888", { { "Ošetřovatelství a somatologie", { 1, 25 } }, { "Ošetřovatelství a somatologie", { 26, 50 } } } } },
    { 'P',
      { "PPPP",
        { { "Biologie člověka", { 1, 20 } },
          { "Biologie člověka", { 21, 40 } },
          { "Všeobecná vzdělanost", { 41, 60 } } } } },
    { 'M',
      { "XXXX",
        { { "Biologie", { 1, 20 } },
          { "Somatologie", { 21, 40 } },
          { "Chemie", { 41, 60 } },
          { "Fyzika", { 61, 80 } } } } },
  };
  const auto found = layouts.find(letter);
  return found == layouts.end() ? layouts.at('M') : found->second;
}

static QChar LayoutLetterOf(const TestTaker& taker) {
  switch (SheetKindOf(taker).unicode()) {
    case 'P':
      return 'P';
    case 'Y':
      return 'E';
    case 'A':
      return 'A';
    // Kinds B and X come here. The first letter of UDRUH is kept even if no layout has it;
    // LayoutOf then answers with the masters' one.
    default:
      return taker.Kind.isEmpty() ? QChar('M') : taker.Kind[0];
  }
}

// Without its key nothing can be compared, and the lines stay blank.
static void FillRows(PrintedTest& test) {
  const TestLayout& layout = LayoutOf(test.Layout);
  // Sheet and key come in one query. The key's number is built from the sheet's own year and
  // variant: "27031234" in the masters' layout looks for "2703XXXX".
  QueryRows rows = Rows("select * from NUCHTEST where CTESTU in (:TEST, :KEY)",
                        { { "TEST", test.Number },
                          { "KEY", KeyNumber(test.Number.left(2), test.Number.size() > 3 ? test.Number[3] : QChar('0'),
                                             layout.KeyMarker) } },
                        "Chyba při načítání odpovědí");
  const auto sheet = [&](bool ofKey) -> std::optional<AnswerSheet> {
    // When the test is itself a key, the first row serves as both key and sheet, so the key is
    // compared with itself.
    const bool isKey = test.Number.endsWith(layout.KeyMarker);
    for (Dataset& row : rows) {
      if (isKey || (row["CTESTU"].Text() == test.Number) != ofKey) return AnswerSheetOf(row);
    }
    return {};
  };
  const std::optional<AnswerSheet> key = sheet(true), given = sheet(false);
  if (given) test.Choice = given->Choice;
  // 250 blanks cover the longest layout, which needs 3 * 80 = 240 characters.
  if (!key || !given) test.Rows.Answers = QString(250, ' ');
  if (!key) test.Rows.Marks = test.Rows.Answers;
  for (int question = 1; question <= layout.Questions(); ++question) {
    // Each question adds exactly three characters to every string that is filled here;
    // PrintTestSheets cuts by that width, so a change of it must be made there too.
    test.Rows.Key += ' ' + QString::number(question).rightJustified(2);
    if (!key || !given) continue;
    const QChar answer = GetCharAt(given->Answers.value(question - 1), 1);
    const bool none = answer.isNull() || answer == '0';
    const bool right = !none && answer == GetCharAt(key->Answers.value(question - 1), 1);
    test.Rows.Answers += QString("  ") + (answer.isNull() ? QChar(' ') : answer);
    // A wrong answer shows as "-", but as "0" in layouts A and P, where it looks the same as one
    // not given.
    test.Rows.Marks += QString("  ") + (right ? '1' : none || IsOneOf(test.Layout, "AP") ? '0' : '-');
  }
}

std::optional<PrintedTest> TestOfApplication(Dataset& application) {
  PrintedTest test{ .Number = application["UREZTXT2"].Text().trimmed(),
                    .Online = application["UUREZ2"].Text() == "FO" ? " - online" : "",
                    .Layout = LayoutLetterOf(TestTakerOf(application)) };
  // Checked before FillRows, which would otherwise query with an empty number.
  if (test.Number.isEmpty()) return {};
  FillRows(test);
  return test;
}

PrintedTest TestOfKey(const QString& keyNumber) {
  PrintedTest test{ .Number = keyNumber };
  // M is not tried because it is the default of Layout. "2703PPPP" has PPPP from its fifth
  // character and gives P.
  for (const char letter : { 'A', 'B', 'E', 'P' }) {
    if (keyNumber.mid(4, 4) == LayoutOf(letter).KeyMarker) test.Layout = letter;
  }
  FillRows(test);
  return test;
}

void PrintTestSheets(const PrintedTest& test) {
  const TestLayout& layout = LayoutOf(test.Layout);
  const bool ofKey = test.Number.mid(4, 4) == layout.KeyMarker, together = test.Layout == 'E';
  std::vector<const Sheet*> sheets;
  for (const Sheet& sheet : layout.Sheets) {
    // An applicant's English test is printed without the subject that was not chosen, and without
    // both when no choice is recorded. A printed key keeps both.
    const bool left = test.Layout == 'A' && !ofKey &&
                      ((sheet.Questions.First == kPhysics.First && test.Choice != 'F') ||
                       (sheet.Questions.First == kMathematics.First && test.Choice != 'M'));
    if (!left) sheets.push_back(&sheet);
  }
  int y = 0;
  for (const Sheet* sheet : sheets) {
    // In layout E the two halves share a page: y is not reset, and the second block starts from
    // the value that the first call left in it.
    if (sheet != sheets.front() && !together) {
      NewLetterPage();
      y = 0;
    }
    const auto part = [&](const QString& row) {
      // For questions 26 to 50 this takes 75 characters from position 75.
      return row.mid(3 * (sheet->Questions.First - 1), 3 * (sheet->Questions.Last - sheet->Questions.First + 1));
    };
    // The note on an online test goes to the masters' layout alone, under whichever letter it was
    // reached. Last is true for every separate page, but in layout E just for the second half.
    PrintTestCheckBlock({ .TestNumber = test.Number,
                          .Online = &layout == &LayoutOf('M') ? test.Online : QString(),
                          .Heading = sheet->Title,
                          .Subject = { part(test.Rows.Key), part(test.Rows.Answers), part(test.Rows.Marks) },
                          .Last = !together || sheet == sheets.back() },
                        y);
  }
}

void PrintTestProtocol(Dataset& application, const PrintedTest& test, const ProtocolSignature& signature) {
  const auto shown = [&](const QString& column) { return application[column].DisplayText(); };
  const auto pointsOf = [&](int subject) {
    const QString points = shown(QString("UREZC%1").arg(subject));
    // For layouts M and P the rank in the subject goes before the points, which are padded to 10;
    // an empty rank leaves out its full stop too.
    if (!IsOneOf(test.Layout, "MP")) return points;
    const QString rank = shown(QString("UZK%1_PORADI").arg(subject));
    return (rank.isEmpty() ? rank : rank + ".") + PadLeft(points, 10);
  };
  std::array<QString, 4> points;
  for (int subject = 1; subject <= 4; ++subject) points[size_t(subject - 1)] = pointsOf(subject);
  // UREZC3 holds physics and UREZC4 mathematics, as in the subjects of the English test. With
  // choice F the third item is right already.
  if (test.Layout == 'A' && test.Choice == 'M') points[2] = points[3];  // its third item is the chosen subject
  const QString result = application["UVPR"].Text();
  PrintPointsProtocol({
      .Year = signature.Year,
      .Variant = test.Layout,
      .Choice = test.Choice,
      .Name = GetPersonNameWithTitles(application, "PROT").Name,
      .Field = GetCodeName("OBOR", application["UOBOR"].Text()),
      .Born = LetterPerson(application).Born(),
      .Street = application["UULICE"].Text(),
      .PostalCode = FormatPostalCode(application["UPSC"].Text(), application["USTAT"].Text()),
      .Town = application["UMESTO"].Text(),
      .TestDate = DateToText(application["UPDAT1"].AsDay()),
      .OralDate = DateToText(application["UPDAT2"].AsDay()),
      .Points = points,
      .Further = test.Layout == 'A' ? shown("UZK6") : DefaultIfEmpty(shown("UBODY2"), "0"),
      .Total = shown("UZK"),
      .SumOfRanks = shown("UZK_PORADI"),
      .Rank = shown("UPORADI"),
      .Result = result,
      .ResultName = GetCodeName("VPR", result),
      .TestNumber = test.Number,
      .Online = test.Online,
      .Test = test.Rows,
      .Signed = signature.Date,
      .Signatory = signature.Name,
      .Function = signature.Function,
  });
}
