#include "programs/applicant/applicant_window.h"

#include <doctest/doctest.h>

#include "domain/agenda/agenda_list.h"
#include "programs/applicant/window/command_rules.h"
#include "shell/rights.h"
#include "user_hand.h"

static std::string Listed() {
  QStringList keys;
  for (int row = 0; row < FUchazec->QUchaVyber.Count(); ++row) {
    const Dataset::RowScope scope(FUchazec->QUchaVyber, row);
    keys << FUchazec->QUchaVyber["UIDENT"].Text();
  }
  keys.sort();
  return keys.join(' ').toStdString();
}

TEST_CASE("applicant window: the list shows the role's applications, and bulk statements take the rows shown") {
  TestHouse house(kApplications +
                  "; insert into UZADOSTI (UIDENT, TYP, STAV, VYSLEDEKZ) values (802, 'N', '0', 'X')"
                  "; insert into UZADOSTI (UIDENT, TYP, STAV, VYSLEDEKZ) values (804, 'N', '0', 'X')");
  ApplicantWindow window;
  const auto taken = [&] {
    return house.Rows("select UIDENT from NUCHA where " + ShownListCondition() + " order by 1").join(' ').toStdString();
  };
  CHECK(Listed() == "801 802 803");
  CHECK(taken() == Listed());
  CountApplicantChecks();
  CHECK(window->b[1].Enabled());
  CHECK_FALSE(window->b[3].Enabled());
  window->b[1].Click();
  CHECK(Listed() == "802");
  CHECK(taken() == Listed());
  CHECK(window->LidCJmeno.Text() == "Adam Petr");
  window->TZrusVyberSemaforU.Click();
  CHECK(taken() == "801 802 803");

  house.Run("delete from PRIHLASKA where UFAK = '90010'");
  window->NastavActivePage(window->TSInfo);
  window->MObnova.Click();
  CHECK(window->UNotes.ActivePage() == &window->TSVyber);
  CHECK_FALSE(window->TSSkola.TabVisible());
  CHECK_FALSE(window->MStEdit.Enabled());
  CHECK(window->LidCJmeno.Text() == "");
  CHECK(window.Said.Take() == "");
}

TEST_CASE("applicant window: a closed file and a role without the right are not edited, also after another edit") {
  TestHouse house(kApplications);
  ApplicantWindow window;
  LocateApplication(803);
  CHECK_FALSE(window->MStEdit.Enabled());
  house.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 802");  // by a colleague, since the list was read
  window.Edit(802);
  CHECK_FALSE(window->Editing());
  CHECK(window.Said.Take() != "");
  LocateApplication(801);
  house.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 801");
  window->MTisk1PoPrijStud.Click();
  CHECK(window.Said.Take() == "Příkaz nelze provést, spis přihlášky mezitím někdo uzavřel nebo předal.");
  house.Run("update PRIHLASKA set USPIS = 'O' where UIDENT = 801");
  window->MObnova.Click();

  CurrentRights.URec[tbNUCHA] = 3;
  SetUpWindow();
  window.Edit(801);
  REQUIRE(window->Editing());
  CHECK_FALSE(window->MObnova.Enabled());
  CHECK_FALSE(window->Close());
  Press("Esc");
  CHECK_FALSE(window->Editing());
  CHECK(window->MObnova.Enabled());
  CHECK_FALSE(window->MStNovy.Enabled());

  for (const bool writes : { true, false }) {
    CurrentRights.URec.fill(writes ? 15 : 1);
    SetUpWindow();
    window->NastavActivePage(window->TSInfo);
    LocateApplication(801);
    CHECK(window->MPoplatkyPR.Enabled());
    for (const TMenuItem* command :
         { &window->MDoplnChybejiciPoplPR, &window->MDoplnPoplNostri, &window->mniZkontrolovatDS, &window->MTiskRozh,
           &window->MTiskPozv, &window->MHromTiskPrihlProt })
      CHECK_MESSAGE(command->Enabled() == writes, command->Name);
    CHECK(window->TPristupPPR.Enabled() == writes);  // it sends the applicant a mail
  }
}

TEST_CASE(
    "applicant window: when a colleague closes the file and it leaves the list, the command does not reach the next") {
  TestHouse house(kApplications + "; delete from POPLATKY");
  ApplicantWindow window({ "Ano" });
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = { "USPIS = \"O\"" };
  CurrentFilters[tbNUCHA].Zmeneno = true;
  RefreshApplicantSelection({ .Application = 802 });
  house.Run("update PRIHLASKA set USPIS = 'U' where UIDENT = 802");
  window->TUPlatba.OnClick(&window->TUPlatba);  // "Zaplaceno"
  CHECK(window.Said.Take() == "Příkaz nelze provést, spis přihlášky mezitím někdo uzavřel nebo předal.");
  CHECK(house.Value("select count(*) from PRIHLASKA where UPLATBA = 'A'") == "0");
}

TEST_CASE("applicant window: fields follow what is typed, and nothing of it stays after Návrat") {
  TestHouse house(kApplications +
                  "; delete from PSC; insert into PSC (KOD, NAZEV, KROK) values ('60200', 'Brno', '3702')");
  ApplicantWindow window({ "Ano" });
  window.Edit(801, { { "USTATP2", "203" }, { "UZASTAVENEPRIJRIZ", "A" }, { "UPSCF", "60200" } });
  Dataset& row = window->QUcha1;
  row["UPSCP2"].Set("602 00");
  CHECK(row["UPSCP2"].Text() == "60200");
  CHECK(row["UKROKP2"].Text() == "3702");
  CHECK(row["USTATF"].Text() == "203");
  CHECK(row["UDZASTAVENEPRIJRIZ"].Text() == "21.12.2026");
  CHECK(row["UZK3UZN"].Text() == "N");
  row["UVPRPREZKUM"].Set("P");
  CHECK(row["UVPRPREZKUM"].Text() == "X");
  CHECK(window.Said.Take().find("lze nastavit pouze stavy") != std::string::npos);
  window->BUchaCancel.Click();
  CHECK_FALSE(window->Editing());
  CHECK(row["UPSCP2"].IsNull());
}
