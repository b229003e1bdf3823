// The written multiple-choice test, by which one faculty admits. Its answer sheets and their keys are rows of NUCHTEST.
// The field of study says which kind of test an applicant takes, and which questions make up a subject.
#pragma once
class Dataset;

inline constexpr int kTestVariants = 5;
inline constexpr int kTestQuestions = 80;  // that a key can have
inline constexpr int kSheetAnswers = 105;  // that a sheet can hold

struct TestTaker {  // UDRUH, UOBOR and UFST of an application
  QString Kind = {}, Field = {}, Form = {};
};
TestTaker TestTakerOf(Dataset& application);
QChar SheetKindOf(const TestTaker& taker);  // UZJE: Y, P, B, A or X

struct QuestionRange {
  int First = 0, Last = 0;
  bool Has(int question) const { return question >= First && question <= Last; }
};
inline constexpr QuestionRange kPhysics{ 51, 60 }, kMathematics{ 61, 70 };  // the English test asks for one of them

struct WrittenTest {
  QString Name = {};       // in messages
  QString KeyMarker = {};  // the last four characters of its keys' numbers
  int KeyQuestions = 0;    // that its keys have
  int LastQuestion = 0;    // that a complete sheet answers
  std::vector<QuestionRange> Subjects = {};
  double WrongAnswer = 0;
  bool HasChoice = false;  // of physics or mathematics
};
WrittenTest WrittenTestOf(const TestTaker& taker);
std::vector<WrittenTest> WrittenTestsWithKeys();  // one for each marker, as their keys are looked for

QString AnswerColumn(int question);  // T01 to T105
// "2703XXXX": the year of the admission, "0", the variant and the marker. Sheets have the variant in the same place.
QString KeyNumber(const QString& year, QChar variant, const QString& marker);
int VariantOf(const QString& testNumber);  // 0 = it has none

struct AnswerSheet {
  QStringList Answers = {};  // of the questions in order; empty = not recorded, "0" = not answered
  QChar Choice = {};         // F physics, M mathematics
};
AnswerSheet AnswerSheetOf(Dataset& row);  // of NUCHTEST

using AnswerKey = std::array<int, kTestQuestions>;
AnswerKey AnswerKeyOf(Dataset& row, int questions);

// For each subject its points; none when nothing was recorded. An entry that is no number equals any other such entry.
std::vector<std::optional<double>> ScoreTest(const WrittenTest& test, const AnswerSheet& sheet, const AnswerKey& key);
bool IsComplete(const WrittenTest& test, const AnswerSheet& sheet);
