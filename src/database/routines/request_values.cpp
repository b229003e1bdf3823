// The value of one element of a request's form, as the student entered it and as the office corrected it.
#include "database/routines/answers.h"

static void Values(Connection& database, const QVariantList& arguments, RowSet& rows) {
  const char query[] = R"(
      select h.HODNOTA, h.HODNOTAUPR
        from SPREZFORM_HODN h
        join SPREZFORM_PRVKY p on p.ID = h.PRVEK
       where p.KOD = :ELEMENT and nvl(h.ZADOST, p.SABLONA) = :ID
       order by p.ID)";
  const std::shared_ptr<RowSet> found = Ask(database, query, { { "ID", arguments[0] }, { "ELEMENT", arguments[1] } });
  for (int row = 0; row < found->Count(); ++row) {
    for (const int column : { 0, 1 }) rows.AddCell(found->Cell(row, column));
    rows.EndRow();
  }
}

static const StoredTable values("PCKG_SZADOSTI.VRAT_HODNOTY", { NumberIn("P_IDZADOSTI"), TextIn("P_PRVEK") },
                                { { .Name = "HODNOTA", .Size = 4000 }, { .Name = "HODNOTAUPR", .Size = 4000 } },
                                Values);
