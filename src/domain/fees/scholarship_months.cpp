/*
 * Steps a year and month to the next one, and takes a changed claim back to waiting for approval.
 */
#include "domain/fees/scholarship_months.h"

#include "common/sql/statements.h"
#include "shell/faculty_parameters.h"

QString NextYearMonth(QString& year, QString& month) {
  const bool december = month.toInt() == 12;
  // The year is touched only in December; one that is empty or not a number then counts as 1348.
  if (december) year = QString::number((year.toInt() ? year.toInt() : 1348) + 1);
  month = QString::number(december ? 1 : month.toInt() + 1).rightJustified(2, '0');
  return year + month;
}

// WDP must be null, so a paid claim is not changed. An empty YearMonth reaches Oracle as null,
// which makes the comparison fail and leaves ROKMES as it is.
void ResetStipendApproval(const ChangedClaim& claim) {
  Change(R"(
    update WSTIP
       set WSCHVALENO = :APPROVAL, WKDOSCHVALIL = null, WKDYSCHVALIL = null,
           ROKMES = case when ROKMES < :MONTH then :MONTH else ROKMES end
     where WID = :ID and WDP is null)",
         { { "APPROVAL", GetFacultyParams(claim.Faculty).pmWStipSchval ? "P" : "" },
           { "MONTH", claim.YearMonth },
           { "ID", claim.Id } },
         "Nepodařilo se změnit stav stipendia pro web");
}
