/*
 * Reads one row of a journal table as it stood at a moment: the highest MASTER_ID whose CAS is not
 * later, or the lowest when there is none.
 */
#include "common/sql/journal_rows.h"

QueryRows RowAsOf(const QVariant& moment, const JournalOf& journal, const QVariant& id) {
  return Rows(QString(R"(
    select * from ZZZL_%1
     where %2 = :ID
       and MASTER_ID = (select nvl(max(case when CAS <= :MOMENT then m.MASTER_ID end), min(m.MASTER_ID))
                          from ZZZL_%1 j join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
                         where j.%2 = :ID))")
                  .arg(journal.Table, journal.Key),
              { { "ID", id }, { "MOMENT", moment } });
}
