// Enters a student into the timetable of the subjects that he has enrolled.
#include "database/routines/answers.h"

static void Enter(Connection& database, ParamList& params) {
  ParamList study{ { "STUDY", params["P_SIDENT"].Value },
                   { "SKR", params["P_SKR"].Value },
                   { "SEM", params["P_SEM"].Value } };
  params["RESULT"].Value =
      database
          .Run(
              "INSERT INTO ROZVST (RSSTUDENT, RSZPOVINN, RSSKR, RSSEM) SELECT DISTINCT ZIDENT, ZPOVINN, ZSKR, ZSEM FROM ZKOUS "
              "WHERE ZIDENT = :STUDY AND ZSKR = :SKR AND ZSEM = :SEM AND NVL(ZSPLSEM, 'N') = 'N' "
              "AND NOT EXISTS (SELECT 1 FROM ROZVST WHERE RSSTUDENT = ZIDENT AND RSZPOVINN = ZPOVINN AND RSSKR = ZSKR AND RSSEM = ZSEM)",
              study)
          .Changed;
}

static const StoredProcedure slips("STDOWNER.PKG_STUD2RL.ZAPISLISTKY",
                                   { TextIn("P_SIDENT"), TextIn("P_SKR"), TextIn("P_SEM"), ResultOf(DataType::Number) },
                                   Enter);
