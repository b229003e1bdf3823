/*
 * Writes, withdraws or checks the request kept in CZV_MC_MUNI for one study and its course. Check
 * is meant to run before a graduation is cancelled, and it alone can answer false; the other two
 * change the table and answer true.
 */
#include "domain/rules/microcredentials.h"

#include "common/sql/sql_execution.h"
#include "shell/message_window.h"

bool ProcessMicrocredentialRequest(Microcredential action, Dataset& study) {
  Query request;
  request.Params = { { "SIDENT", study["SIDENT"].Value() }, { "CID", study["SCZV"].Value() } };
  // Revoke and Check see just the request with PLATNY = 1.
  const QString valid = " where SIDENT = :SIDENT and CID = :CID and PLATNY = 1";
  switch (action) {
    case Microcredential::Revoke:
      request.SetSql("update CZV_MC_MUNI set STAV = 'R', STAVKDY = SYSDATE, STAVTXT = 'k revokaci'" + valid);
      ExecQuery(request, { .Execute = true, .Caption = "Zneplatnění žádosti MUNI Brno se nezdařilo" });
      return true;
    case Microcredential::Submit:
      request.SetSql(
          R"(
            insert into CZV_MC_MUNI (SIDENT, CID, CISLOABS, STAV, DZADANI, PLATNY)
            values (:SIDENT, :CID, 0, 'V', sysdate, 1))");
      ExecQuery(request, { .Execute = true, .Caption = "Podání žádosti MUNI Brno se nezdařilo" });
      return true;
    case Microcredential::Check:
      break;
  }
  // State D marks an existing certificate. Without one there is no question to ask; a lookup that
  // fails answers false, as if the user had declined.
  request.SetSql("select 1 POCET from CZV_MC_MUNI" + valid + " and STAV = 'D'");
  if (IsDebugAccount()) SaveDebugSql(request, "ZpracujZadostMC_kontrola cert", "txt");
  if (!ExecQuery(request, { .Caption = "Zjišťování existence certifikátu" })) return false;
  return request.Empty() ||
         AskYesNo(
             "POZOR!\r\nChystáte se zrušit absolvování, ale již existuje\r\ncertifikát o absolvování.\r\nMám pokračovat",
             true);
}
