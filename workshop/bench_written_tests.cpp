// Measures the import of answer sheets and their scoring.
#include "common/sql/statements.h"
#include "common/text/test_numbers_and_number_words.h"
#include "platform/house.h"
#include "programs/applicant/tests/test_results_import.h"
#include "programs/applicant/tests/written_test_scoring.h"
#include "shell/faculty_parameters.h"
#include "shell/session_state.h"
#include "workshop/bench.h"
#include "workshop/bench_admission.h"

// Times the import of answer sheets together with their scoring. PrepareSheets clears earlier
// results and writes an answer key for each variant; ImportAndScore then feeds in one text line
// per sheet, built from the valid numbers, and scores the applications from this number upwards.
// Preparation runs every time, since the import gives numbers only to applications that it brings
// a sheet for.
constexpr int kFirst = 2'000'001;

// All that pass their check: each serial number belongs to one kind and one variant.
static const QStringList& SheetNumbers() {
  // Built once in the process, as it tries every serial number with all variants, check digits and
  // kinds.
  static const QStringList numbers = [] {
    QStringList valid;
    const QString year = QString::number(Clock().date().year()).right(2);
    for (int serial = 0; serial < 10'000; ++serial) {
      for (int variant = 1; variant <= kTestVariants; ++variant) {
        for (int check = 1; check <= 7; ++check) {
          // Eight digits: year 25, check digit 3, variant 1 and serial number 42 give 25310042.
          // The check digit is not calculated; all seven are tried and the valid ones kept.
          const QString number = QString("%1%2%3%4").arg(year).arg(check).arg(variant).arg(serial, 4, 10, QChar('0'));
          for (const char kind : { 'X', 'P', 'B', 'Y' }) {
            if (IsValidTestNumber(number, kind, '5')) valid << number + ';' + kind;
          }
        }
      }
    }
    return valid;
  }();
  return numbers;
}

static void PrepareSheets() {
  SignInToApplications();
  CurrentFaculty = "90010";
  Change("delete from NUCHTEST");
  Change("update PRIHLASKA set UREZTXT2 = null where UREZTXT2 is not null");
  // The sheets name their applicant by this number, from 2000001 to 2010000.
  Change("update PRIHLASKA set USTCISLO = UIDENT where UIDENT between :FIRST and :LAST and USTCISLO is null",
         { { "FIRST", kFirst }, { "LAST", kFirst + 9'999 } });
  for (int variant = 1; variant <= kTestVariants; ++variant) {
    QStringList columns, values;
    for (int question = 1; question <= kTestQuestions; ++question) {
      columns << AnswerColumn(question);
      // The right answer to question 1 is 2, to question 4 it is 5, to question 5 it is 1.
      values << QString::number(question % 5 + 1);
    }
    Change("insert into NUCHTEST (CTESTU, " + columns.join(", ") + ") values (:NUMBER, " + values.join(", ") + ")",
           { { "NUMBER", KeyNumber(QString::number(GetFacultyParams().uchSkR), QChar('0' + variant), "PPPP") } });
  }
}

// There are fewer numbers than 10 000: the last lines bring the first sheets again, and the last applications share
// one.
static void ImportAndScore(int sheets) {
  PrepareSheets();
  const QStringList& numbers = SheetNumbers();
  // Needed for the sheets that come a second time once the numbers have run out.
  const SheetImport import{ .Overwrites = true };
  for (int i = 0; i < sheets; ++i) {
    const int place = i % int(numbers.size());
    const QStringList number = numbers[place].split(';');
    QString line = number[0] + ';' + QString::number(kFirst + place) + ';' + number[1] + ';';
    // Every third sheet, from the second on, misses the odd questions: with i = 1, question 1 gets
    // (1 + 1) % 5 + 1 = 3 where the key has 2. The other sheets match the key throughout.
    for (int question = 1; question <= kTestQuestions; ++question)
      line += ';' + QString::number((question + i % 3 * question % 2) % 5 + 1);
    if (!TakeAnswerSheet(DataLine(line), import)) throw Error("a sheet was passed over");
  }
  // Applications beyond the last distinct number have had no sheet. They borrow the first number,
  // so that the list holds as many to score as there were sheets.
  Change("update PRIHLASKA set UREZTXT2 = :NUMBER where UREZTXT2 is null and UIDENT between :FIRST and :LAST",
         { { "NUMBER", numbers[0].section(';', 0, 0) }, { "FIRST", kFirst }, { "LAST", kFirst + sheets - 1 } });
  QueryRows list =
      Rows("select UIDENT, UPRIJMENI, UJMENO from NUCHA where UIDENT between :FIRST and :LAST order by UIDENT",
           { { "FIRST", kFirst }, { "LAST", kFirst + sheets - 1 } });
  const WalkEnd end = ScoreTests(list, LoadTestKeys());
  if (end.Done != sheets) throw Error("not all sheets were scored: " + end.Faults.value(0));
}

static const Bench sheets("import and score 10 000 answer sheets", Within{ 30'000 }, [] { ImportAndScore(10'000); });
// Ten times the sheets with a factor of 12 leaves little room for growth beyond the linear.
static const Bench growth(
    "score 10 000 answer sheets against 1 000", 12, [] { ImportAndScore(10'000); }, [] { ImportAndScore(1'000); });
