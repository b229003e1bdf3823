// Where a fee is to be paid.
#include "database/routines/answers.h"

static const std::vector<ResultColumn> account = { { .Name = "PREDCISLI", .Size = 10 },
                                                   { .Name = "UCET", .Size = 40 },
                                                   { .Name = "BANKA", .Size = 10 },
                                                   { .Name = "SWIFT", .Size = 40 },
                                                   { .Name = "IBAN", .Size = 40 } };

// The price list's account for just this study, else the faculty's.
static void FindAccount(Connection& database, const QVariantList& arguments, RowSet& rows) {
  static const char* const names[] = { "FAK", "TYP", "SKROK", "FST", "DRUH", "STUPR", "OBOR", "USTAV", "JAZYK", "CID" };
  ParamList values;
  QStringList fits, exact;
  for (int i = 0; i < int(std::size(names)); ++i) {
    const QString name = names[i];
    values[name].Value = arguments.value(i);
    // Prices may hold for all faculties.
    fits << QString("(%1 = :%1 OR NVL(%1, '-') = %2)").arg(name, i == 0 ? "(SELECT PITAG FROM PARINST)" : "'-'");
    exact << QString("DECODE(%1, :%1, 1, 0)").arg(name);
  }
  QVariantList found =
      FirstRow(database,
               "SELECT PREDCISLI, UCET, KODBANKY, SWIFT, IBAN FROM POPCENY WHERE UCET IS NOT NULL AND " +
                   fits.join(" AND ") + " ORDER BY " + exact.join(" + ") + " DESC, ID",
               values);
  if (found.isEmpty())
    found =
        FirstRow(database,
                 "SELECT PAPOPPREDCISLI, PAPOPUCET, PAPOPBANKA, PAPOPSWIFT, PAPOPIBAN FROM PARAMS WHERE PATAG = :FAK"
                 " AND PAPOPUCET IS NOT NULL",
                 { { "FAK", arguments[0] } });
  if (found.isEmpty()) return;
  for (const QVariant& cell : found) rows.AddCell(cell.toString().toUtf8());
  rows.EndRow();
}

static const StoredTable accounts("FCE_UCET_POPLATKY",
                                  { TextIn("P_FAK"), TextIn("P_TYP"), TextIn("P_ROK"), MaybeText("P_FST"),
                                    MaybeText("P_DRUH"), MaybeText("P_STUPR"), MaybeText("P_OBOR"),
                                    MaybeText("P_USTAV"), MaybeText("P_JAZYK"), MaybeText("P_CID") },
                                  account, FindAccount);
