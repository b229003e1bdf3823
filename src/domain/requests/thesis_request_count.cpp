/*
 * A correlated subquery for a select list; a null DSTAV counts as open.
 */
#include "domain/requests/thesis_request_count.h"

QString GetDiplomaRequestCountSql() {
  return "(select count(*) from DIPLZADOSTI Z where Z.DID = D.DID and Nvl(Z.DSTAV, '-') not in ('N', 'Z')"
         " and Z.DTYP in ('A', 'B', 'C', 'D', 'E', 'F', 'G', 'L', 'N', 'O', 'P', 'R', 'S'))";
}
