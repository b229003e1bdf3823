#include "programs/applicant/statistics/applications_of_admission.h"

QString ApplicationsOfAdmission(const QString& columns) {
  return "(select " + columns + " from NUCHA union all select " + columns +
         " from AUCHA where UIDENT not in (select UIDENT from PRIHLASKA))";
}
