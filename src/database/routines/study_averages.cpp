// The average of a study's grades times 100, with their sum and number. Letters are worth what the faculty says,
// and each failed attempt before a grade counts as a four.
#include "database/routines/study_averages.h"

#include "database/routines/answers.h"

static double ValueOfGrade(Connection& database, const QString& faculty, const QString& result) {
  if (result >= "1" && result <= "4") return result.toInt();
  if (result < "A" || result > "F") return 0;
  const double own =
      OneValue(database, "SELECT PAPROSTIP" + result + " FROM PARAMS WHERE PATAG = :FAK", { { "FAK", faculty } })
          .toDouble();
  return own != 0 ? own
                  : OneValue(database, "SELECT KOEFZNAMKY FROM ZVYSL WHERE KOD = :KOD", { { "KOD", result } })
                        .toString()
                        .replace(',', '.')
                        .toDouble();
}

static void Average(Connection& database, ParamList& params) {
  const QString year = params["P_ROCNIK"].Value.toString(), condition = params["P_SQL"].Value.toString().trimmed();
  ParamList values{ { "ID", params["P_SIDENT"].Value } };
  QString examinations = "ZIDENT = :ID AND SUBSTR(ZTYP, TO_NUMBER(ZNSEM), 1) IN ('K', 'S', 'B', '*', 'X', '#', 'F')";
  examinations += " AND NOT " + GradeTakenOver();
  if (!year.isEmpty() && year != "0") {
    examinations += " AND ZROC = :ROCNIK";
    values.push_back({ "ROCNIK", year });
  }
  if (!condition.isEmpty()) examinations += " AND (" + condition + ")";
  const QString query = R"(
    select ZVYSL, count(*), sum(case when ZPOKUS between '2' and '9' then to_number(ZPOKUS) - 1 else 0 end)
      from ZKOUS
     where %1
     group by ZVYSL)";
  const std::shared_ptr<RowSet> grades = Ask(database, query.arg(examinations), values);
  int sum = 0, count = 0;
  for (int row = 0; row < grades->Count(); ++row) {
    const int grade =
        int(std::lround(ValueOfGrade(database, params["P_PATAG"].Value.toString(), grades->Text(row, 0)) * 100));
    if (grade <= 0) continue;
    const int times = grades->Value(row, 1).toInt(), failures = grades->Value(row, 2).toInt();
    sum += grade * times + 400 * failures;
    count += times + failures;
  }
  params["P_SOUCET"].Value = sum;
  params["P_POCET"].Value = count;
  params["P_RESULT"].Value = count ? int(std::lround(double(sum) / count)) : 0;
}

static const StoredProcedure average("STDOWNER.FCE_PRUMERY",
                                     { MaybeText("P_PATAG"), MaybeText("P_TYP"), NumberIn("P_SIDENT"),
                                       MaybeText("P_ROCNIK"), MaybeText("P_SQL"), NumberOut("P_SOUCET"),
                                       NumberOut("P_POCET"), NumberOut("P_RESULT") },
                                     Average);
