/*
 * Works out how applicants answered each question of the entrance tests and prints the shares by
 * subject. Analysis first loads the keys of the test variants, then translates each sheet's
 * answers into the numbering of the base variant and counts them there, so that all variants add
 * up. HalvesOf splits the sheets by the points needed for admission, which shows how much better
 * the upper half did. PrintDistractors runs this for each test group and gives every subject its
 * own page.
 */
#include "programs/applicant/statistics/distractor_analysis.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/letters/engine/letter_output.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Answers 1 to 5 are those of the base variant; the sixth place counts sheets with no answer to
// the question.
static constexpr int kAnswers = 6, kNoAnswer = 6;

// First and Last are both inclusive. The limits 50, 51, 60 and 61 of group 'A' are repeated in
// Count and Sheets, and the arrays of 81 places allow questions up to 80, so a change here must be
// carried there.
const std::vector<TestGroup>& TestGroups() {
  static const std::vector<TestGroup> groups{
    { 'A',
      "Anglické obory AVSEOB% a AZUBNI%",
      "AVSEOB,AZUBNI",
      { { "Biologie", 1, 25 }, { "Chemie", 26, 50 }, { "Fyzika", 51, 60 }, { "Matematika", 61, 70 } } },
    { 'X',
      "MAGISTERSKÉ studium Všeobecné lékařství a Zubní lékařství",
      "VSEOB,ZUBNI",
      { { "Biologie", 1, 20 }, { "Somatologie", 21, 40 }, { "Chemie", 41, 60 }, { "Fyzika", 61, 80 } } },
    { 'P',
      "BAKALÁŘSKÉ studium Všeobecná sestra a Porodní asistentka",
      "VSESES,PORAS",
      { { "Biologie", 1, 40 }, { "Všeobecná vzdělanost", 41, 60 } } },
  };
  return groups;
}

// "VSESES,PORAS" gives "(UOBOR like 'VSESES%' or UOBOR like 'PORAS%')" for the column UOBOR. The
// outer brackets are needed because callers join it with "and".
static QString FieldCondition(const TestGroup& group, const QString& column) {
  QStringList conditions;
  for (const QString& begin : QString(group.Fields).split(',')) conditions << column + " like '" + begin + "%'";
  return "(" + conditions.join(" or ") + ")";
}

// The number of a sheet begins with the year of the admission.
static QString OfThisYear(const QString& sheet) {
  // For 2024 the condition is like '24%'.
  return sheet + " like '" + QString::number(GetFacultyParams().uchSkR).right(2) + "%'";
}

static QString SatTheTest() {  // last year's applicants may still be stored
  return " and UVPR not in ('71', '79', '90', '91') and " + OfThisYear("UREZTXT2");
}

// ---- the better and the worse applicants

namespace {
struct Halves {
  double Threshold = -1;  // points for admission
  int Upper = 0, Lower = 0;
};
}  // namespace

static Halves HalvesOf(const TestGroup& group) {
  QueryRows thresholds = Rows(
      "select distinct nvl(MINPRIJAT, -1) MINPRIJAT from FDOPARAM"
      " where FAKULTA = :FAK and UPLATI = 'T' and " +
          FieldCondition(group, "OBOR"),
      { { "FAK", CurrentFaculty } });
  if (thresholds.Count() > 1) ShowMsg("POZOR! Rozdílná hodnota minprijat pro vyhodnocované obory.");
  // The halves need one positive threshold common to all the fields. Otherwise Threshold stays -1,
  // nothing is counted by halves, and Shares gives -1 for their values. A missing MINPRIJAT is
  // read as -1 and so also counts as a differing value.
  if (thresholds.Count() != 1 || thresholds["MINPRIJAT"].AsNumber() <= 0) return {};
  Halves halves{ .Threshold = thresholds["MINPRIJAT"].AsNumber() };
  // Counts distinct sheet numbers, so several applications with the same sheet and points add only
  // one.
  QueryRows counts = Rows(R"(
    select count(distinct case when UZK >= :POINTS then UREZTXT2 end) LEPSI,
           count(distinct case when UZK < :POINTS then UREZTXT2 end) HORSI
      from NUCHA
     where UFAK = :FAK and )" +
                              FieldCondition(group, "UOBOR") + SatTheTest(),
                          { { "POINTS", halves.Threshold }, { "FAK", CurrentFaculty } });
  halves.Upper = counts["LEPSI"].AsInt();
  halves.Lower = counts["HORSI"].AsInt();
  return halves;
}

// ---- the answers

static QString Answer(Dataset& sheet, int question) {
  return sheet["T" + QString::number(question).rightJustified(2, '0')].Text().trimmed();
}

namespace {

struct VariantKey {                      // by question of the variant, from 1
  // A 3 for question 7 means that it is the third question of the same subject in the base
  // variant.
  std::array<int, 81> Position = {};     // within its subject in the base variant; 0 = not known
  std::array<QString, 81> Answers = {};  // the number of each answer there
};

class Analysis {
 public:
  explicit Analysis(const TestGroup& group) : group_(group), halves_(HalvesOf(group)) {}
  void Read();
  std::vector<QuestionShares> Shares() const;

 private:
  struct Question {
    std::array<int, kAnswers> Chosen = {};
    int RightOfUpper = 0, RightOfLower = 0;
  };
  void ReadKeys();
  bool KeyIsWhole(QChar variant, const QString& sheet);
  void Count(Dataset& sheet);
  void CountAnswer(const TestSubject& subject, int question, const VariantKey& key, Dataset& sheet);
  QString SheetsOfYear() const;
  int Sheets(int question) const;  // that the question was put to

  const TestGroup& group_;
  const Halves halves_;
  std::map<QChar, VariantKey> keys_;
  std::map<QChar, bool> wholeKeys_;
  std::array<Question, 81> questions_ = {};
  int sheets_ = 0, ofMathematics_ = 0, ofPhysics_ = 0;
};

// After the year comes "0" in a key, then the variant; a key ends in "k" (questions) or "m" (answers).
QString Analysis::SheetsOfYear() const {
  // The first four characters are two digits of the year, "0" in a key, and the variant from 1 to
  // 4.
  return " where " + OfThisYear("CTESTU") + " and UZJE = '" + group_.Letter +
         "' and substr(CTESTU, 4, 1) between '1' and '4'";
}

void Analysis::ReadKeys() {
  for (Dataset& row : Rows("select * from NUCHTEST" + SheetsOfYear() + " and substr(CTESTU, 3, 1) = '0'")) {
    const QString number = row["CTESTU"].Text();
    // Index 3 here is the character that SQL calls the fourth, the variant.
    VariantKey& key = keys_[number[3]];
    for (int question = 1; question <= group_.LastQuestion(); ++question) {
      // Text that is not a number becomes 0, which KeyIsWhole takes as a missing position.
      if (number.mid(8) == "k") key.Position[size_t(question)] = Answer(row, question).toInt();
      if (number.mid(8) == "m") key.Answers[size_t(question)] = Answer(row, question);
    }
  }
}

// Asked once for a variant: without a key its sheets are left out whole, so that the shares stay right.
bool Analysis::KeyIsWhole(QChar variant, const QString& sheet) {
  if (const auto known = wholeKeys_.find(variant); known != wholeKeys_.end()) return known->second;
  // A variant without a key gets an empty entry here, whose positions are all 0, so it is not
  // whole. The user may then stop with Abort or go on, and the answer is kept in wholeKeys_ for
  // the other sheets of the variant.
  const auto& positions = keys_[variant].Position;
  const bool whole = std::all_of(positions.begin() + 1, positions.begin() + 1 + group_.LastQuestion(),
                                 [](int position) { return position > 0; });
  if (!whole &&
      AskYesNo("Chybí K záznam pro variantu " + QString(variant) + ", test: " + sheet + ". Chcete výpočet přerušit",
               true))
    throw Abort();
  return wholeKeys_[variant] = whole;
}

void Analysis::CountAnswer(const TestSubject& subject, int question, const VariantKey& key, Dataset& sheet) {
  // In a subject with questions 26 to 50, position 3 leads to question 26 + 3 - 1 = 28.
  const int base = subject.First + key.Position[size_t(question)] - 1;
  if (base > subject.Last) return;
  const QString chosen = Answer(sheet, question);
  int answer = kNoAnswer;
  if (!chosen.isEmpty() && chosen != "0") {
    const QString& answers = key.Answers[size_t(question)];
    const int place = chosen.toInt();
    // The mark on the sheet is a place in the key's text. With the key "31524", a chosen 2 leads
    // to the second character, answer 1 of the base variant. Places beyond the text and characters
    // other than 1 to 5 are not counted.
    if (place < 1 || place > answers.size()) return;
    answer = answers[place - 1].digitValue();
    if (answer < 1 || answer >= kNoAnswer) return;
  }
  Question& counted = questions_[size_t(base)];
  ++counted.Chosen[size_t(answer - 1)];
  // Answer 1 of the base variant is the right one. The split uses the same >= as HalvesOf, so that
  // these counts fit its sizes.
  if (answer == 1 && halves_.Threshold > 0)
    ++(sheet["UZK"].AsNumber() >= halves_.Threshold ? counted.RightOfUpper : counted.RightOfLower);
}

void Analysis::Count(Dataset& sheet) {
  const QString number = sheet["CTESTU"].Text();
  // Must come before the counters below, which Shares divides by: a sheet left out may not enlarge
  // them.
  if (!KeyIsWhole(number[3], number)) return;
  const bool choice = group_.Letter == 'A', mathematics = sheet["MATFYZ"].Text() == "M",
             physics = sheet["MATFYZ"].Text() == "F";
  ++sheets_;
  ofMathematics_ += mathematics;
  ofPhysics_ += physics;
  for (const TestSubject& subject : group_.Subjects) {
    // Of the two last subjects of this group an applicant has chosen one.
    if (choice && subject.First == 51 && !physics) continue;
    if (choice && subject.First == 61 && !mathematics) continue;
    for (int question = subject.First; question <= subject.Last; ++question)
      CountAnswer(subject, question, keys_[number[3]], sheet);
  }
}

void Analysis::Read() {
  ReadKeys();
  // Keys are left out by the third character. Points come from the applications with this sheet
  // number, the highest if there are several.
  for (Dataset& sheet : Rows(R"(
        select t.*, (select max(UZK) from NUCHA where UFAK = :FAK and UREZTXT2 = CTESTU) UZK
          from NUCHTEST t)" + SheetsOfYear() +
                                 " and substr(CTESTU, 3, 1) <> '0' order by CTESTU",
                             { { "FAK", CurrentFaculty } }))
    Count(sheet);
}

// In group 'A' questions 51 to 60 were put only to those who chose physics and the later ones only
// to those who chose mathematics, so the shares are taken from those sheets.
int Analysis::Sheets(int question) const {
  if (group_.Letter != 'A' || question <= 50) return sheets_;
  return question <= 60 ? ofPhysics_ : ofMathematics_;
}

std::vector<QuestionShares> Analysis::Shares() const {
  std::vector<QuestionShares> all;
  for (int question = 1; question <= group_.LastQuestion(); ++question) {
    const Question& counted = questions_[size_t(question)];
    QuestionShares& shares = all.emplace_back();
    bool any = false;
    for (size_t answer = 0; answer < kAnswers; ++answer) {
      const int chosen = counted.Chosen[answer];
      any = any || chosen > 0;
      // A percentage: 30 of 120 sheets give 25. The test for zero also avoids dividing by zero
      // when nobody sat the subject.
      shares[answer] = chosen ? 100.0 * chosen / Sheets(question) : 0;
    }
    // Gives -1 when the question has no counted answers or the half is empty.
    const auto ofHalf = [any](int right, int size) { return any && size > 0 ? double(right) / size : -1; };
    shares[6] = ofHalf(counted.RightOfUpper, halves_.Upper);
    shares[7] = ofHalf(counted.RightOfLower, halves_.Lower);
    // Unlike the percentages above, the halves are fractions: 40 right of 50 is 0.8, and with 0.3
    // in the lower half the difference is 0.5.
    shares[8] = shares[6] >= 0 && shares[7] >= 0 ? shares[6] - shares[7] : -1;
  }
  return all;
}

}  // namespace

std::vector<QuestionShares> AnalyseDistractors(const TestGroup& group) {
  Analysis analysis(group);
  analysis.Read();
  return analysis.Shares();
}

// ---- the pages

static QString CountApplicants(const TestGroup& group) {
  const QString narrower = group.Letter == 'A' ? " and nvl(UUREZ2, '-') <> 'FO' and " + FieldCondition(group, "UOBOR")
                           : group.Letter == 'X'
                               ? " and UDRUH = 'M' and nvl(UVYJAZYK, 'CZE') = 'CZE'"
                               : " and UDRUH = 'B' and UFST = 'D' and " + FieldCondition(group, "UOBOR");
  return Value("select count(distinct UOIDENT) from NUCHA where UFAK = :FAK" + SatTheTest() +
                   " and substr(UREZTXT2, 4, 1) between '1' and '4'" + narrower,
               { { "FAK", Settings().FacultyCodeE } })
      .toString();
}

static void PrintDistractors() {
  bool first = true;
  for (const TestGroup& group : TestGroups()) {
    const std::vector<QuestionShares> shares = AnalyseDistractors(group);
    const QString applicants = CountApplicants(group);
    for (const TestSubject& subject : group.Subjects) {
      // The flag lives outside both loops, so a new page is started before each subject but the
      // very first.
      if (!std::exchange(first, false)) NewLetterPage();
      // Question 1 lies at index 0 and the end is exclusive: questions 26 to 50 are the indexes 25
      // to 49.
      PrintDistractorStatistics({ .Subject = subject.Name,
                                  .Group = group.Caption,
                                  .Applicants = applicants,
                                  .Year = QString::number(GetFacultyParams().uchSkR),
                                  .Questions = { shares.begin() + subject.First - 1, shares.begin() + subject.Last } });
    }
  }
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MDistraktory.OnClick = [](TComponent*) { PrintOnChosenPrinter(PrintDistractors); };
});
