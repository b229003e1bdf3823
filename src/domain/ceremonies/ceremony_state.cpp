/*
 * Answers two questions that can block a change, and answers yes when the query fails.
 */
#include "domain/ceremonies/ceremony_state.h"

#include "common/sql/sql_execution.h"

bool IsCeremonyTermStateU(int term, bool* inRoomPM0) {
  Query query;
  query.SetSql("select TSTAV, TUCEBNA from PROMOCE_TERMIN where TIDTERMIN = :TERM");
  query.Params["TERM"].Value = term;
  if (!ExecQuery(query, { .Caption = "Chyba při zjišťování termínu" })) return true;
  // Stays untouched after a failed query, so the caller must give it a first value.
  if (inRoomPM0) *inRoomPM0 = query["TUCEBNA"].Text() == "PM0";
  return query["TSTAV"].Text() == "U";
}

bool HasDiplomaRecordWithoutCover(int study) {
  if (study == 0) return true;
  Query query;
  query.SetSql(
      R"(
        select count(*) RECORDS, sum(case when nvl(MOBALKA, 0) = 0 then 0 else 1 end) COVERS
          from DIPLMAT_STUD
         where MSIDENT = :STUDY)");
  query.Params["STUDY"].Value = study;
  if (!ExecQuery(query, { .Caption = "Chyba: matrika diplomů" })) return true;
  // The sum is null without rows, so the count is tested too. One cover among two records already
  // gives false.
  return query["RECORDS"].AsInt() > 0 && query["COVERS"].AsInt() == 0;
}
