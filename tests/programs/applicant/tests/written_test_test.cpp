/*
 * Checks how written entrance tests are scored, when an answer sheet counts as complete, and how
 * sheet kinds, variants and numbers are worked out. Sheet() turns a string into an answer sheet;
 * Score() marks it against a key whose right answer is 1 throughout and joins the points of the
 * subjects, with "-" for a subject that has none. The three constant applicants are shared by the
 * cases, because subjects, length and deductions depend on who sits the test.
 */
#include "programs/applicant/tests/written_test.h"

#include <doctest/doctest.h>

#include "programs/applicant/tests/application_numbers.h"
#include "test_house.h"

// Answers as one text, a character for each question; a blank was not recorded.
static AnswerSheet Sheet(const QString& answers, QChar choice = {}) {
  AnswerSheet sheet{ .Choice = choice };
  // A blank becomes an empty string here, so the question keeps its place and later answers do not
  // shift.
  for (const QChar answer : answers) sheet.Answers << QString(answer).trimmed();
  return sheet;
}

static QString Score(const TestTaker& taker, const QString& answers, QChar choice = {}) {
  AnswerKey key;
  key.fill(1);
  QStringList points;
  for (const auto& subject : ScoreTest(WrittenTestOf(taker), Sheet(answers, choice), key))
    points << (subject ? QString::number(*subject) : "-");
  return points.join(' ');
}

static const TestTaker kMaster{ "M", "VSEOB21", "D" }, kEnglish{ "M", "AVSEOB", "D" }, kNurse{ "B", "VSESES21", "D" };

TEST_CASE("written test: points by subject") {
  const QString mixed = QString(15, '1') + "2220 ";  // 15 right, 3 wrong, one not answered, one not recorded
  // 15 - 3 * 0.25 = 14.25, and the 0 costs nothing. Subjects with nothing recorded give no number,
  // which differs from 0 points.
  CHECK(Score(kMaster, mixed) == "14.25 - - -");
  // Here wrong answers deduct nothing.
  CHECK(Score(kNurse, mixed) == "15 -");
  CHECK(Score({ "B", "VSESES21", "E" }, mixed) == "15");
  CHECK(Score({ "B", "PORASIST", "E" }, mixed) == "15 15");
  CHECK(Score({ "B", "FYZIOTER", "E" }, QString(30, '1')) == "15 15");

  const QString english = QString(70, '1');
  // Questions 51 to 60 count with F, 61 to 70 with M; with no choice even the first 50 give
  // nothing.
  CHECK(Score(kEnglish, english, 'F') == "25 25 10 0");
  CHECK(Score(kEnglish, english, 'M') == "25 25 0 10");
  CHECK(Score(kEnglish, english) == "0 0 0 0");
  CHECK(Score(kMaster, "S") == "-0.25 - - -");

  AnswerKey withdrawn;
  withdrawn.fill(1);
  withdrawn[1] = 0;  // counts for nobody, whatever he answered
  // 1 for the first, nothing for the withdrawn second, -0.25 for the third.
  CHECK(ScoreTest(WrittenTestOf(kMaster), Sheet("112"), withdrawn)[0] == 0.75);
}

TEST_CASE("written test: a sheet is complete when its questions are answered, of the English one those chosen") {
  const auto complete = [](const TestTaker& taker, const QString& answers, QChar choice = {}) {
    return IsComplete(WrittenTestOf(taker), Sheet(answers, choice));
  };
  // A recorded 0 is enough for completeness.
  CHECK(complete(kMaster, QString(80, '0')));
  CHECK_FALSE(complete(kMaster, QString(79, '1')));
  CHECK(complete(kNurse, QString(60, '1')));
  CHECK_FALSE(complete(kNurse, QString(50, '1')));
  CHECK(complete({ "B", "VSESES21", "E" }, QString(50, '1')));
  const QString mathematics = QString(50, '1') + QString(10, ' ') + QString(10, '1');
  CHECK(complete(kEnglish, mathematics, 'M'));
  CHECK_FALSE(complete(kEnglish, mathematics, 'F'));
  // Index 64 is question 65, among those of M.
  CHECK_FALSE(complete(kEnglish, QString(mathematics).replace(64, 1, " "), 'M'));
}

TEST_CASE("written test: the kind of the sheet, its variant and the numbers of keys and applications") {
  const std::pair<TestTaker, char> kinds[] = { { kMaster, 'X' },
                                               { kEnglish, 'A' },
                                               { kNurse, 'P' },
                                               { { "B", "PORASIST", "E" }, 'Y' },
                                               { { "B", "FYZIOTER", "D" }, 'B' } };
  for (const auto& [taker, kind] : kinds) CHECK(SheetKindOf(taker) == QChar(kind));
  // Just the fourth character differs from the valid number below, or is absent.
  for (const char* number : { "26660001", "26600001", "266x0001", "266" }) CHECK(VariantOf(number) == 0);
  CHECK(VariantOf("26650001") == 5);
  CHECK(KeyNumber("2023", '3', "XXXX") == "2303XXXX");
  CHECK(CheckedApplicationNumber(12345) == "001234535");
}
