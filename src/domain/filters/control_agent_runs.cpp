/*
 * Finds the newest matching runs of the stored definitions by wrapping each stored query in a
 * count, narrowed by the run's own limit and by the caller's condition. Runs whose count is above
 * zero are returned quoted and comma-separated. An error is shown, and the runs found before it
 * are still returned.
 */
#include "domain/filters/control_agent_runs.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "shell/message_window.h"

QString GetMatchingCheckRuns(const QString& condition) {
  QStringList matching;
  try {
    Query runs;
    runs.Sql = { "select D.ID, max(S.ID) RUN, to_char(D.SQLDOTAZ) SQLDOTAZ, D.ENTITA, S.DATOMEZENI",
                 " from KOA_DEFINICE_VW D join KOA_SPUSTENI S on S.DID = D.ID left join KOA_ZAZNAMY Z on Z.SPID = S.ID",
                 " where D.STAV = 'A' and S.STAV = 'P' and Nvl(Z.STAV, 'P') = 'P'",
                 " group by D.ID, to_char(D.SQLDOTAZ), D.ENTITA, S.DATOMEZENI order by D.ID" };
    const Session::ReadingOnly storedQueriesOnlyRead;
    for (runs.Open(); !runs.Eof(); runs.Next()) {
      const QString stored = runs["SQLDOTAZ"].Text();
      QString joiner = stored.isEmpty() ? " where (" : " and (";  // a stored query ends with its conditions
      Query count;
      count.Sql = { "select count(*) POCET from (",
                    stored.isEmpty() ? "select * from " + runs["ENTITA"].Text() : stored };
      for (const QString& limit : { runs["DATOMEZENI"].Text(), condition }) {
        // Skipping an empty limit leaves the joiner untouched. With no stored query and only a
        // condition C, the text becomes "select * from X where (C)".
        if (limit.isEmpty()) continue;
        count.Sql << joiner + limit + ")";
        joiner = " and (";
      }
      count.Sql << ")";
      PrepareSql(count.Sql, 0, 0, true);
      count.Open();
      if (count["POCET"].AsInt() > 0) matching << '"' + runs["RUN"].Text() + '"';
    }
  } catch (const Error& error) {
    ShowMsg("Chyba KoaDefiniceProMne: " + error.Text);
  }
  return matching.join(',');
}
