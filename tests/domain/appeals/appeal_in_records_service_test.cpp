/*
 * Follows the owner of two documents in the records service while their appeals change hands: by a
 * save in the window, in bulk processing, by a direct hand-over and by cancelling. The steps build
 * on one another, as each starts from the owner and the marks that the previous one left. Owner 55
 * is the rectorate's referent 00099 and 77 the faculty's referent REFP.
 */
#include "domain/appeals/appeal_desk.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/appeals/appeals_list.h"
#include "domain/appeals/bulk_appeals.h"
#include "records_service_in_use.h"
#include "shell/grid_classes.h"
#include "window_hand.h"

TEST_CASE(
    "appeal in the records service: it follows its referent once it is saved, and returned it goes to the faculty's") {
  AppealHouse house('O', { "Ano" }, R"(
    update UPREZKUM set UPDPRIJETI = date '2026-12-05';
    update PRIHLASKA set UREF = 'REFP';
    update REFERENT set SPISOIDOS = '77' where KOD = 'REFP';
    update UZADOSTI set SPSLPODID = 'P' || ID, SPSLPODZDROJ = 'TmapEss';
    update OSOBAUZIV set OIDOS = '55' where OIDENT = 2;
    insert into UCITNUM (UKOD, UOIDENT, UFAKULTA, UAKTIVNI) values ('00099', 2, '90000', 'T');
    insert into UPPRILOHA (UPPID, UPUIDENT, UPPAPLIKACE, UPSPSLCJ) values (71, 801, 'ODVROZ', 'VQVESK/71'))");
  RecordsServiceInUse service(house.House);
  for (const char* id : { "P801", "P802" }) service.Receive(id, {}, "odvolání");
  const auto owner = [&](const char* id) { return service.Document(id)["VlastniKdo"]; };
  AppealDesk desk;
  // The state XXX keeps the appeal from being saved. The referent has already been typed, yet the
  // document must not move before the save succeeds.
  desk.Edit({ { "UPREFERENT", "00099" }, { "UPSTAT", "XXX" } });
  desk.bOK.Click();
  CHECK(owner("P801") != "55");
  desk.Edit({ { "UPSTAT", "203" } });
  desk.bOK.Click();
  REQUIRE_FALSE(desk.EditingAppeal());
  CHECK(owner("P801") == "55");

  house.Said.Take();
  // A published result comes with the return, and the owner changes from 55 to 77. P802 has no
  // owner yet, as nothing has been done with its appeal.
  desk.Edit({ { "UPVRACENONAFAK", "A" }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", QDate(2026, 12, 20) } });
  desk.bOK.Click();
  CHECK(owner("P801") == "77");
  CHECK(owner("P802") == "");
  CHECK(house.Said.Take().c_str() == doctest::Contains("- příchozí: VQVESK/71"));

  // Written straight to the table, the referent reaches no document. It only prepares 902 for the
  // bulk window, where the return is ticked in the grid.
  house.House.Run("update UPREZKUM set UPREFERENT = '00099', UPZVEREJNIT = 'A', UPDVYSLEDEK = date '2026-12-20'");
  const InWindow grid("FHromPre", [](TForm& form) {
    Dataset& rows = *Named<DataGrid>(form, "GUPHrom").Data();
    REQUIRE(rows.Locate({ "UPID" }, { "902" }));
    rows.Edit();
    rows["UPVRACENONAFAK"].Set("A");
    rows.SettleEdit();
  });
  ShowBulkAppealProcessing();
  CHECK(owner("P802") == "77");

  // The document is given back to the rectorate's referent first, so that the 77 checked at the
  // end can only come from the cancelling.
  HandAppealToReferent("802", "00099");
  CHECK(owner("P802") == "55");
  const InWindow list("FPrezkum", [](TForm& form) {
    REQUIRE(Named<TDBGrid>(form, "GPrez").Data()->Locate({ "UPUIDENT" }, { "802" }));
    Click(form, "BStorno");
  });
  // The bulk return has set this mark, and the list leaves out returned appeals, so without
  // clearing it the handler would not find 802.
  house.House.Run("update UPREZKUM set UPVRACENONAFAK = null where UPID = 902");
  ShowAppealsList();
  CHECK(owner("P802") == "77");
}
