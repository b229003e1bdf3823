#include "domain/appeals/listed_appeals.h"

#include "domain/filters/filtered_list.h"
#include "shell/program_variant.h"

QString ListedAppeals(const QString& columns, const QString& condition) {
  const tCo list = Variant().Appeals.List;
  // What went back to the faculty is not in the applicant program's list.
  const QString there = list == tbPREZKUMY ? " and nvl(UPVRACENONAFAK, 'X') <> 'A'" : "";
  return QString("(select o.*, rownum PORADI from (select %1 from %2 where %3%4%5) o)")
      .arg(columns, TableNames[list], condition + there, AndListConditions(list),
           OrderOfList(list, "UPRIJMENI, UJMENO, UPID"));
}
