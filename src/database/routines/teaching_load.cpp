// The teaching load of a faculty in one academic year: hours a week times weeks. No table says who teaches a subject,
// so its teachers are those who examined in it or gave its course credits.
#include "database/routines/answers.h"

// The query does all the arithmetic; the function binds the four arguments and passes the result
// on cell by cell.
static void Load(Connection& database, const QVariantList& arguments, RowSet& rows) {
  // The inner select makes one group for each teacher, VID and semester and counts its rows as
  // students. The teacher is ZKUCIT1 or, where that is null, ZZUCIT1. The hours are texts: ltrim
  // leaves null when a text is empty or has digits alone, and any other text counts as 0 instead
  // of failing in to_number. Lectures "2" and seminars "1" over 14 weeks give 3 * 14 = 42. The
  // left join keeps teachers without a row in ZAM.
  const char query[] = R"(
      select UCITEL, JMENO, PREDMET, NAZEV, SEMESTR, STUDENTU, TYDNE, TYDNU, TYDNE * TYDNU
        from (select t.UCITEL, z.NAZEV JMENO, p.POVINN PREDMET, p.PNAZEV NAZEV, t.ZSEM SEMESTR, t.STUDENTU,
                     decode(t.ZSEM, '2', to_number(:SUMMER), to_number(:WINTER)) TYDNU,
                     case when ltrim(t.LECTURES, '0123456789') is null then nvl(to_number(t.LECTURES), 0) else 0 end +
                     case when ltrim(t.SEMINARS, '0123456789') is null then nvl(to_number(t.SEMINARS), 0) else 0 end TYDNE
                from (select nvl(ZKUCIT1, ZZUCIT1) UCITEL, VID, ZSEM, count(*) STUDENTU,
                             max(decode(ZNSEM, '2', VROZSAHPR2, VROZSAHPR1)) LECTURES,
                             max(decode(ZNSEM, '2', VROZSAHCV2, VROZSAHCV1)) SEMINARS
                        from NAVSTEVOVANE_PREDMETY join POVINN on POVINN = ZPOVINN and :YEAR between VPLATIOD and VPLATIDO
                       where ZSKR = :YEAR and nvl(ZKUCIT1, ZZUCIT1) is not null
                         and PFAKULTA = :FACULTY
                       group by nvl(ZKUCIT1, ZZUCIT1), VID, ZSEM) t
                join POVINN p on p.VID = t.VID
                left join ZAM z on z.KOD = t.UCITEL)
       order by JMENO, UCITEL, PREDMET, SEMESTR)";
  // The arguments are taken by place, in the order in which the table declares its parameters: the
  // summer weeks come before the winter weeks.
  const std::shared_ptr<RowSet> found = Ask(database, query,
                                            { { "YEAR", arguments[0] },
                                              { "FACULTY", arguments[1] },
                                              { "SUMMER", arguments[2] },
                                              { "WINTER", arguments[3] } });
  for (int row = 0; row < found->Count(); ++row) {
    // Cells go over by position, so the select list must keep the order of the columns declared
    // below. Their names may differ: TYDNE fills HODIN_TYDNE and the product fills HODIN.
    for (int column = 0; column < int(found->Columns.size()); ++column) rows.AddCell(found->Cell(row, column));
    rows.EndRow();
  }
}

static const StoredTable load("PKG_PEDAGOGICKE_VYKONY.ZOBRAZ",
                              { TextIn("P_SKR"), TextIn("P_FAKULTA"), NumberIn("P_TYDNU_LS"), NumberIn("P_TYDNU_ZS") },
                              { { .Name = "UCITEL", .Size = 10 },
                                { .Name = "JMENO", .Size = 200 },
                                { .Name = "PREDMET", .Size = 10 },
                                { .Name = "NAZEV", .Size = 120 },
                                { .Name = "SEMESTR", .Size = 1 },
                                { .Name = "STUDENTU", .Type = DataType::Number },
                                { .Name = "HODIN_TYDNE", .Type = DataType::Number },
                                { .Name = "TYDNU", .Type = DataType::Number },
                                { .Name = "HODIN", .Type = DataType::Number } },
                              Load);
