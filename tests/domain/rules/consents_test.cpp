// Consents of the people in the list, their overview and the e-mails about them.
#include "domain/rules/consents.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// STAV is 1 for given, 0 for withdrawn and -1 when nothing can be decided.
TEST_CASE("consents: the later date counts until it expires") {
  TestHouse house("delete from SOUHLAS2STUD");
  struct Case {
    const char *Given, *Withdrawn;
    int State;
    bool Expired;
  };
  // The expiry is judged by the same date that decides the state: a consent of 01.01.2025
  // withdrawn on 01.12.2026 is a valid withdrawal, although the consent alone would be too old.
  // Two equal dates cancel each other out and count like none at all.
  for (const Case& c : { Case{ "01.12.2026", "", 1, false },
                         { "01.12.2025", "", 1, true },
                         { "01.01.2025", "01.12.2026", 0, false },
                         { "01.01.2025", "01.12.2025", 0, true },
                         { "01.12.2026", "01.12.2026", -1, false },
                         { "", "", -1, false } }) {
    CAPTURE(c.Given);
    house.Run(QString("delete from SOUHLAS2STUD; insert into SOUHLAS2STUD (OIDENT, SIDENT, TYP, DUDELENI, DODVOLANI)"
                      " values (1000001, 1, 'FOTO', '%1', '%2')")
                  .arg(c.Given, c.Withdrawn));
    Query consents;
    REQUIRE(OpenConsentsOverview(consents, 1000001));
    CHECK(consents["STAV"].AsInt() == c.State);
    CHECK(consents["EXPIRACE"].AsInt() == int(c.Expired));
    CHECK(consents["OIDSID"].Text() == "S (1)");
    // The overview can be edited: a description posted through it ends up in SOUHLAS2STUD.
    consents["POPIS"].Set("nový");
    consents.Post();
    CHECK(house.Value("select POPIS from SOUHLAS2STUD") == "nový");
    // The third argument narrows the overview further. The only consent is a FOTO one, so asking
    // for SSP leaves it empty.
    REQUIRE(OpenConsentsOverview(consents, 1000001, "sc.KOD = 'SSP'"));
    CHECK(consents.Empty());
  }
}

TEST_CASE("consents: everybody in the list gets one, once") {
  TestHouse house("delete from SOUHLAS2STUD");
  // Studies 1, 2, 4, 6; the last two of one person.
  CurrentFilters[tbSTUD].AktualniSQLFiltr = QStringList{ "((SDRUH in (\"B\", \"N\"))", ")" };
  CurrentAgendaTable = tbSTUD;
  // The filter of rights applies on top of the filter of the list. Both are global and are put
  // back at the end, so that other tests don't inherit them.
  const QString rights = std::exchange(CurrentRights.UFiltr[tbSTUD], "SFAK = \"90010\"");
  for (const auto& [scope, made] :
       { std::pair(ConsentScope::Person, 3), { ConsentScope::Faculty, 3 }, { ConsentScope::Study, 4 } }) {
    // Each scope starts from one consent only, held by a person in the list but for study 3 at
    // another faculty.
    house.Run(
        "delete from SOUHLAS2STUD; insert into SOUHLAS2STUD (OIDENT, SIDENT, TYP, FAKULTA)"
        " values (1000002, 3, 'FOTO', '90020')");
    const NewConsents consents{
      .Type = "FOTO", .Scope = scope, .Description = "hromadně", .Date = QDate(2026, 12, 1).startOfDay()
    };
    // For the scope Person that consent is enough, so 3 people less 1 leave 2. For Faculty all 3
    // still need one, and for Study all 4 studies do.
    const int due = scope == ConsentScope::Person ? made - 1 : made;  // that of another study or faculty does not count
    CHECK(CountMissingConsents(consents) == due);
    // People are listed once each: in the scope Study 4 consents are due, but from 3 people.
    CHECK(ListPeopleWithoutConsent(consents)->size() == (scope == ConsentScope::Person ? 2 : 3));
    CHECK(CreateConsentsForFilteredRecords(consents) == due);
    CHECK(
        house.Value("select count(*) from SOUHLAS2STUD where POPIS = 'hromadně' and KDO = 2 and DUDELENI = '01.12.2026'"
                    " and DODVOLANI is null") == QString::number(due));
    // The second run finds nothing missing, so repeating the action makes no duplicates.
    CHECK(CreateConsentsForFilteredRecords(consents) == 0);
  }
  // The last pass had the scope Study, so each of the four studies now has its own consent.
  CHECK(house.Value("select count(distinct SIDENT) from SOUHLAS2STUD where SIDENT in (1, 2, 4, 6)") == "4");
  CurrentRights.UFiltr[tbSTUD] = rights;
  CurrentFilters[tbSTUD] = {};
}

TEST_CASE("consents: the student learns of a change") {
  // Studies 1, 4 and 6 get specific needs, study 2 stays without any.
  TestHouse house(
      "delete from SOUHLAS2STUD; delete from ZDRAVOMEZ;"
      "insert into ZDRAVOMEZ (ZOSIDENT, ZOZDRAVI) select SIDENT, 'D' from STUDIUM where SIDENT in (1, 4, 6)");
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said;
  // The states are turned into words for the mail: -1 becomes "Bez vyjádření" and 1 becomes
  // "Souhlasí".
  CHECK(SendConsentChangeMail({ .Record = 1, .Person = 1000001, .Type = "FOTO", .Before = -1, .Now = 1 }));
  CHECK(said.Take() == "Studentovi byl odeslán e-mail o změně souhlasu\n\"zveřejnění fotografie\".");
  CHECK(house.Value("select TEXT from JOB_MAIL_TEXT")
            .contains(R"("zveřejnění fotografie" nyní evidujeme stav "Souhlasí" (dříve "Bez vyjádření").)"));
  // In this program, without the right akOdvolani, the mail is refused with a message.
  RunningProgram = 'O';
  CurrentRights.akOdvolani = 0;
  CHECK_FALSE(SendConsentChangeMail({ .Record = 1, .Person = 1000001, .Type = "FOTO" }));
  CHECK(said.Take().find("Nedostatečná data (modul)") != std::string::npos);
  RunningProgram = 'S';

  CurrentRights.akZdravOmez = 1;
  QStringList messages;
  // With a list given, the result is added to it under the heading instead of being shown; the
  // last check of this test would see a message that slipped out.
  CHECK(CreateSspConsent({ .Study = 4, .SendMail = true, .Messages = &messages, .Heading = "Nový student" }));
  CHECK(
      messages.join("\n") ==
      "Nový student\n   - Byl založen souhlas SSP k tomuto studiu (4). Studentovi byl odeslán e-mail o založení souhlasu SSP.");
  // One SSP consent serves the whole person, so the one just made for study 4 covers study 6 as
  // well.
  CHECK_FALSE(CreateSspConsent({ .Study = 6 }));  // of the same person
  CHECK_FALSE(CreateSspConsent({ .Study = 2 }));  // who has no specific needs
  CurrentRights.akZdravOmez = 0;
  // The consent is made even without the right to see specific needs, and silently, as neither a
  // mail nor a list was asked for.
  CHECK(CreateSspConsent({ .Study = 1 }));
  CHECK(said.Take().empty());
}
