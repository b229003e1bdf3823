// Where a fee is to be paid, and under which symbols.
#include "database/routines/answers.h"

// The cells are filled by position, so both queries in FindAccount must select their columns in
// this order.
static const std::vector<ResultColumn> account = { { .Name = "PREDCISLI", .Size = 10 },
                                                   { .Name = "UCET", .Size = 40 },
                                                   { .Name = "BANKA", .Size = 10 },
                                                   { .Name = "SWIFT", .Size = 40 },
                                                   { .Name = "IBAN", .Size = 40 } };

// The price list's account for just this study, else the faculty's.
static void FindAccount(Connection& database, const QVariantList& arguments, RowSet& rows) {
  // Matched to the arguments by position, not by name: the order must be that of the parameters of
  // FCE_UCET_POPLATKY, where P_ROK is the third and goes to SKROK.
  static const char* const names[] = { "FAK", "TYP", "SKROK", "FST", "DRUH", "STUPR", "OBOR", "USTAV", "JAZYK", "CID" };
  ParamList values;
  // A row fits if each column equals its argument or is left open; exact collects one point for
  // each column that equals it.
  QStringList fits, exact;
  for (int i = 0; i < int(std::size(names)); ++i) {
    const QString name = names[i];
    values[name].Value = arguments.value(i);
    // Prices may hold for all faculties.
    fits << QString("(%1 = :%1 OR NVL(%1, '-') = %2)").arg(name, i == 0 ? "(SELECT PITAG FROM PARINST)" : "'-'");
    // DECODE holds two nulls to be equal, so a column empty on both sides also scores. For a study
    // with OBOR X, a row naming X gets one point more than the same row with OBOR open.
    exact << QString("DECODE(%1, :%1, 1, 0)").arg(name);
  }
  // The points are added up, so the row with the most equal columns comes first, whichever they
  // are. Among equals the lowest ID decides, which keeps the answer the same from call to call.
  QVariantList found =
      FirstRow(database,
               "SELECT PREDCISLI, UCET, KODBANKY, SWIFT, IBAN FROM POPCENY WHERE UCET IS NOT NULL AND " +
                   fits.join(" AND ") + " ORDER BY " + exact.join(" + ") + " DESC, ID",
               values);
  // Reached also when prices fit but none of them names an account, since the first query passes
  // over rows without UCET.
  if (found.isEmpty())
    found =
        FirstRow(database,
                 "SELECT PAPOPPREDCISLI, PAPOPUCET, PAPOPBANKA, PAPOPSWIFT, PAPOPIBAN FROM PARAMS WHERE PATAG = :FAK"
                 " AND PAPOPUCET IS NOT NULL",
                 { { "FAK", arguments[0] } });
  // Without an account the table has no row at all, rather than one row of empty cells.
  if (found.isEmpty()) return;
  for (const QVariant& cell : found) rows.AddCell(cell.toString().toUtf8());
  rows.EndRow();
}

static const StoredTable accounts("FCE_UCET_POPLATKY",
                                  { TextIn("P_FAK"), TextIn("P_TYP"), TextIn("P_ROK"), MaybeText("P_FST"),
                                    MaybeText("P_DRUH"), MaybeText("P_STUPR"), MaybeText("P_OBOR"),
                                    MaybeText("P_USTAV"), MaybeText("P_JAZYK"), MaybeText("P_CID") },
                                  account, FindAccount);

// The symbols that the best fitting row of the price list names; none without such a row.
static QVariantList PricedSymbols(Connection& database, ParamList& params) {
  // Type and year must be equal here, unlike in FindAccount where they may be left open: a null
  // P_SKR therefore finds no row.
  ParamList values = { { "FAK", params["P_FAK"].Value },
                       { "TYP", params["P_PROCO"].Value },
                       { "SKROK", params["P_SKR"].Value } };
  QStringList fits, exact;
  // The order of the columns is their weight. The sorting goes column by column, so a row naming
  // only USTAV comes before one that names both CID and OBOR.
  for (const QString column : { "USTAV", "CID", "OBOR", "STUPR", "DRUH", "FST", "JAZYK" }) {
    // The parameter for DRUH has a name of its own; the others are the column with P_ before it.
    values[column].Value = params[column == "DRUH" ? "P_UDRUH" : "P_" + column].Value;
    // If the argument is null, only rows that leave the column open fit.
    fits << QString("NVL(%1, '-') IN (:%1, '-')").arg(column);
    // Gives 0 for a column that is named and 1 for an open one, so that ascending order puts the
    // more particular row first. Whether the row is the faculty's own counts only after all these
    // columns.
    exact << QString("DECODE(NVL(%1, '-'), '-', 1, 0)").arg(column);
  }
  return FirstRow(database,
                  "SELECT VARSYMB, SPECSYMB FROM POPCENY WHERE TYP = :TYP AND SKROK = :SKROK"
                  " AND (FAK = :FAK OR FAK IN (SELECT PITAG FROM PARINST)) AND " +
                      fits.join(" AND ") + " ORDER BY " + exact.join(", ") + ", DECODE(FAK, :FAK, 0, 1), ID",
                  values);
}

static QString PersonNumber(Connection& database, ParamList& params) {
  // A number handed over by the caller is taken as it is, without a look into OSOBA.
  if (const QString given = params["P_VQCO"].Value.toString(); !given.isEmpty()) return given;
  // HAVING lets the number through only if exactly one person has this birth number; with none or
  // with two the answer is empty.
  return OneValue(database, "SELECT MAX(OIDOS) FROM OSOBA WHERE ORODC = :RODC HAVING COUNT(*) = 1",
                  { { "RODC", params["P_RODC"].Value } })
      .toString();
}

// A symbol is never made up: money sent under it could not be told from somebody else's.
static void FindSymbol(Connection& database, ParamList& params) {
  // Anything other than "VS" asks for the specific symbol.
  const bool variable = params["P_CO"].Value.toString() == "VS";
  const QVariant type = params["P_PROCO"].Value;
  // With no fitting row the list is empty and value() gives null, which leads on to the next
  // source just as an empty symbol in the row does.
  QString symbol = PricedSymbols(database, params).value(variable ? 0 : 1).toString();
  if (symbol.isEmpty()) {
    // The fallbacks differ: the variable symbol comes from the type of fee, the specific one from
    // the person who pays.
    symbol = variable ? OneValue(database, "SELECT VARS FROM POTYPX WHERE KOD = :TYP", { { "TYP", type } }).toString()
                      : PersonNumber(database, params);
  }
  // A new applicant has no person number yet. The variable symbol tells web numbers from those of paper applications.
  if (symbol.isEmpty() && !variable && params["P_KDE"].Value == "UCHA") symbol = params["P_WUIDENT"].Value.toString();
  // All sources are exhausted here, so the caller gets an error instead of an empty symbol.
  if (symbol.isEmpty()) {
    ThrowOra(20001, -1, QString("Pro poplatek %1 nelze určit %2").arg(type.toString(), variable ? "VS" : "SS"));
  }
  params["RESULT"].Value = symbol;
}

static const StoredProcedure symbols("STDOWNER.VRAT_VSSS",
                                     { TextIn("P_FAK"),
                                       MaybeText("P_KDE"),
                                       TextIn("P_PROCO"),
                                       TextIn("P_CO"),
                                       MaybeText("P_WUIDENT"),
                                       MaybeText("P_UDRUH"),
                                       MaybeText("P_RODC"),
                                       MaybeText("P_VQCO"),
                                       MaybeText("P_SKR"),
                                       MaybeText("P_SEM"),
                                       MaybeText("P_COBORU"),
                                       MaybeText("P_STUPR"),
                                       MaybeText("P_FST"),
                                       MaybeText("P_OBOR"),
                                       MaybeText("P_USTAV"),
                                       MaybeText("P_PORADI"),
                                       { "P_DATUM1", DataType::Date, ParamDirection::In, true },
                                       MaybeText("P_CJ"),
                                       MaybeText("P_FINANCE"),
                                       MaybeText("P_JAZYK"),
                                       MaybeText("P_CID"),
                                       TextOut("RESULT") },
                                     FindSymbol);
