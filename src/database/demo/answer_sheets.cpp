/*
 * Draws a key for each of two variants of a test, stores it as a row of NUCHTEST, and then fills a
 * sheet for every master's applicant of faculty 90010 who has points in UZK1. The sheet's number
 * goes into UREZTXT2 of the application, which ties the two together. It reads the temporary table
 * TODAY and the finished applications, so both must be there first.
 */
#include "database/demo/answer_sheets.h"

#include "database/demo/tools.h"

static constexpr int kQuestions = 80, kVariants = 2;

static void AddSheet(TableWriter& writer, const QString& number, const QStringList& answers) {
  QStringList columns{ "CTESTU", "UZJE" }, values{ "'" + number + "'", "'X'" };
  for (int i = 0; i < answers.size(); ++i) {
    if (answers[i].isEmpty()) continue;
    columns << "T" + QString::number(i + 1).rightJustified(2, '0');
    values << "'" + answers[i] + "'";
  }
  writer.Run(("INSERT INTO NUCHTEST (" + columns.join(", ") + ") VALUES (" + values.join(", ") + ")").toUtf8());
}

// Its third digit guards the others.
static QString SheetNumber(const QString& year, int variant, int serial) {
  const QString digits = QString::number(serial).rightJustified(4, '0');
  // Year 27, variant 1 and serial 1 give 38 + 119 + 13 + 2 = 172; the remainder by 7 is 4, so the
  // digit is 3 and the number 27310001.
  const int sum = 19 * year[0].digitValue() + 17 * year[1].digitValue() + 13 * variant + 11 * digits[0].digitValue() +
                  5 * digits[1].digitValue() + 3 * digits[2].digitValue() + 2 * digits[3].digitValue();
  return year + QString::number(7 - sum % 7) + QString::number(variant) + digits;
}

void AddWrittenTests(TableWriter& writer) {
  Dice dice(20270614);
  const QString year = QString::number(writer.Rows("SELECT ROK + 1 FROM TODAY")[0][0].toInt()).right(2);
  std::array<QStringList, kVariants> keys;
  for (int variant = 1; variant <= kVariants; ++variant) {
    QStringList& key = keys[size_t(variant - 1)];
    for (int question = 0; question < kQuestions; ++question) key << QString::number(dice.Between(1, 5));
    // The zero stands where SheetNumber puts a digit from 1 to 7, so a key never shares its number
    // with a sheet.
    AddSheet(writer, year + '0' + QString::number(variant) + "XXXX", key);
  }
  int taker = 0;
  for (const QStringList& row : writer.Rows(
           "SELECT UIDENT FROM PRIHLASKA WHERE UFAK = '90010' AND UDRUH = 'N' AND UZK1 IS NOT NULL ORDER BY UIDENT")) {
    const int variant = taker % kVariants + 1;
    const int skill = dice.Between(35, 95);
    QStringList answers;
    for (const QString& right : keys[size_t(variant - 1)])
      answers << (dice.Chance(skill) ? right : QString::number(dice.Between(0, 5)));
    if (taker % 5 == 4) answers[dice.Below(kQuestions)].clear();  // one that the reader could not recognise
    // The variant was taken before `taker` is raised: the first applicant gets variant 1 and
    // serial 1, the second variant 2 and serial 502.
    const QString number = SheetNumber(year, variant, (variant - 1) * 500 + ++taker);
    AddSheet(writer, number, answers);
    writer.Run(("UPDATE PRIHLASKA SET UREZTXT2 = '" + number + "' WHERE UIDENT = " + row[0]).toUtf8());
  }
  // Bachelors have their points already, so that a recomputation at the faculty with written tests keeps them.
  writer.Run("UPDATE PRIHLASKA SET UREZC1 = UZK1, UREZC2 = UZK2 WHERE UFAK = '90010' AND UDRUH = 'B'");
}
