/*
 * Copies applicants' rows between two tables in a single insert from a select, its column list
 * read from the source and its rows picked by the first filled member of the request.
 */
#include "programs/applicant/record/archive_copy.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "shell/session_state.h"

static Where Selection(const ArchiveCopy& copy) {
  if (copy.Source.toUpper() == "AUCHA")
    return { "(UOIDENT, USKR, UFAK) in (select SOIDENT, SROKP, SFAK from STUDIUM) and USKR = :SKR",
             { { "SKR", copy.Year } } };
  Where where;
  // The flag condition alone covers "*"; a real key narrows it to one application.
  if (!copy.Stopped.isEmpty()) {
    where = "UZASTAVENEPRIJRIZ = 'A'";
    if (copy.Stopped != "*") AddCondition(where, { "UIDENT = :ID", { { "ID", copy.Stopped } } });
  } else if (!copy.Course.isEmpty()) {
    where = { "UCZV = :CZV", { { "CZV", copy.Course } } };
  } else {
    where = { "UCZV is null and USKR <= :SKR and (:BEH is null or UBEH = :BEH)",
              { { "SKR", copy.Year }, { "BEH", copy.Round } } };
  }
  // Reached only by the last three choices; a copy out of AUCHA has returned above, without the
  // faculty condition.
  if (IsMultiFaculty) AddCondition(where, { "UFAK = :FAK", { { "FAK", copy.Faculty } } });
  return where;
}

int CopyApplicationsToArchive(const ArchiveCopy& copy) {
  // Reads no row, only the column names. The same list serves both sides of the insert, so the
  // order of the target's columns does not matter, but it needs each column of the source.
  QueryRows shape = Rows("select * from " + copy.Source + " where 1 = 0", {}, "Nelze otevřít záznamy o uchazečích");
  QStringList columns;
  for (const Field* field : shape.Fields()) columns << field->Name;
  const Where where = Selection(copy);
  return Change(
      QString("insert into %1 (%2) select %2 from %3 where ").arg(copy.Target, columns.join(", "), copy.Source) +
          where.Sql(),
      where.Values, "Nelze přidat záznamy do archivu uchazečů");
}
