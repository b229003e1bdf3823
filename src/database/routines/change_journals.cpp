// Tells who made a change that a journal keeps.
#include "database/routines/answers.h"

static void Author(Connection& database, const QVariantList& arguments, RowSet& rows) {
  // Outer joins keep the change in the answer when its session is missing or its login belongs to
  // nobody known; the cells of the person are then empty. A login that several persons share gives
  // a row for each of them.
  const char query[] =
      R"(
      select s.AUT_LOGIN, m.CAS, o.OIDENT, TRIM(o.OJMENO || ' ' || o.OPRIJMENI), o.OMAIL
        from LMT_MASTER m
        left join ALT_PERS_SESSION s on s.PERS_SESSION_ID = m.PERS_SESSION_ID
        left join OSOBAUZIV o on o.OLOGIN = s.AUT_LOGIN
       where m.MASTER_ID = :ID)";
  const std::shared_ptr<RowSet> found = Ask(database, query, { { "ID", arguments[0] } });
  for (int row = 0; row < found->Count(); ++row) {
    // Cells go over by position, so the select list, this count of five and `columns` below must
    // keep one order.
    for (int column = 0; column < 5; ++column) rows.AddCell(found->Cell(row, column));
    rows.EndRow();
  }
}

static const std::vector<ResultColumn> columns = { { .Name = "KDO", .Size = 30 },
                                                   { .Name = "KDY", .Type = DataType::Date },
                                                   { .Name = "OIDENT", .Type = DataType::Number },
                                                   { .Name = "NAZEV", .Size = 250 },
                                                   { .Name = "MAIL", .Size = 250 } };
static const StoredTable author("FCE_VRAT_PACHATELE", { NumberIn("P_MASTER_ID") }, columns, Author);
