// Enters a student into the timetable of the subjects that he has enrolled.
#include "database/routines/answers.h"

static void Enter(Connection& database, ParamList& params) {
  // These three values pick the rows of ZKOUS: one study, one year, one semester.
  ParamList study{ { "STUDY", params["P_SIDENT"].Value },
                   { "SKR", params["P_SKR"].Value },
                   { "SEM", params["P_SEM"].Value } };
  // The result is the number of rows inserted. NOT EXISTS skips subjects entered earlier, so a
  // second call for the same semester returns 0. DISTINCT is needed as well: several rows of ZKOUS
  // for one subject would otherwise be entered several times by the same statement.
  params["RESULT"].Value = database
                               .Run(
                                   R"(
                insert into ROZVST (RSSTUDENT, RSZPOVINN, RSSKR, RSSEM)
                select distinct ZIDENT, ZPOVINN, ZSKR, ZSEM
                  from ZKOUS
                 where ZIDENT = :STUDY and ZSKR = :SKR and ZSEM = :SEM and nvl(ZSPLSEM, 'N') = 'N'
                   and not exists (select 1 from ROZVST
                                    where RSSTUDENT = ZIDENT and RSZPOVINN = ZPOVINN and RSSKR = ZSKR
                                      and RSSEM = ZSEM))",
                                   study)
                               .Changed;
}

static const StoredProcedure slips("STDOWNER.PKG_STUD2RL.ZAPISLISTKY",
                                   { TextIn("P_SIDENT"), TextIn("P_SKR"), TextIn("P_SEM"), ResultOf(DataType::Number) },
                                   Enter);
