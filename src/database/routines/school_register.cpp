// PROC_AKTUALIZUJ_IZOBRMAT takes over the downloaded register of secondary schools: IZOBRMAT gets the rows of the
// session's IZOBRMAT_TEMP that it lacks. None is removed, because older applications refer to them.
#include "database/routines/answers.h"

static void TakeRegisterOver(Connection& database, ParamList& params) {
  ParamList none;
  params["RECCOUNT"].Value = database
                                 .Run(R"(
    insert into IZOBRMAT (IZO, OBOR, RMAT)
    select distinct IZO, OBOR, RMAT
      from IZOBRMAT_TEMP t
     where IZO is not null and OBOR is not null and RMAT is not null
       and not exists (select 1 from IZOBRMAT r where r.IZO = t.IZO and r.OBOR = t.OBOR and r.RMAT = t.RMAT))",
                                      none)
                                 .Changed;
  const char* const dated =
      "update MASTERS set DATUM = sysdate where TABULKA = 'IZOBRMAT' and FAKULTA = (select PITAG from PARINST)";
  if (database.Run(dated, none).Changed == 0)
    database.Run("insert into MASTERS (FAKULTA, TABULKA, DATUM) select PITAG, 'IZOBRMAT', sysdate from PARINST", none);
}

static const StoredProcedure update("PROC_AKTUALIZUJ_IZOBRMAT", { NumberOut("RECCOUNT") }, TakeRegisterOver);
