/*
 * Drives the documents window directly, through SyncPrilohy and its buttons, and checks what they
 * show and store. The fixture moves application 3 from PRIHLASKA to AUCHA, copying before it
 * deletes, and gives it attachment 91, while application 1 stays and has 92. The program variant
 * and the rights are global, so they are set before a window is built, and the variant is changed
 * again at the end.
 */
#include "domain/requests/incoming_documents.h"

#include <doctest/doctest.h>

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "shell/program_variant.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Of application 3, which is in the archive, and of 1, which is not.
static const QString kAppealedDocuments = R"(
  insert into AUCHA (UIDENT, UOIDENT, UFAK, UDRUH, UFST, UOBOR, UFID, USKR, USPIS)
  select UIDENT, UOIDENT, UFAK, UDRUH, UFST, UOBOR, UFID, USKR, 'O' from PRIHLASKA where UIDENT = 3;
  delete from PRIHLASKA where UIDENT = 3;
  update UZADOSTI set VADAPODPIS = 'A', VADAPREDODV = 'A', VYSLEDEKPR = 'X', PREZKUM = 'A' where ID = 1;
  insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPTYPS, UPPNAZEVS, UPZADOST, UPPARENT) values (91, 3, '2027', 'ODVROZ', 'pdf', 'odvolani', 1, 91);
  insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPTYPS, UPPNAZEVS) values (92, 1, '2027', 'DSS', 'pdf', 'maturita'))";

TEST_CASE("incoming documents in the appeals program: archived applications, their appeal and its defects") {
  TestHouse house(kAppealedDocuments);
  ShownMessages said({ "Ano" });
  ChooseVariant(RunningProgram = 'O');
  CurrentRights.akOdvolani = 2;
  LoadCodeListMetadata("TUCHAZEC");
  // Level 1 checks only what is visible. The database is changed in the pass for level 3, which is
  // the last, so no other pass sees the changes.
  for (const int level : { 1, 3 }) {
    CAPTURE(level);
    CurrentRights.akUchPrezk = level;
    TFDokumenty window;
    window.SyncPrilohy("3");
    CHECK(window.Column("UPPID") == "91");
    CHECK(window.btnVyzva.Visible() == (level == 3));
    CHECK_FALSE((window.btnPDFZadost.Visible() || window.btnVratitNaPodat.Visible() || window.bOver.Visible() ||
                 window.chkVADAPREDODV.Visible()));
    if (level == 1) continue;
    CHECK((window.btnVyzva.Enabled() && window.btnOpravaZadosti.Enabled() && window.BtnVyzvoP.Enabled()));
    house.Run("update UZADOSTI set VADADUVODY = 'A' where ID = 1");
    // The button follows the new VADADUVODY only after the window has read the request again.
    window.Reopen();
    CHECK_FALSE(window.btnVyzva.Enabled());

    window.bSchval.Click();  // what rests on attachments is the applicant program's
    CHECK(said.Take() == "");
    // Only the attachment on display, 91, is approved; 92 belongs to the other application and
    // stays empty.
    CHECK(house.Rows("select UPSCHVALENO from UPPRILOHA order by UPPID") == QStringList{ "A", "" });
    window.SyncPrilohy("1");
    CHECK(window.Column("UPPID") == "92");
  }
  ChooseVariant(RunningProgram = 'S');
}
