/*
 * Removes applications, directly or through the window's menu handlers, and compares the rows and
 * messages that are left. Every case builds its own database from kOpenApplications and further
 * SQL, and only then opens a window on it. The window is given its answers to questions when it is
 * constructed, and what it says gathers in Said until Take reads it. The cases go from single
 * removals, with fees, letters and requests that hang on them, to whole selections, where the
 * applications that stay matter as much as those that go.
 */
#include "programs/applicant/record/application_removal.h"

#include "programs/applicant/record/open_applications.h"
#include "shell/organisation_settings.h"

// Ordered, so that the joined numbers can be compared as one string and a row too many shows as
// well as one too few.
static const QString kLeft = "select UIDENT from PRIHLASKA order by 1";

TEST_CASE("removal: an application goes with what hangs on it, or not at all; one that became a study stays") {
  // Three applications stand for three outcomes: 801 can go, 802 has a study in USIDENT, and 803
  // is stopped with an appeal. The two fees share the PIDENT 801 and differ in TYP, because only
  // one of them belongs to the application.
  TestHouse house(kOpenApplications + R"(
    update PARAMS set PAPOPLATKYPR = 'A';
    update PRIHLASKA set UWEBID = 1 where UIDENT = 801;
    update PRIHLASKA set USIDENT = 1 where UIDENT = 802;
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A', UPREZKUM = 'A' where UIDENT = 803;
    insert into WUCHA (UIDENT, USKR) values (1, '2027');
    insert into WUCHAMAIL (ID, EMAIL, NIA) values (901, 'eva@posta.test', 'x'); insert into PRIHL2WUCHAMAIL (IDU, IDPRIHL) values (901, 1);
    insert into DORUCOVANI (ID, UIDENT, UWEBID, SPSLVYPRAVENI) values (901, 801, null, 'DS'), (902, 801, 1, 'DS');
    insert into NUCHA_ZNAMKY (ZNIDENT, ZNRADEK, ZNSKR) values (801, 1, '2027');
    insert into POPLATKY (ID, PIDENT, TYP, STAV) values (901, 801, 'UPRIZ', 'S');
    insert into POPLATKY (ID, PIDENT, TYP, STAV) values (902, 801, 'SDE', 'S'))");
  ApplicantWindow window({ "Ano" });
  // The click works on the current application, so it has to be located first. Taking the messages
  // here leaves none over for the next check.
  const auto remove = [&](int application) {
    LocateApplication(application);
    window->MStZrus.OnClick(nullptr);
    return window.Said.Take();
  };
  // Columns come back joined by bars, with nothing for a null: "|S|S|1" means UZRUSENO is empty,
  // both fees are in state S and one row is left in NUCHA_ZNAMKY.
  const QString dependants = R"(
    select UZRUSENO, a.STAV, b.STAV, (select count(*) from NUCHA_ZNAMKY where ZNIDENT = 801)
      from WUCHA, POPLATKY a, POPLATKY b where a.ID = 901 and b.ID = 902)";
  CHECK(remove(802).c_str() == doctest::Contains("je již převedena do Studenta"));
  CHECK(remove(803).c_str() == doctest::Contains("bylo k ní podáno odvolání"));
  // Without the table under its name, a statement of the removal fails and the exception reaches
  // the caller. The dependants must then read as before, so what was changed up to that point has
  // to be undone.
  house.Run("alter table IMAT2USA rename to AWAY");
  CHECK_THROWS_AS(remove(801), Error);
  CHECK(house.Rows(dependants) == QStringList{ "|S|S|1" });
  house.Run("alter table AWAY rename to IMAT2USA");
  CHECK(remove(801).ends_with("Akce úspěšně dokončena"));
  CHECK(house.Rows(dependants) == QStringList{ "A|O|S|0" });  // the other fee is of the study with that number
  CHECK(house.Rows(kLeft).join(' ') == "802 803 804 805");
  // He has proved who he is: what he has got on the web is still his, but no letter that waits is sent.
  CHECK(house.Rows("select UIDENT, STAV, SPSLVYPRAVENI from DORUCOVANI where ID > 900 order by ID") ==
        QStringList{ "801|S|", "||DS" });
}

TEST_CASE(
    "removal: what was paid is named and free again, but for the recognition of education, which another application takes") {
  // Each fee gets a pairing in FISMEZI whose ID_DLUH is the fee's own ID, so the pairings left at
  // the end tell which payment was freed. Fee 1 goes with the request for recognition, fee 2 is
  // the application's own, and fee 3 differs from it by VYROZUMENI 'S'.
  TestHouse house(kOpenApplications + R"(; delete from POPLATKY;
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (1, 811, 801, '25');
    insert into POPLATKY (ID, PIDENT, TYP, STAV, UHRAZENO, VYROZUMENI) values (1, 801, 'XNOSTRI', 'F', 700, 'U');
    insert into POPLATKY (ID, PIDENT, TYP, STAV, UHRAZENO, VYROZUMENI) values (2, 801, 'WKURZ', 'F', 7500, 'U');
    insert into POPLATKY (ID, PIDENT, TYP, STAV, UHRAZENO, VYROZUMENI) values (3, 801, 'XKURZ', 'F', 300, 'S');
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, POUZITO, DSPAROVANI, ZDROJ)
    select ID, '90010', ID, UHRAZENO, sysdate, 'PAROVANI_RUCNI' from POPLATKY)");
  ApplicantWindow window({ "Ano" });
  LocateApplication(801);
  window->MStZrus.OnClick(nullptr);
  const std::string said = window.Said.Take();
  CHECK(said.find("přípravný kurz 7500 CZK") != std::string::npos);
  // The blank after 700 ties it to an amount followed by its currency, so that the digits inside a
  // longer number do not count.
  for (const char* stays : { "300", "700 " }) CHECK(said.find(stays) == std::string::npos);
  // One request is joined to all three fees, hence 805 in each row. Fee 1 has moved from 801 to
  // 805 and stays paid, fee 2 is in state O, and fee 3 keeps its number and state.
  CHECK(house.Rows("select PIDENT, PUIDENT, STAV from POPLATKY, VZDELANIPRED where PID = 1 order by ID").join(' ') ==
        "805|805|F 801|805|O 801|805|F");
  CHECK(house.Rows("select ID_DLUH from FISMEZI order by 1").join(' ') == "1 3");
}

TEST_CASE("removal: a request to recognise education that was not charged yet stays with the other application") {
  // There is no fee to lead from the application to the request, so the request itself must be
  // found by PUIDENT. The first passes from 801 to 805, of the same person; the second belongs to
  // somebody else and keeps 802.
  TestHouse house(kOpenApplications + R"(; delete from POPLATKY;
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (1, 811, 801, '25');
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (2, 812, 802, '25'))");
  VymazPrihlasku(801, Removal::Delete);
  CHECK(house.Rows("select PUIDENT from VZDELANIPRED order by PID").join(' ') == "805 802");
}

TEST_CASE("removal: of unpaid applications those go that the list shows, without an open file or any payment") {
  // Apart from 801, each listed application has some reason to stay, such as a part payment of 100
  // (806), a paid course (808) or a request in UZADOSTI (810). For 814 a payment of 800 lies
  // unpaired in FISPRIJ under the same two symbols as its fee.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set USPIS = null where UIDENT in (801, 802, 805);
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA) values (806, 811, '90010', 2, 'N', '2027', 'N');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA, UVPR, UVPRDOPLNOVACI)
    values (807, 811, '90010', 2, 'N', '2027', 'N', '30', 'A');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA) values (808, 811, '90010', 2, 'N', '2027', 'N');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA) values (809, 811, '90010', 2, 'N', '2027', 'N');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA) values (810, 811, '90010', 2, 'N', '2027', 'N');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA) values (811, 811, '90010', 2, 'N', '2027', 'N');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA) values (812, 811, '90010', 2, 'N', '2027', 'N');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA) values (813, 811, '90010', 1, 'B', '2027', 'N');
    update FDOPARAM set DUPLATIDO = date '2026-12-18' where FID = 1;
    update PARAMS set PAPOPLATKYPR = 'A'; delete from POPLATKY where PIDENT > 800;
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'P' where UIDENT = 801;
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA) values (801, 'UPRIZ', 'X', 800), (812, 'UPRIZ', 'X', 800);
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (810, 810, 'R', 'S'), (811, 801, 'R', 'Z');
    insert into POPLATKY (PIDENT, TYP, STAV, VYROZUMENI, ACASTKA, ASPLATNOST) values (811, 'XCZVZ', 'S', 'U', 3000, date '2026-12-31');
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, ASPLATNOST) values (809, 'UPRIZ', 'S', 800, date '2026-12-21');
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, ASPLATNOST) values (813, 'UPRIZ', 'S', 800, date '2026-11-30');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UPLATBA) values (814, 811, '90010', 2, 'N', '2027', 'N');
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, VARS, SPECSYMB) values (814, 'UPRIZ', 'S', 800, '41', '814');
    insert into FISPRIJ (ID, FAKULTA, VAR_SMB, SPEC_SMB, CASTKA) values (814, '90010', '41', '814', 800);
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, UHRAZENO) values (806, 'UPRIZ', 'S', 800, 100);
    insert into POPLATKY (PIDENT, TYP, STAV, ACASTKA, UHRAZENO) values (808, 'WKURZ', 'F', 7500, 7500))");
  SUBCASE("by the faculty's parameter") {}
  SUBCASE("at the faculty that charges without it") {
    house.Run("update PARAMS set PAPOPLATKYPR = null");
    SettingsForTests().FacultyCodeA = "90010";
  }
  // The third one waiting is 813: its fee was due on 30 November, but DUPLATIDO of its field
  // extends that to 18 December. Where only the fee's own date counts, two are left, and the
  // decision on paper keeps 813 from going.
  const char* waiting = "ještě běží lhůta k zaplacení, zůstanou (3×)";
  SUBCASE("at another school, where the due date is the fee's own, and a decision has left on paper") {
    SettingsForTests().UniversityInstallation = "1";
    SettingsForTests().InstallationB = InstallationCode;
    house.Run("insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY) values (813, 'ROZH', sysdate)");
    waiting = "ještě běží lhůta k zaplacení, zůstanou (2×)";
  }
  ApplicantWindow window({ "Ano" });
  // The selection decides what may be removed. 802 has no file either, but belongs to another
  // person and is not listed, so it must survive together with its letter 803.
  QuickSelectionWhere = "UOIDENT = 811";
  RefreshApplicantSelection();
  // The resolution on 801 was delivered 15 days ago, which is still within the time for an appeal,
  // so the first click keeps it. Moved to 16 days, the time has run out and 801 is the one
  // application to go.
  house.Run(R"(
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KDY, DATUMODESLANI, DATUMDORUCENI)
    values (801, 801, 'USNENP', sysdate - 20, sysdate - 20, sysdate - 15);
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, SPSLVYPRAVENI) values (802, 801, 'POZV', 'DS'), (803, 802, 'POZV', 'DS'))");
  window->MHromMazNezaplPrihl.OnClick(nullptr);
  CHECK(window.Said.Take().c_str() == doctest::Contains("běží lhůta k odvolání, zůstanou (1×)"));
  house.Run("update DORUCOVANI set DATUMDORUCENI = sysdate - 16 where ID = 801");
  window->MHromMazNezaplPrihl.OnClick(nullptr);
  const std::string said = window.Said.Take();
  CHECK(said.c_str() == doctest::Contains("Bude smazána 1 přihláška."));
  CHECK(said.c_str() == doctest::Contains(waiting));
  CHECK(said.c_str() == doctest::Contains("mohou být zaplacené (nespárovaná platba, doklad), zůstanou (1×)"));
  CHECK(house.Rows(kLeft).join(' ') == "802 803 804 805 806 807 808 809 810 811 812 813 814");
  CHECK(house.Rows("select STAV, SPSLVYPRAVENI from DORUCOVANI where ID in (802, 803) order by ID") ==
        QStringList{ "S|", "|DS" });
}

TEST_CASE("removal: stopped applications go into the archive once their file is closed") {
  // Of the stopped ones just 803 can be archived; 806 has an appeal, and the resolution on 807 has
  // no day of delivery. Requests 42 and 44 are copies of 41 and 43, so that one original leaves
  // and the other stays.
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT in (802, 803, 804);
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UZASTAVENEPRIJRIZ, UPREZKUM)
    values (806, 811, '90010', 2, 'N', '2027', 'A', 'A');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, USKR, UZASTAVENEPRIJRIZ) values (807, 811, '90010', 2, 'N', '2027', 'A');
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KDY, DATUMODESLANI) values (807, 807, 'USNEZP', sysdate - 25, sysdate - 25);
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, IDRODIC)
    values (41, 803, 'N', 'X', null), (42, 801, 'N', 'X', 41), (43, 804, 'N', 'X', null), (44, 805, 'N', 'X', 43))");
  ApplicantWindow window({ "Ano" });
  window->MHromArchivZastavenePR.OnClick(nullptr);
  CHECK(window.Said.Take().c_str() == doctest::Contains("Úspěšně zaarchivováno přihlášek: 1/4"));
  CHECK(house.Rows(kLeft).join(' ') == "801 802 804 805 806 807");
  CHECK(house.Rows("select UIDENT, UPRIJMENI from AUCHA where UIDENT > 800") == QStringList{ "803|Zelený" });
  // A copy whose original is in the archive can be decided on its own.
  CHECK(house.Rows("select ID, IDRODIC from UZADOSTI where ID > 40 order by ID") ==
        QStringList{ "41|", "42|", "43|", "44|43" });
}
