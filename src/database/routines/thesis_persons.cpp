// The persons of a thesis and the authors of its files must agree: who wrote a file stays with the thesis, and each
// file is the work of somebody who belongs to it.
#include "database/routines/answers.h"

// The columns of DIPL that hold the KOD of a staff member. WhyPersonStays accepts no other column,
// and AuthorProblems puts them all into its IN list.
static const QStringList kTeachers = { "DVEDOUCI",  "DVEDOUCI2", "DOPONENT",  "DOPONENT2", "DOPONENT3",
                                       "DOPONENT4", "DKONZULT1", "DKONZULT2", "DKONZULT3" };

static void WhyPersonStays(Connection& database, ParamList& params) {
  const QString column = params["P_SLOUPEC"].Value.toString().toUpper();
  // A column name cannot be a bind and goes into the SQL as text, so it must be one of the list
  // before the query is built.
  if (!kTeachers.contains(column)) throw Error("Neznámý sloupec " + column + ".");
  // The thesis knows a teacher by KOD and a file knows its author by OIDENT; ZAM links the two.
  // Nvl keeps files without a type, which a bare comparison with 'ZA' would drop.
  const QString sql = R"(
      select F.FNAZEV
        from DIPL D
        join DIPL2DOC F on F.DID = D.DID
       where D.DID = :DID and Nvl(F.FTYP, '-') <> 'ZA' and F.FAUTOR in (select OIDENT from ZAM where KOD = D.%1)
       order by F.FID)";
  const std::shared_ptr<RowSet> files = Ask(database, sql.arg(column), { { "DID", params["P_DID"].Value } });
  QStringList names;
  for (int row = 0; row < files->Count(); ++row) names << files->Value(row, 0).toString();
  // Both texts stay empty when the person wrote none of the files, which tells the caller that
  // nothing holds the person.
  const auto problem = [&](const char* text) { return names.isEmpty() ? QString() : text + names.join(", "); };
  params["P_PROBLEMY"].Value = problem("Je autorem souborů u práce: ");
  params["P_PROBLEMY_EN"].Value = problem("The person is the author of files of the thesis: ");
}

static void AuthorProblems(Connection& database, const QVariantList& arguments, RowSet& rows) {
  // A file without an author passes both NOT EXISTS tests, because nothing equals null, and Nvl2
  // then picks the second message. The student is found through STUDIUM, the teachers through ZAM.
  const QString sql = R"(
      select Nvl2(F.FAUTOR, 'Autor souboru "' || F.FNAZEV || '" není u práce uveden.',
                  'Soubor "' || F.FNAZEV || '" nemá autora.')
        from DIPL D
        join DIPL2DOC F on F.DID = D.DID
       where D.DID = :DID and Nvl(F.FTYP, '-') <> 'ZA'
         and not exists (select 1 from STUDIUM where SIDENT = D.DIDENT and SOIDENT = F.FAUTOR)
         and not exists (select 1 from ZAM where OIDENT = F.FAUTOR and KOD in (D.%1))
       order by F.FID)";
  // The query already has "D." before the place, so the join yields D.DVEDOUCI, D.DVEDOUCI2 and so
  // on.
  const std::shared_ptr<RowSet> found = Ask(database, sql.arg(kTeachers.join(", D.")), { { "DID", arguments[0] } });
  for (int row = 0; row < found->Count(); ++row) {
    rows.AddCell(found->Cell(row, 0));
    rows.EndRow();
  }
}

static const StoredProcedure removal("STDOWNER.DIPL_LZE_SMAZAT_OSOBU",
                                     { NumberIn("P_DID"), TextIn("P_SLOUPEC"), TextOut("P_PROBLEMY"),
                                       TextOut("P_PROBLEMY_EN") },
                                     WhyPersonStays);
static const StoredTable authors("DIPL_AUTORI_SOUBORU", { NumberIn("P_DID"), MaybeNumber("P_CESKY") },
                                 { { .Name = "COLUMN_VALUE", .Size = 400 } }, AuthorProblems);
