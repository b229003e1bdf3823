// Tells who made a change that a journal keeps.
#include "database/routines/answers.h"

static const StoredTable author("FCE_VRAT_PACHATELE", { { "P_MASTER_ID", DataType::Number } },
                                { { .Name = "KDO", .Size = 30 }, { .Name = "KDY", .Type = DataType::Date }, { .Name = "OIDENT", .Type = DataType::Number }, { .Name = "NAZEV", .Size = 250 }, { .Name = "MAIL", .Size = 250 } },
                                [](Connection& database, const QVariantList& arguments, RowSet& rows) {
                                  const SqlResult found = Ask(database,
                                                              "SELECT s.AUT_LOGIN, m.CAS, o.OIDENT, TRIM(o.OJMENO || ' ' || o.OPRIJMENI), o.OMAIL FROM LMT_MASTER m "
                                                              "LEFT JOIN ALT_PERS_SESSION s ON s.PERS_SESSION_ID = m.PERS_SESSION_ID "
                                                              "LEFT JOIN OSOBAUZIV o ON o.OLOGIN = s.AUT_LOGIN WHERE m.MASTER_ID = :ID",
                                                              { { "ID", arguments[0] } });
                                  for (int row = 0; row < found.Rows->Count(); ++row) {
                                    for (int column = 0; column < 5; ++column) rows.AddCell(found.Rows->Cell(row, column));
                                    rows.EndRow();
                                  }
                                });
