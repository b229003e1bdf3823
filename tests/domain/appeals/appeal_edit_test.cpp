/*
 * Runs the OK button of an appeal window against a test database and checks what is refused, what
 * is asked and what ends up stored. A case sets up an AppealHouse with the answers to expected
 * questions and extra SQL, opens an AppealDesk on applicant 801, types values with Edit and clicks
 * bOK. A refused or declined save leaves EditingAppeal true, so that flag together with the text
 * from Said shows the outcome. Said.Take also empties the collected text, so it is read once after
 * each click. The later cases look beyond the appeal row at the application, the request and the
 * documents waiting for dispatch, since a published decision has to change them together.
 */
#include <QScopedValueRollback>

#include "all_or_nothing.h"
#include "domain/appeals/appeal_desk.h"
#include "domain/appeals/appeal_record.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "shell/organisation_settings.h"

// The decision date typed in most cases. It lies after the receipt date set below, because a
// decision may not precede the receipt.
static const QDate kDay(2026, 12, 20);
// Gives the appeals what a save in the appeals program insists on: a receipt date, an existing
// clerk and a reason. Without it the cases would stop at "Vyplňte" before reaching their own rule.
// It ends without a semicolon, so additions have to begin with one.
static const QString kReceived = R"(
  update UPREZKUM set UPDPRIJETI = date '2026-12-05', UPREFERENT = (select min(KOD) from ZAM_BEZ_RC);
  insert into UPREZKUM2DUVODY (UPDUPID, UPDDUVOD) values (901, '1'), (902, '1'))";

TEST_CASE("appeal: what is missing or contradicts is said, and the edit goes on with all that was typed") {
  AppealHouse house('O', {}, kReceived);
  AppealDesk desk;
  // Each entry starts from a valid appeal and breaks one rule. With receipt at the faculty on 5
  // December 2026, a VESK receipt on 4 December is too early, and one on 20 December 2027 lies in
  // the future.
  const std::pair<QVariantMap, const char*> cases[] = {
    { { { "UPSTAT", "XXX" } }, "Stát - nesprávná hodnota." },
    { { { "UPVYSLEDEK", "A" } }, "Vyplňte datum rozhodnutí." },
    { { { "UPIRNENI", "A" }, { "UPVYSLEDEK", "A" }, { "UPDVYSLEDEK", kDay } }, "nelze jej vyřídit kladně" },
    { { { "UPIRNENI", "A" }, { "UPVYRAZEN", "A" }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } },
      "opravdu jej chcete zveřejnit" },
    { { { "UPDPRIJETI", {} } }, "Vyplňte:\nDatum přijetí na fakultu" },
    { { { "UPDPRIJETIVESK", QDate(2026, 12, 4) } }, "Datum přijetí na VESK: nesprávně vyplněné datum." },
    { { { "UPDPRIJETIVESK", QDate(2027, 12, 20) } }, "20.12.2027 - datum nesmí být v budoucnosti." },
    { { { "UPREFERENT", "XXX" } }, "Referent - nesprávná hodnota." },
    { { { "UPREFERENT", {} }, { "UPDVYSLEDEK", kDay } }, "Vyplňte:\nReferent" },
    { { { "UPDVYSLEDEK", QDate(2020, 1, 1) } }, "Datum rozhodnutí nesmí předcházet přijetí odvolání." },
    { { { "UPVRACENONAFAK", "A" } }, "Výsledek odvolání není zveřejněn" },
    { { { "UPVRACENONAFAK", "A" }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } },
      "Rozhodnutí o odvolání ještě nebylo odesláno.\n\nVráceno na fakultu - jedná se o nevratnou akci." },
  };
  for (const auto& [typed, expected] : cases) {
    desk.Edit(typed);
    desk.bOK.Click();
    CHECK(house.Said.Take().c_str() == doctest::Contains(expected));
    REQUIRE(desk.EditingAppeal());
    // The typed columns must still count as changed, since a refused save may not throw away the
    // clerk's work.
    for (const QString& column : typed.keys()) CHECK(desk.QUPrezkum[column].Changed());
    // Dropping the typed values here keeps the mistake of one entry from showing up in the message
    // of the next.
    desk.GiveUp();
    desk.QUPrezkum.Edit();
  }
  // An empty UPKDO shows that none of the refused saves reached the stored row.
  CHECK(house.Stored("UPKDO") == "");
}

static void CheckAskedWhileCalled(const QString& call) {
  // The summons was delivered five days before the house's current day, so the time to answer it
  // is still running when the window opens.
  AppealHouse house('O', {},
                    kReceived + QString(R"(;
    update UZADOSTI set VADADUVODY = 'A';
    insert into DORUCOVANI (UIDENT, ID_ZADOSTI, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)
    values (801, 801, '%1', trunc(sysdate) - 6, trunc(sysdate) - 5))")
                                    .arg(call));
  AppealDesk desk;
  // The refusal is asked about and stays open, so the second round types the grant over the same
  // edit. A grant needs no question and is saved.
  for (const auto& [result, asked] : { std::pair("N", true), { "A", false } }) {
    desk.Edit({ { "UPVYSLEDEK", result }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } });
    desk.bOK.Click();
    const std::string said = house.Said.Take();
    CHECK_MESSAGE((said.find("Opravdu chcete výsledek zveřejnit už teď") != std::string::npos) == asked, said);
    CHECK(desk.EditingAppeal() == asked);
  }
  // The grant was saved in the round before, so the row is put back to an undated, unpublished
  // refusal, and the window has to load it again before the next edit.
  house.House.Run("update UPREZKUM set UPVYSLEDEK = 'N', UPZVEREJNIT = 'N', UPDVYSLEDEK = null");
  desk.ShowAppeal("801");
  // Dating the refusal without publishing it has a question of its own, since the date alone
  // already says that nobody waited for the answer.
  desk.Edit({ { "UPDVYSLEDEK", kDay } });
  desk.bOK.Click();
  CHECK(house.Said.Take().c_str() == doctest::Contains("Opravdu chcete rozhodnout dřív"));
  CHECK(desk.EditingAppeal());
  desk.GiveUp();
  house.House.SetNow("2027-01-20 10:00:00");  // the days to comment are over by now
  desk.Edit({ { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } });
  desk.bOK.Click();
  // The period is over on the new day, but the typed 20 December 2026 still falls inside it, so
  // the date itself is questioned.
  const std::string said = house.Said.Take();
  CHECK_MESSAGE(said.find("Datum rozhodnutí spadá do lhůty") != std::string::npos, said);
  desk.GiveUp();
  house.House.Run("update UPREZKUM set UPDVYSLEDEK = date '2026-12-20'");  // whoever dated it was asked then
  // A new window reads the date as already stored. Publishing alone then changes nothing that has
  // to be asked about, and the save goes through.
  AppealDesk later;
  later.Edit({ { "UPZVEREJNIT", "A" } });
  later.bOK.Click();
  CHECK(house.Said.Take() == "");
  CHECK(!later.EditingAppeal());
}

TEST_CASE("appeal: whoever dates or publishes a refusal while the appellant may still comment or mend it is asked") {
  for (const char* call : { "VYZVOP", "VYZVOO" }) CheckAskedWhileCalled(call);
  // The same summons as in the second call, but VADADUVODY is not set on the request, so the
  // refusal can be published without a question.
  AppealHouse mended('O', {}, kReceived + R"(;
    insert into DORUCOVANI (UIDENT, ID_ZADOSTI, TYPSOUBORU, DATUMODESLANI, DATUMDORUCENI)
    values (801, 801, 'VYZVOO', trunc(sysdate) - 6, trunc(sysdate) - 5))");
  AppealDesk desk;
  desk.Edit({ { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } });
  desk.bOK.Click();
  CHECK(mended.Said.Take() == "");
}

TEST_CASE("appeal: whoever publishes a decision on one that was granted or withdrawn at the faculty is asked") {
  AppealHouse house('O', {}, kReceived);
  AppealDesk desk;
  // The first two rounds end with a question and leave the edit open. The third marks the appeal
  // as withdrawn, which explains what the faculty entered, so it saves without asking.
  for (const auto& [faculty, withdrawn, asked] :
       { std::tuple("D", "N", true), { "S", "N", true }, { "S", "A", false } }) {
    house.House.Run(QString("update PRIHLASKA set UVPRPREZKUM = '%1' where UIDENT = 801").arg(faculty));
    desk.Edit({ { "UPZPETVZETI", withdrawn }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } });
    desk.bOK.Click();
    CHECK((house.Said.Take().find("Fakulta mezitím zapsala") != std::string::npos) == asked);
    CHECK(desk.EditingAppeal() == asked);
  }
}

TEST_CASE(
    "appeal: whoever refuses one on its merits is asked when points or documents have changed since the decision") {
  const std::string points = "změnila uchazeči body", documents = "dodal chybějící podklady";
  // The fields are: lodged late, the faculty's result code, what changes afterwards, and the
  // question expected. Points count for result 20 unless the appeal is refused as late, and
  // writing 11 over 11 is no change. The missing documents count for result 10 but not for 20.
  for (const auto& [late, result, change, asked] : { std::tuple("N", "20", "UZK1 = 50", points),
                                                     { "N", "20", "UZK1 = 11", "" },
                                                     { "A", "20", "UZK1 = 50", "" },
                                                     { "N", "10", "UPODKLADY = 'A'", documents },
                                                     { "N", "20", "UPODKLADY = 'A'", "" } }) {
    AppealHouse house('O', { "Ne" },
                      kReceived + QString(R"(;
      update PRIHLASKA set UZK1 = 11, UVPR = '%1', UVZDELANI = 'A', UPODKLADY = 'N';
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, KDY, DATUMODESLANI, STORNO) values (801, 'ROZH', sysdate, sysdate, 'N'))")
                                      .arg(result));
    // The clock has to move on between the decision and the change; with the same time on both,
    // the change would not stand out as later.
    house.House.SetNow("2026-12-28 08:00:00");
    house.House.Run(QString("update PRIHLASKA set %1").arg(change));
    AppealDesk desk;
    desk.Edit({ { "UPIROPOZD", late }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } });
    desk.bOK.Click();
    const std::string said = house.Said.Take();
    // An empty expected text is found in any message, so for the entries without a question it is
    // the check of the open edit that decides.
    CHECK_MESSAGE(said.find(asked) != std::string::npos, said);
    CHECK(desk.EditingAppeal() == !asked.empty());
  }
}

TEST_CASE("appeal: whoever refuses one against a decision that the faculty has cancelled is asked") {
  // The appeal came on 10 December against UZ/1 of 1 December. A newer decision of 30 December
  // leaves UZ/1 as the one appealed against, so its state 'S' raises the question. One of 2
  // December precedes the appeal and takes the place of UZ/1, so nothing is asked. A grant is not
  // asked about either.
  for (const auto& [state, newer, granted, asked] : { std::tuple("S", "2026-12-30", "N", true),
                                                      { "S", "2026-12-02", "N", false },
                                                      { "", "2026-12-30", "N", false },
                                                      { "S", "2026-12-30", "A", false } }) {
    AppealHouse house('O', { "Ne" },
                      kReceived + QString(R"(;
      update UPREZKUM set UPDPRIJETI = date '2026-12-10';
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI, STAV, STORNO, CJ)
      select 801, 'ROZH', date '2026-12-01', '%1', 'N', 'UZ/1' from DUAL union all
      select 801, 'ROZH', date '%2', null, 'N', 'UZ/2' from DUAL)")
                                      .arg(state, newer));
    AppealDesk desk;
    desk.Edit({ { "UPVYSLEDEK", granted }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } });
    desk.bOK.Click();
    const std::string said = house.Said.Take();
    CHECK_MESSAGE((said.find("UZ/1, proti kterému odvolání směřuje, fakulta stornovala") != std::string::npos) == asked,
                  said);
  }
}

TEST_CASE("appeal: it is saved with its published result, its request and its reasons, or not at all") {
  AppealHouse house('O', { "Ano" }, kReceived + "; update UPREZKUM set UPZVEREJNIT = null");  // as older ones have it
  AppealDesk desk;
  // About 5,700 characters with a line break near the start, so that a text of several pages has
  // to come back unchanged.
  const QString pages = "Odvolání se zamítá.\r\n" + QString("Dlouhé odůvodnění. ").repeated(300).trimmed();
  const int refused = CheckAllOrNothing(
      house.House,
      { .Row = desk.QUPrezkum,
        .Type =
            [&] {
              // Typing has to start from the stored row each time, so an edit that a failed save
              // left open is dropped and the appeal is loaded again.
              if (desk.EditingAppeal()) desk.GiveUp();
              desk.ShowAppeal("801");
              desk.Edit(
                  { { "UPDVYSLEDEK", kDay }, { "UPZVEREJNIT", "A" }, { "UPVYSLEDEK", "A" }, { "UIODUVOD", pages } });
            },
        .Save = [&] { desk.bOK.Click(); } });
  CHECK(refused > 3);
  // The grant reaches application 801 and its request only; 802 keeps 'X' and 'N', and the other
  // requests stay empty.
  CHECK(house.House.Rows("select UVPRPREZKUM, UPRIJAT from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "R|A", "X|N" });
  CHECK(house.House.Rows("select VYSLEDEKZ from UZADOSTI order by ID") == QStringList{ "S", "", "" });
  CHECK(house.Stored("UIODUVOD") == pages);
  CHECK(house.Stored("UPVYSLEDEK, UPKDO", 902) == "N|");

  // Each entry pairs the typed flags with the expected request result and published appeal result.
  // UPZVEREJNIT is still 'A' from the save above, so the first four are published. The fifth
  // withdraws the publication, which resets the application to 'X' but leaves the request at 'Z';
  // only clearing the decision date resets the request too.
  const std::pair<QVariantMap, const char*> others[] = {
    { { { "UPZRUSENOVPR", "A" } }, "X|Z" }, { { { "UPZPETVZETI", "A" } }, "K|S" },
    { { { "UPMAVADY", "A" } }, "K|S" },     { {}, "Z|N" },
    { { { "UPZVEREJNIT", "N" } }, "Z|X" },  { { { "UPZVEREJNIT", "N" }, { "UPDVYSLEDEK", {} } }, "X|X" },
  };
  for (const auto& [typed, stored] : others) {
    QVariantMap row{ { "UPVYSLEDEK", "N" }, { "UPZRUSENOVPR", "N" }, { "UPZPETVZETI", "N" }, { "UPMAVADY", "N" } };
    // Inserting a map overwrites equal keys, so the typed values win over the plain refusal and
    // the flags of the previous round are cleared.
    row.insert(typed);
    desk.Edit(row);
    desk.bOK.Click();
    CHECK(house.House.Value("select VYSLEDEKZ || '|' || UVPRPREZKUM from UZADOSTI z join PRIHLASKA p on p.UIDENT = "
                            "z.UIDENT where p.UIDENT = 801") == stored);
  }
  // The last entry removed the decision date, and the date copied to the request must go with it.
  CHECK(house.House.Value("select DVYSLEDEKZ from UZADOSTI where UIDENT = 801") == "");
}

TEST_CASE(
    "appeal: its stored decision does not leave once it says something else, also when the appeal is lodged again") {
  // Each application above 800 gets a stored decision whose ID equals its UIDENT. Then 801 gets
  // two attached files, 811 and 812, and 802 gets the correction 813, to show that a change to one
  // appeal leaves the other's documents alone.
  const QString decisions = R"(;
    update UPREZKUM set UPDVYSLEDEK = date '2026-12-18', UIODUVOD = 'Pozdě';
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KLADNEROZH, STORNO, REKTORATNI)
    select UIDENT, UIDENT, 'ROZHOD', 'N', 'N', 'A' from PRIHLASKA where UIDENT > 800;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, STORNO, REKTORATNI, IMPORTFILENAME)
    values (811, 801, 'ROZHOD', 'N', 'A', 'zruseni.pdf'), (812, 801, 'ROZHO2', 'N', 'A', 'oprava.pdf'),
           (813, 802, 'ROZHO2', 'N', 'A', 'oprava.pdf'))";
  // The flag says whether decision 801 may still be sent. A note and publication leave its content
  // as it was; lateness, a new date, annulment, another representative and cancellation do not.
  const std::pair<QVariantMap, bool> cases[] = {
    { { { "UPPOZNAMKA", "x" }, { "UPZVEREJNIT", "A" } }, true },
    { { { "UPIROPOZD", "A" } }, false },
    { { { "UPDVYSLEDEK", kDay } }, false },
    { { { "UPZRUSENOVPR", "A" } }, false },
    { { { "UPMTYPOSOBY", "2" }, { "UPMJMENOZAST", "JUDr. Paragraf" } }, false },
    { { { "UPVRACENONAFAKST", "A" } }, false },
  };
  for (const auto& [typed, leaves] : cases) {
    AppealHouse house('O', { "Ano" }, kReceived + decisions);
    AppealDesk desk;
    desk.Edit(typed);
    desk.bOK.Click();
    INFO(house.Said.Take());
    REQUIRE_FALSE(desk.EditingAppeal());
    // Cancelling clears the result on the request. The appeal is then lodged again and dated, so
    // that the old document is held for what it says and not merely because a date is missing.
    if (typed.contains("UPVRACENONAFAKST")) {
      CHECK(house.House.Rows("select VYSLEDEKZ, DVYSLEDEKZ from UZADOSTI where UIDENT = 801") == QStringList("X|"));
      CreateAppealRecord(801);
      house.House.Run("update UPREZKUM set UPDVYSLEDEK = date '2026-12-20' where UPUIDENT = 801");
    }
    CHECK(ObstacleToDispatch(801).isEmpty() == leaves);
    // Else one that is written by hand and takes its place would be held, too.
    CHECK((house.House.Value("select KLADNEROZH from DORUCOVANI where ID = 801") == "X") == !leaves);
    // A correction may not go out before the decision it corrects. Once the insert below adds a
    // sent decision, this obstacle has to disappear.
    CHECK(ObstacleToDispatch(813) == "Rozhodnutí o odvolání, které písemnost opravuje, ještě nebylo odesláno.");
    house.House.Run(R"(
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, REKTORATNI, DATUMODESLANI)
      select UIDENT, 'ROZHOD', 'N', 'A', sysdate from PRIHLASKA where UIDENT in (801, 802))");
    // Nobody but the clerk knows what a file says, until the whole appeal has ended.
    for (const int file : { 811, 812 }) CHECK(ObstacleToDispatch(file).isEmpty() != typed.contains("UPVRACENONAFAKST"));
    for (const int other : { 802, 813 }) CHECK(ObstacleToDispatch(other) == "");
  }
}

TEST_CASE("appeal: the decision that it annuls goes before it is sent, but refuses on where it has left on paper") {
  // With the first setting the waiting decision 81 is removed and the applicant is admitted; with
  // the second it stays and the applicant remains refused. Document 82 belongs to another
  // applicant and survives both.
  for (const auto& [university, left, admitted] :
       { std::tuple("90000", QStringList{ "82|N" }, "A"), { "1", { "81|N", "82|N" }, "N" } }) {
    AppealHouse house('O', { "Ano" }, kReceived + R"(;
      update PRIHLASKA set UVPR = '10', UVZDELANI = 'A', UPODKLADY = 'A' where UIDENT = 801;
      update PARAMS set PAUCHDPODKLADY = date '2026-12-01';
      insert into DOCY (DOCID, DOCTYP) values (81, 'ROZH'), (82, 'ROZH');
      insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, DOCYID, STORNO, KLADNEROZH, KDY)
      values (81, 801, 'ROZH', 81, 'N', 'N', date '2026-12-04'), (82, 802, 'ROZH', 82, 'N', 'N', date '2026-12-04'))");
    // The setting is shared by the whole program, so the rollback restores it at the end of each
    // round, even when a REQUIRE ends the case early.
    const QScopedValueRollback kept(SettingsForTests().UniversityInstallation, QString(university));
    AppealDesk desk;
    desk.Edit({ { "UPZRUSENOVPR", "A" }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } });
    desk.bOK.Click();
    REQUIRE_MESSAGE(!desk.EditingAppeal(), house.Said.Take());
    CHECK(house.House.Rows("select ID, STORNO from DORUCOVANI where ID in (81, 82) order by ID") == left);
    CHECK(house.House.Value("select UPRIJAT from PRIHLASKA where UIDENT = 801") == admitted);
  }
}

TEST_CASE("appeal: nothing is published once the file of its archived application is closed") {
  AppealHouse house('O', { "Ano" }, kReceived);
  AppealDesk desk;
  desk.Edit({ { "UPDVYSLEDEK", kDay }, { "UPZVEREJNIT", "A" } });
  // While the edit is open the application moves to the archive table and its live row disappears.
  // The check on the closed file therefore has to find it in AUCHA as well.
  house.House.Run("insert into AUCHA (UIDENT, USPIS) values (801, 'U'); delete from PRIHLASKA where UIDENT = 801");
  desk.bOK.Click();
  CHECK(house.Said.Take().c_str() == doctest::Contains("Spis mezitím někdo uzavřel"));
}

TEST_CASE("appeal: once a colleague has cancelled or returned it, an edit begun before publishes nothing") {
  AppealHouse house('O', { "Ano" }, kReceived);
  {
    AppealDesk desk;
    desk.Edit({ { "UPDVYSLEDEK", kDay }, { "UPZVEREJNIT", "A" } });
    // Only the application changes here, not the appeal row, so the save has to look at the state
    // of the file itself to notice it.
    house.House.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 801");
    desk.bOK.Click();
    CHECK(house.Said.Take().c_str() == doctest::Contains("Spis mezitím někdo uzavřel"));
    CHECK(desk.EditingAppeal());
    house.House.Run("update PRIHLASKA set USPIS = 'O' where UIDENT = 801");
  }
  const std::pair<const char*, const char*> cases[] = { { "UPVRACENONAFAK", "vrátil na fakultu" },
                                                        { "UPNEPLATNY", "stornoval" } };
  for (const auto& [column, expected] : cases) {
    AppealDesk desk;
    desk.Edit({ { "UPDVYSLEDEK", kDay }, { "UPZVEREJNIT", "A" }, { "UIODUVOD", "Odvolání se zamítá." } });
    house.House.Run(QString("update UPREZKUM set %1 = 'A' where UPID = 901").arg(column));
    desk.bOK.Click();
    CHECK(house.Said.Take().c_str() == doctest::Contains("Záznam mezitím změnil jiný uživatel."));
    // The first click reports that a colleague changed the row and keeps the edit. The second gets
    // past that report and meets the rule against publishing an appeal that was returned or
    // cancelled.
    desk.bOK.Click();
    CHECK(house.Said.Take().c_str() == doctest::Contains(expected));
    CHECK(desk.EditingAppeal());
    CHECK(desk.Editor.Text() == "Odvolání se zamítá.");
    // The appeal is made editable again for the next round. UPNEPLATNY needs no such reset because
    // it comes last.
    house.House.Run("update UPREZKUM set UPVRACENONAFAK = null where UPID = 901");
  }
  // Still 'X' after the closed file and both changes by a colleague: none of the clicks published
  // a result.
  CHECK(house.House.Value("select UVPRPREZKUM from PRIHLASKA where UIDENT = 801") == "X");
}

TEST_CASE("appeal: excluding it ends its publication once, and whoever insists is asked") {
  AppealHouse house('O', { "Ano" },
                    kReceived + "; update UPREZKUM set UPZVEREJNIT = 'A', UPDVYSLEDEK = date '2026-12-20'");
  AppealDesk desk;
  desk.Edit({ { "UPIRNENI", "A" } });
  // Typing through the dataset never leaves the checkbox, so its exit handler is called by hand.
  // It is what withdraws the publication and says so.
  desk.chbNeniOdvolani.OnExit(&desk.chbNeniOdvolani);
  CHECK(house.Said.Take().c_str() == doctest::Contains("bylo zrušeno zveřejnění na webu"));
  CHECK(desk.QUPrezkum["UPZVEREJNIT"].Text() == "N");
  // Whoever publishes again after that is no longer overruled, only asked. The answer "Ano" lets
  // the save through, and it is the only one recorded.
  desk.Edit({ { "UPZVEREJNIT", "A" } });
  desk.bOK.Click();
  CHECK(house.Said.Take().c_str() == doctest::Contains("opravdu jej chcete zveřejnit"));
  CHECK(desk.Saves == std::vector{ SavedAppeal::ResultChanged });
  CHECK(house.House.Rows("select UVPRPREZKUM from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "I", "X" });
}

TEST_CASE("appeal: returned to the faculty it can only be read; cancelled, it can be lodged again") {
  AppealHouse house('O', { "Ano" }, kReceived + "; update UZADOSTI set PREDANO = 'A'");
  AppealDesk desk;
  // The test framework runs the case anew for each subcase, so both start from a fresh house with
  // an unreturned, valid appeal.
  SUBCASE("returned") {
    desk.Edit({ { "UPVRACENONAFAK", "A" }, { "UPZVEREJNIT", "A" }, { "UPDVYSLEDEK", kDay } });
    desk.bOK.Click();
    CHECK(desk.Saves == std::vector{ SavedAppeal::Returned });
    CHECK(desk.HasAppeal());
    CHECK_FALSE(desk.MayEditAppeal());
    // The appeal can still be shown, so editing has to be refused by the call itself and not only
    // by what the window offers.
    CHECK_THROWS_AS(desk.EditAppeal(), Error);
  }
  SUBCASE("cancelled") {
    desk.Edit({ { "UPVRACENONAFAKST", "A" } });
    desk.bOK.Click();
    CHECK(desk.Saves == std::vector{ SavedAppeal::Cancelled });
    CHECK(ValidAppeal("801").Empty());
    // Only applicant 801 loses the mark of being handed over; the other applications and requests
    // keep theirs.
    CHECK(house.House.Rows("select UPREZKUMPREDAN from PRIHLASKA where UIDENT > 800 order by UIDENT") ==
          QStringList{ "N", "A", "A" });
    CHECK(house.House.Rows("select PREDANO from UZADOSTI order by ID") == QStringList{ "N", "A", "A" });
    CHECK_FALSE(ValidAppeal("802").Empty());
    CHECK_THROWS_AS(desk.EditAppeal(), Error);  // a colleague's list still shows it
    // The refused edit must not have created a new appeal on the way. That happens only through
    // the explicit call that follows, which gives the record another UPID.
    CHECK(ValidAppeal("801").Empty());
    CreateAppealRecord(801);
    desk.ShowAppeal("801");
    CHECK(desk.QUPrezkum["UPID"].Text() != "901");
    CHECK(desk.MayEditAppeal());
  }
}

TEST_CASE("appeal: a temporary worker enters its papers, and nothing of the decision") {
  AppealHouse house('O', {}, kReceived);
  // The right is lowered before the window opens, because the fields are locked according to it.
  CurrentRights.akUchPrezk = 1;
  AppealDesk desk;
  desk.Edit();
  const auto open = [&](const char* column) { return !desk.QUPrezkum[column].ReadOnly; };
  // Receipt, sheet count and notes are open to this right, while the faculty's receipt date, the
  // clerk and whatever belongs to the decision, including its text, stay locked.
  for (const char* column : { "UPDPRIJETIVESK", "UPPOCETLISTU", "UPMDS", "UPZKONTROLOVANO2", "UPPOZNAMKA" })
    CHECK_MESSAGE(open(column), column);
  for (const char* column : { "UPDPRIJETI", "UPREFERENT", "UPDVYSLEDEK", "UPZVEREJNIT", "UPIRNENI", "UPCISLOARCHU" })
    CHECK_FALSE_MESSAGE(open(column), column);
  CHECK(desk.Editor.ReadOnly());
  desk.GiveUp();

  // Appeals of earlier years were excluded without "Nejedná se o odvolání", too.
  house.House.Run("update UPREZKUM set UPVYRAZEN = 'A' where UPID = 901");
  AppealDesk excluded;
  excluded.Edit({ { "UPPOCETLISTU", 4 } });
  // UPVYRAZEN is 'A' without UPIRNENI, a pair that the checks must accept from stored data. Saving
  // the sheet count has to work and leave the exclusion as it was.
  excluded.bOK.Click();
  CHECK(house.Stored("UPPOCETLISTU, UPVYRAZEN") == "4|A");
}

TEST_CASE("appeal: in the applicant program receipt dates may be missing, and only the highest right publishes") {
  // Only the clerk is filled in, since a dated decision needs one in this program too. The receipt
  // dates stay as they are, and the save below must not demand them.
  AppealHouse house('U', {}, "update UPREZKUM set UPREFERENT = (select min(KOD) from ZAM_BEZ_RC)");
  CurrentRights.akUchPrezk = 2;
  AppealDesk desk;
  desk.Edit({ { "UPDVYSLEDEK", kDay }, { "UPPOCETLISTU", 4 } });
  // Right 2 may date the decision but not publish it, so the publication field is locked while the
  // date and the sheet count can be typed and saved.
  CHECK(desk.QUPrezkum["UPZVEREJNIT"].ReadOnly);
  CHECK_FALSE(desk.grpVyzvyZI.Visible());
  desk.bOK.Click();
  CHECK_FALSE(desk.EditingAppeal());
  CHECK(house.Stored("UPPOCETLISTU") == "4");
}
