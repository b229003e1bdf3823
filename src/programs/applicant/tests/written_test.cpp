/*
 * Decides from an applicant's kind, field and form which written test applies, and marks a sheet
 * against its key. A TestTaker leads through WrittenTestOf to the question ranges, the marker of
 * the key and the rate for wrong answers. Sheets and keys come from the same T columns, sheets as
 * text and keys as numbers; both are indexed from zero while questions count from one. ScoreTest
 * gives its results in the order of Subjects, and callers match them to points columns by that
 * position.
 */
#include "programs/applicant/tests/written_test.h"

#include "platform/data/dataset.h"

static bool BeginsWithOneOf(const QString& field, std::initializer_list<const char*> starts) {
  return std::ranges::any_of(starts, [&](const char* start) { return field.startsWith(start); });
}
static bool IsBachelor(const TestTaker& taker) { return taker.Kind.startsWith('B'); }
static bool IsNursing(const TestTaker& taker) { return BeginsWithOneOf(taker.Field, { "VSESES", "PORAS" }); }
static bool IsEnglish(const TestTaker& taker) { return BeginsWithOneOf(taker.Field, { "AVSEOB", "AZUBNI" }); }
static bool IsFullTime(const TestTaker& taker) { return taker.Form.startsWith('D'); }

TestTaker TestTakerOf(Dataset& application) {
  return { application["UDRUH"].Text(), application["UOBOR"].Text(), application["UFST"].Text() };
}

QChar SheetKindOf(const TestTaker& taker) {
  // Nursing is asked about among bachelors alone, English among the others. Kind "B" with field
  // "PORAS" and form "D" gives P, with another form Y.
  if (IsBachelor(taker)) return !IsNursing(taker) ? 'B' : IsFullTime(taker) ? 'P' : 'Y';
  return IsEnglish(taker) ? 'A' : 'X';
}

static const WrittenTest kMasters{ .Name = "Mgr.",
                                   .KeyMarker = "XXXX",
                                   .KeyQuestions = 80,
                                   .LastQuestion = 80,
                                   .Subjects = { { 1, 20 }, { 21, 40 }, { 41, 60 }, { 61, 80 } },
                                   .WrongAnswer = -0.25 };
static const WrittenTest kCombinedNursing{
  .Name = "Bc.k.V", .KeyMarker = "8888", .KeyQuestions = 50, .LastQuestion = 50, .Subjects = { { 1, 50 } }
};
static const WrittenTest kEnglish{ .Name = "ang.",
                                   .KeyMarker = "AAAA",
                                   .KeyQuestions = 70,
                                   .LastQuestion = 70,
                                   .Subjects = { { 1, 25 }, { 26, 50 }, kPhysics, kMathematics },
                                   .HasChoice = true };
// The keys have 60 questions though a complete sheet here ends at 50: full-time nursing is marked
// by the same PPPP keys, up to 60.
static const WrittenTest kBachelors{
  .Name = "Bc.p.V", .KeyMarker = "PPPP", .KeyQuestions = 60, .LastQuestion = 50, .Subjects = { { 1, 15 }, { 16, 30 } }
};

WrittenTest WrittenTestOf(const TestTaker& taker) {
  if (!IsBachelor(taker)) return IsEnglish(taker) ? kEnglish : kMasters;
  if (taker.Field.startsWith("VSESES") && taker.Form == "E") return kCombinedNursing;
  // A copy, so that the changes for nursing leave the shared constant as it is.
  WrittenTest test = kBachelors;
  if (!IsNursing(taker)) return test;
  if (IsFullTime(taker)) {
    test.LastQuestion = 60;
    test.Subjects = { { 1, 40 }, { 41, 60 } };
  } else {
    test.Subjects = { { 1, 50 }, { 1, 25 } };
  }
  return test;
}

std::vector<WrittenTest> WrittenTestsWithKeys() { return { kMasters, kCombinedNursing, kEnglish, kBachelors }; }

QString AnswerColumn(int question) { return "T" + QString::number(question).rightJustified(2, '0'); }

QString KeyNumber(const QString& year, QChar variant, const QString& marker) {
  return year.right(2) + '0' + variant + marker;
}

int VariantOf(const QString& testNumber) {
  // digitValue gives -1 for a character that is no digit; the next line turns that into 0, and
  // likewise a digit above 5. "27031234" gives 3.
  const int variant = testNumber.size() > 3 ? testNumber[3].digitValue() : 0;
  return variant > kTestVariants ? 0 : std::max(variant, 0);
}

AnswerSheet AnswerSheetOf(Dataset& row) {
  AnswerSheet sheet{ .Choice = row["MATFYZ"].AsLetter() };
  for (int question = 1; question <= kTestQuestions; ++question) sheet.Answers << row[AnswerColumn(question)].Text();
  return sheet;
}

AnswerKey AnswerKeyOf(Dataset& row, int questions) {
  AnswerKey key;
  key.fill(9);
  // An empty or non-numeric column becomes 0, which ScoreTest takes for a withdrawn question. The
  // index is unchecked, so `questions` must not exceed kTestQuestions.
  for (int question = 1; question <= questions; ++question)
    key[size_t(question - 1)] = row[AnswerColumn(question)].Text().toInt();
  return key;
}

static bool Counts(const WrittenTest& test, const AnswerSheet& sheet, int question) {
  if (!test.HasChoice) return true;
  // Without F or M no question of such a test counts, not even 1 to 50.
  return sheet.Choice == 'F' ? !kMathematics.Has(question) : sheet.Choice == 'M' ? !kPhysics.Has(question) : false;
}

std::vector<std::optional<double>> ScoreTest(const WrittenTest& test, const AnswerSheet& sheet, const AnswerKey& key) {
  std::vector<std::optional<double>> subjects;
  for (const QuestionRange& subject : test.Subjects) {
    std::optional<double>& points = subjects.emplace_back();
    for (int question = subject.First; question <= subject.Last; ++question) {
      const QString answer = sheet.Answers.value(question - 1);
      if (answer.isEmpty()) continue;
      // Set before the checks below, so that a subject with nothing but "0" recorded has 0 points
      // instead of none.
      if (!points) points = 0;
      const int right = key[size_t(question - 1)];  // 0 = the question was withdrawn
      // In the masters' test 12 right answers, 4 wrong ones and 4 times "0" give 12 - 4 * 0.25 =
      // 11.
      if (answer == "0" || right == 0 || !Counts(test, sheet, question)) continue;
      *points += answer.toInt() == right ? 1 : test.WrongAnswer;
    }
  }
  return subjects;
}

bool IsComplete(const WrittenTest& test, const AnswerSheet& sheet) {
  for (int question = 1; question <= test.LastQuestion; ++question) {
    // Questions of the subject that was not chosen may stay empty. With choice F an empty 65 is
    // excused, an empty 55 is not; without a choice both ranges are excused.
    const bool other = test.HasChoice && ((kPhysics.Has(question) && sheet.Choice != 'F') ||
                                          (kMathematics.Has(question) && sheet.Choice != 'M'));
    if (sheet.Answers.value(question - 1).isEmpty() && !other) return false;
  }
  return true;
}
