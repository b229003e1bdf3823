#include "programs/applicant/statistics/applications_of_admission.h"

QString ApplicationsOfAdmission(const QString& columns, int year) {
  const QString ofYear = QString(" where USKR = decode(nvl(UBEH, '1'), '2', '%1', '%2')").arg(year - 1).arg(year);
  QString archived = columns;  // they have the birth number of the day on which they were archived
  archived.replace("URODC", "nvl((select ORODC from OSOBA where OIDENT = UOIDENT), URODC)");
  return "(select " + columns + " from NUCHA" + ofYear + " union all select " + archived + " from AUCHA" + ofYear +
         " and UIDENT not in (select UIDENT from PRIHLASKA))";
}
